import { useEffect } from 'react';
import { loadCachedTargets, targetsStore } from '~/core/cache/lists';
import { refreshSessions } from '~/core/sessions/sessions';
import { useStore } from '~/lib/store';
import type { AppMenuProps } from '~/shell/nav/menu/AppMenuContext';
import { SectionMenu } from '~/shell/nav/menu/SectionMenu';
import { ChatsPart } from './ChatsPart';
import { ProjectsPart } from './ProjectsPart';

/** The app's menu, with the user's chats and projects: the stored list first, then the servers' fresh one. */
export function AppMenu(props: AppMenuProps) {
  useEffect(() => {
    void loadCachedTargets();
    // On failure the stored list stays.
    refreshSessions().catch(() => {});
  }, []);
  const list = useStore(targetsStore);
  return (
    <SectionMenu
      {...props}
      chats={(menu) => <ChatsPart {...menu} list={list} />}
      projects={(menu) => <ProjectsPart {...menu} list={list} />}
    />
  );
}
