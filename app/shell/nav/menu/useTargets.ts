import { useEffect, useState } from 'react';
import { cachedTargets, loadCachedTargets } from '~/core/cache/lists';
import { followKnownSessions } from '~/core/sessions/knownSessions';
import { refreshSessions } from '~/core/sessions/sessions';

/** The user's conversations for the menu: the cached list first, then the servers' fresh one. */
export function useTargets() {
  const [list, setList] = useState(cachedTargets);
  useEffect(() => {
    let closed = false;
    const show = () => {
      if (!closed) setList(cachedTargets());
    };
    if (!cachedTargets()) void loadCachedTargets().then(show);
    // On failure the cached list stays.
    refreshSessions().then(show, () => {});
    const unsubscribe = followKnownSessions(show);
    return () => {
      closed = true;
      unsubscribe();
    };
  }, []);
  return list;
}
