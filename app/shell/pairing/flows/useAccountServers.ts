import { useEffect, useState } from 'react';
import { type AccountServer, fetchMyServers } from '~/core/api/account/account';
import { isKnownServer } from '~/core/pairing/pairings';

/** The servers of the user's account that this device is not paired with. */
export function useAccountServers(wanted: boolean): AccountServer[] {
  const [servers, setServers] = useState<AccountServer[]>([]);
  useEffect(() => {
    if (!wanted) return;
    const left = new AbortController();
    fetchMyServers(left.signal).then(
      (all) => setServers(all.filter((server) => !server.this && !isKnownServer(server.api, server.id))),
      () => {},
    );
    return () => left.abort();
  }, [wanted]);
  return servers;
}
