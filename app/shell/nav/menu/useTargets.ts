import { useEffect } from 'react';
import { loadCachedTargets, targetsStore } from '~/core/cache/lists';
import { refreshSessions } from '~/core/sessions/sessions';
import { useStore } from '~/lib/store';

/** The user's conversations for the menu: the cached list first, then the servers' fresh one. */
export function useTargets() {
  useEffect(() => {
    void loadCachedTargets();
    // On failure the cached list stays.
    refreshSessions().catch(() => {});
  }, []);
  return useStore(targetsStore);
}
