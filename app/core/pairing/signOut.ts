import { jsonPost } from '~/core/net/jsonPost';
import { timedFetch } from '~/core/net/timedFetch';
import { writeStored } from '~/lib/storage';
import { bearer, findPairing, makeCurrent, type Pairing, readOtherPairings, writeOtherPairings } from './pairings';
import { rereadSecure } from './secureStorage';
import { isSafeBase, normalizeBase } from './serverBase';

/** "1" once the user signed out here: until the next sign-in, providers are asked for a fresh login. */
export const signedOutKey = 'mivora.chat.signedOut';
const limitMs = 8_000;

/** Signs out of the current server on this device only; the next paired server becomes current. */
export async function forgetCurrentPairing(): Promise<void> {
  await rereadSecure();
  const [next = null, ...rest] = readOtherPairings();
  await makeCurrent(next, rest);
  writeStored(signedOutKey, '1');
}

/** Asks a server to drop a pairing's credential. */
export async function revokeToken(pairing: Pairing): Promise<boolean> {
  const { base } = pairing.server;
  if (!isSafeBase(base)) return false;
  try {
    const url = `${normalizeBase(base)}/me/signout`;
    const { ok } = await timedFetch(url, { ...jsonPost({}, bearer(pairing)), limitMs });
    return ok;
  } catch {
    return false;
  }
}

/** Removes one pairing. `revoked` says whether its server revoked the credential too. */
export async function signOutPairing(key: string): Promise<{ revoked: boolean }> {
  await rereadSecure();
  const found = findPairing(key);
  if (!found) return { revoked: false };
  if (found.current) {
    await forgetCurrentPairing();
    return { revoked: false };
  }
  const revoked = await revokeToken(found.pairing);
  await writeOtherPairings(readOtherPairings().filter(({ token }) => token !== found.pairing.token));
  return { revoked };
}
