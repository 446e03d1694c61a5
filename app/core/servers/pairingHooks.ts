import { derivedStore, useStore } from '~/lib/store';
import { pairingStore, readCurrentPairing } from './pairingStore';
import { currentPairingInfo, listPairings, pairingKey, serversInUse } from './pairings';

/** Whether a server is paired; the demo counts as one. */
export const usePaired = () => useStore(pairingStore, ({ current, isDemo }) => isDemo || current !== null);

/** Whether the demo is on. Entering or leaving it always navigates, which re-renders its readers. */
export const useDemoMode = () => useStore(pairingStore, ({ isDemo }) => isDemo);

/** Names the current pairing; empty without one. */
export const useCurrentPairingKey = () => useStore(pairingStore, ({ current }) => (current ? pairingKey(current) : ''));

const currentPairing = derivedStore([pairingStore], currentPairingInfo);

/** The current pairing without its credential; null when unpaired. */
export const useCurrentPairing = () => useStore(currentPairing);

const pairings = derivedStore([pairingStore], listPairings);

/** Every stored pairing, the current one first. */
export const usePairings = () => useStore(pairings);

const servers = derivedStore([pairingStore], serversInUse);

/** The servers that requests go to, the current one first. */
export const useServersInUse = () => useStore(servers);

const currentToken = () => readCurrentPairing()?.token;

/**
 * Calls the listener when the current pairing's token changes, after its server address is set. Returns an unsubscribe
 * function.
 */
export function onCurrentPairingChange(listener: () => void): () => void {
  let last = currentToken();
  return pairingStore.subscribe(() => {
    const next = currentToken();
    if (next === last) return;
    last = next;
    listener();
  });
}
