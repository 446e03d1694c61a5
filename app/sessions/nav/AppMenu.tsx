import { useEffect } from 'react';
import { loadCachedTargets, targetsStore } from '~/core/cache/lists';
import { refreshSessions } from '~/core/sessions/sessions';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';
import type { AppMenuProps } from '~/shell/nav/menu/AppMenuContext';
import { SectionMenu } from '~/shell/nav/menu/SectionMenu';
import { ChatsPart } from './ChatsPart';
import { ProjectsPart } from './ProjectsPart';

/** The app's menu, with the user's chats and projects: the stored list first, then the servers' fresh one. */
export function AppMenu(props: AppMenuProps) {
  useEffect(() => void loadCachedTargets(), []);
  const load = useLoad('menu', () => refreshSessions());
  const list = useStore(targetsStore);
  return (
    <SectionMenu
      {...props}
      chats={(menu) => <ChatsPart {...menu} list={list} load={load} />}
      projects={(menu) => <ProjectsPart {...menu} list={list} />}
    />
  );
}
