import { derivedStore, useStore } from '~/lib/store';
import { isPaired, listPairings, pairingKey, pairingsVersion, readCurrentPairing, serversInUse } from './pairings';
import { isDemoMode } from './serverBase';

/** Whether a server is paired; the demo counts as one. */
export const usePaired = () => useStore(pairingsVersion, isPaired);

/** Whether the demo is on. Entering or leaving it always navigates, which re-renders its readers. */
export const useDemoMode = () => useStore(pairingsVersion, isDemoMode);

const currentKey = () => {
  const pairing = readCurrentPairing();
  return pairing ? pairingKey(pairing) : '';
};

/** Names the current pairing; empty without one. */
export const useCurrentPairingKey = () => useStore(pairingsVersion, currentKey);

const pairings = derivedStore([pairingsVersion], listPairings);

/** Every stored pairing, the current one first. */
export const usePairings = () => useStore(pairings);

const servers = derivedStore([pairingsVersion], serversInUse);

/** The servers that requests go to, the current one first. */
export const useServersInUse = () => useStore(servers);
