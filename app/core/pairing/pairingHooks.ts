import { useStore } from '~/lib/store';
import { isPaired, pairingKey, pairingsVersion, readCurrentPairing } from './pairings';
import { isDemoMode } from './serverBase';

/** Whether there is a server to ask; the demo counts as one. */
export const usePaired = () => useStore(pairingsVersion, isPaired);

/** Whether the demo is on. It begins and ends with a change of place, which has everyone read it anew. */
export const useDemoMode = () => useStore(pairingsVersion, isDemoMode);

const currentKey = () => {
  const pairing = readCurrentPairing();
  return pairing ? pairingKey(pairing) : '';
};

/** Names the current pairing; empty without one. */
export const useCurrentPairingKey = () => useStore(pairingsVersion, currentKey);
