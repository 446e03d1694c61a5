/*
 * Feeds one list of conversations to both the chats and the projects part of the menu. The chats
 * view decides whether older conversations are wanted, and `useSessions` reports on the reading
 * while the lists themselves come from the stores.
 */
import { useEffect } from 'react';
import { loadCachedTargets, olderTargetsStore, targetsStore } from '~/core/sessions/cachedLists';
import { useSessions } from '~/core/sessions/sessions';
import { useStore } from '~/lib/store';
import { chatsView } from '~/sessions/chats/chatsView';
import { wantsOlder } from '~/sessions/chats/leftOut';
import type { AppMenuProps } from '~/shell/nav/menu/AppMenuContext';
import { SectionMenu } from '~/shell/nav/menu/SectionMenu';
import { ChatsPart } from './ChatsPart';
import { ProjectsPart } from './ProjectsPart';

/** The app's menu, with the user's chats and projects: the stored list first, then the servers' fresh one. */
export function AppMenu(props: AppMenuProps) {
  // `void` keeps the promise from being returned, since React would take it for a cleanup
  // function.
  useEffect(() => void loadCachedTargets(), []);
  const withOlder = useStore(chatsView, wantsOlder);
  const { missing, error, loading, reload } = useSessions(withOlder);
  const usual = useStore(targetsStore);
  const all = useStore(olderTargetsStore);
  // Until the longer list is there, the usual one stays on screen.
  const list = (withOlder && all) || usual;
  const load = { data: list, error: error ? new Error(error) : undefined, loading, reload };
  return (
    <SectionMenu
      {...props}
      chats={(menu) => (
        <ChatsPart {...menu} list={list} load={load} missing={missing} lacksOlder={!withOlder || !(all || loading)} />
      )}
      projects={(menu) => <ProjectsPart {...menu} list={list} />}
    />
  );
}
