import { jsonPost, timedFetch } from '~/core/net/timedFetch';
import type { Pairing } from '~/core/servers/pairingStore';
import { bearer } from '~/core/servers/pairings';
import { isSafeBase, normalizeBase } from '~/core/servers/serverBase';

/** "1" once the user signed out here: until the next sign-in, providers are asked for a fresh login. */
export const signedOutKey = 'mivora.chat.signedOut';
const limitMs = 8_000;

/** Asks a server to drop a pairing's credential. */
export async function revokeToken(pairing: Pairing, base = pairing.server.base): Promise<boolean> {
  if (!isSafeBase(base)) return false;
  try {
    const url = `${normalizeBase(base)}/me/signout`;
    const { ok } = await timedFetch(url, { ...jsonPost({}, bearer(pairing)), limitMs });
    return ok;
  } catch {
    return false;
  }
}
