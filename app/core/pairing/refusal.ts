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

/**
 * The credentials that their servers refuse, and whether they still do when asked again. Kept for the life of the page:
 * the next one finds out by itself.
 */
export const refusals = createStore<Readonly<Record<string, 'once' | 'again'>>>({});

/** Whether a server goes on refusing this device, so that its things are no longer to be shown. */
export function isRefusedBy(base: string): boolean {
  const pairing = pairingAt(base);
  return pairing !== undefined && refusals.get()[credentialOf(pairing)] === 'again';
}

/** Calls the listener when a server that refused this device takes it again. Returns an unsubscribe function. */
export function onLetIn(listener: () => void): () => void {
  let before = refusals.get();
  return refusals.subscribe(() => {
    const now = refusals.get();
    const isLetIn = Object.keys(before).some((credential) => !now[credential]);
    before = now;
    if (isLetIn) listener();
  });
}

/**
 * The server that goes on refusing this device, and so has nothing to show: the one that holds a thread, or else the current one.
 * What shows the things of all servers lacks nothing else while one of them accepts it.
 */
export function useRefusal(session = '', showsAll = false): PairedServer | undefined {
  const known = useStore(refusals);
  const current = useStore(pairingStore, (state) => (state.isDemo ? null : state.current));
  if (!Object.keys(known).length || isBridgedSession(session)) return undefined;
  const accepts = (pairing?: Pairing) => pairing !== undefined && known[credentialOf(pairing)] !== 'again';
  const other = session && threadServer(session);
  const pairing = other ? pairingForServer(other) : (current ?? undefined);
  const isEnough = showsAll && serversInUse().some(({ base }) => accepts(pairingAt(base)));
  return pairing && !accepts(pairing) && !isEnough ? withoutToken(pairing) : undefined;
}
