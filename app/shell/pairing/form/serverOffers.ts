import { type AccountServer, fetchMyServers } from '~/core/api/account/account';
import { fetchEnrol } from '~/core/pairing/pair/signIn';
import { isKnownServer } from '~/core/servers/pairings';
import { normalizeBase } from '~/core/servers/serverBase';
import { type Load, useLoad } from '~/lib/async/useLoad';

/** What a server offers to a device that it does not know. */
export type ServerOffer = Load<Awaited<ReturnType<typeof fetchEnrol>>>;

/** Fetches what a server offers, after a pause in typing its address. */
export function useServerCheck(address: string): ServerOffer {
  const base = normalizeBase(address);
  return useLoad(base || null, (signal) => fetchEnrol(base, signal), { debounceMs: 400 });
}

/** The servers of the user's account that this device is not paired with. */
export function useAccountServers(wanted: boolean): AccountServer[] {
  const { data = [] } = useLoad(wanted ? 'servers' : null, fetchMyServers);
  return data.filter((server) => !server.this && !isKnownServer(server.api, server.id));
}
