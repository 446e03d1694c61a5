import { pairingsVersion, readCurrentPairing } from './pairings';

const currentToken = () => readCurrentPairing()?.token;

/** Tells whenever another pairing becomes the current one, with its server in place. Returns an unsubscribe function. */
export function onCurrentPairingChange(listener: () => void): () => void {
  let last = currentToken();
  return pairingsVersion.subscribe(() => {
    const next = currentToken();
    if (next === last) return;
    last = next;
    listener();
  });
}
