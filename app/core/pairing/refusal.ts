import { threadServer } from '~/core/net/routing/threadServers';
import { isBridgedSession } from '~/core/sessions/ids';
import { createStore, useStore } from '~/lib/store';
import {
  type PairedServer,
  type Pairing,
  pairingAt,
  pairingForServer,
  pairingStore,
  serversInUse,
  withoutToken,
} from './pairings';

/** A server may give a device the same credential when it is paired again. */
export const credentialOf = ({ token, pairedAt }: Pairing) => `${pairedAt} ${token}`;

/** The credentials that their servers refuse. Kept for the life of the page: the next one finds out by itself. */
export const refused = createStore<readonly string[]>([]);

/** Calls the listener when a server that refused this device takes it again. Returns an unsubscribe function. */
export function onLetIn(listener: () => void): () => void {
  let before = refused.get().length;
  return refused.subscribe(() => {
    const isLetIn = refused.get().length < before;
    before = refused.get().length;
    if (isLetIn) listener();
  });
}

/**
 * The server that refuses this device, and so has nothing to show: the one that holds a thread, or else the current one.
 * What shows the things of all servers lacks nothing else while one of them accepts it.
 */
export function useRefusal(session = '', showsAll = false): PairedServer | undefined {
  const credentials = useStore(refused);
  const current = useStore(pairingStore, (state) => (state.isDemo ? null : state.current));
  if (!credentials.length || isBridgedSession(session)) return undefined;
  const accepts = (pairing?: Pairing) => pairing !== undefined && !credentials.includes(credentialOf(pairing));
  const other = session && threadServer(session);
  const pairing = other ? pairingForServer(other) : (current ?? undefined);
  const isEnough = showsAll && serversInUse().some(({ base }) => accepts(pairingAt(base)));
  return pairing && !accepts(pairing) && !isEnough ? withoutToken(pairing) : undefined;
}
