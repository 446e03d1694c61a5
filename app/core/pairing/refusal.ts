import { threadServer } from '~/core/net/routing/threadServers';
import { isBridgedSession } from '~/core/sessions/ids';
import { createStore, useStore } from '~/lib/store';
import { type PairedServer, type Pairing, pairingForServer, pairingStore, withoutToken } from './pairings';

/** A server may give a device the same credential when it is paired again. */
export const credentialOf = ({ token, pairedAt }: Pairing) => `${pairedAt} ${token}`;

/** The credentials that their servers refuse. Kept for the life of the page: the next one finds out by itself. */
export const refused = createStore<readonly string[]>([]);

/** The server that holds a thread, or else the current one, if it refuses this device. */
export function useRefusal(session = ''): PairedServer | undefined {
  const credentials = useStore(refused);
  const current = useStore(pairingStore, (state) => (state.isDemo ? null : state.current));
  if (!credentials.length || isBridgedSession(session)) return undefined;
  const other = session && threadServer(session);
  const pairing = other ? pairingForServer(other) : current;
  return pairing && credentials.includes(credentialOf(pairing)) ? withoutToken(pairing) : undefined;
}
