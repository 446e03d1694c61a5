import { type Pairing, pairingsVersion, readCurrentPairing } from './pairings';

/** Calls back whenever what is read of the current pairing has changed. Answers how to stop. */
export function followCurrentPairing(read: (pairing: Pairing | null) => unknown, changed: () => void): () => void {
  let last = read(readCurrentPairing());
  return pairingsVersion.subscribe(() => {
    const next = read(readCurrentPairing());
    if (next === last) return;
    last = next;
    changed();
  });
}
