import { isPaired, pairingKey, pairingsVersion, readCurrentPairing } from '~/core/pairing/pairings';
import { isDemoMode } from '~/core/pairing/serverBase';
import { useStore } from '~/lib/store';

/** Whether there is a server to ask; the demo counts as one. */
export const usePaired = () => useStore(pairingsVersion, isPaired);

/** The demo begins and ends with a change of place: whoever is drawn then learns of it. */
export const useDemoMode = () => useStore(pairingsVersion, isDemoMode);

const currentKey = () => {
  const pairing = readCurrentPairing();
  return pairing ? pairingKey(pairing) : '';
};

/** Names the current pairing; empty without one. */
export const useCurrentPairingKey = () => useStore(pairingsVersion, currentKey);
