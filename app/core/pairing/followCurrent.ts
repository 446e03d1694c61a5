import { pairingStore, readCurrentPairing } from './pairings';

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
