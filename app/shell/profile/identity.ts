import { useEffect, useEffectEvent } from 'react';
import { fetchMe } from '~/core/api/account/account';
import { updatePairingIdentity } from '~/core/pairing/identity';
import { oncePerMinute } from '~/lib/async/oncePerMinute';

/** What the user is called; empty when the server has not said who they are. */
export const shownName = ({ username = '', account = '' }: { username?: string; account?: string }) =>
  username || account.replace(/@.*/s, '');

const refresh = oncePerMinute(async () => {
  try {
    const me = await fetchMe();
    if (me) await updatePairingIdentity(me.account, me.username, me.picture, me.issuer);
  } catch {
    // The stored identity stays.
  }
});

/** Refreshes the user's identity from the current server, at most once a minute for the whole page. */
export function useIdentityRefresh(server: string | undefined, onRefreshed: () => void): void {
  const refreshed = useEffectEvent(onRefreshed);
  useEffect(() => {
    let shown = true;
    if (server) void refresh(server).then(() => shown && refreshed());
    return () => {
      shown = false;
    };
  }, [server]);
}
