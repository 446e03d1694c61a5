import { useEffect, useState } from 'react';
import { cachedTargets, loadCachedTargets } from '~/core/cache/lists';
import { followKnownSessions } from '~/core/sessions/knownSessions';
import { refreshSessions } from '~/core/sessions/sessions';

/** The user's conversations for a menu that has just opened: what is remembered at once, then what the servers say. */
export function useTargets() {
  const [list, setList] = useState(cachedTargets);
  useEffect(() => {
    let closed = false;
    const show = () => {
      if (!closed) setList(cachedTargets());
    };
    if (!cachedTargets()) void loadCachedTargets().then(show);
    // Without an answer the menu stays as it is.
    refreshSessions().then(show, () => {});
    const unfollow = followKnownSessions(show);
    return () => {
      closed = true;
      unfollow();
    };
  }, []);
  return list;
}
