import { timedFetch } from '~/core/net/timedFetch';
import { forgetThreads, ownedBy } from './forgetServer';
import { bearer, type Pairing, pairingForServer, readCurrentPairing, storedPairings } from './pairings';
import { credentialOf, refused } from './refusal';
import { baseKeyOf, currentServerBase, normalizeBase } from './serverBase';
import { resetServerStores } from './serverStore';

const checking = new Set<string>();

const currentPairingAt = (base: string) =>
  baseKeyOf(base) === baseKeyOf(currentServerBase()) ? readCurrentPairing() : undefined;

async function refuses(base: string, pairing: Pairing): Promise<boolean> {
  try {
    const { status } = await timedFetch(`${normalizeBase(base)}/me`, { headers: bearer(pairing) });
    return status === 401;
  } catch {
    return false;
  }
}

/** Call after a 401: a server that refuses even to say who this device is has revoked it, so its threads must go. */
export async function checkRefusal(base: string): Promise<void> {
  const pairing = pairingForServer(base) ?? currentPairingAt(base);
  if (!pairing) return;
  const credential = credentialOf(pairing);
  if (checking.has(credential) || refused.get().includes(credential)) return;
  checking.add(credential);
  const isRefused = await refuses(base, pairing);
  checking.delete(credential);
  if (!isRefused || !storedPairings().map(credentialOf).includes(credential)) return;
  refused.set((credentials) => [...credentials, credential]);
  // The lists in memory have its threads, too. And from here on, an open one is no longer stored.
  resetServerStores();
  await forgetThreads(ownedBy(pairing));
}
