import { readCurrentPairing, writeCurrentPairing } from './pairings';
import { rereadSecure } from './secureStorage';
import { isDemoMode } from './serverBase';

const httpsOnly = (address: string) => (address.startsWith('https://') ? address : undefined);

/** Keeps who is signed in on the current server, as that server says it. What is not given is forgotten. */
export async function updatePairingIdentity(account: string, username = '', picture = '', issuer = ''): Promise<void> {
  await rereadSecure();
  const before = readCurrentPairing();
  if (!before || isDemoMode()) return;
  const after = {
    ...before,
    account: account || undefined,
    username: username || undefined,
    picture: httpsOnly(picture),
    issuer: httpsOnly(issuer),
  };
  if (JSON.stringify(after) !== JSON.stringify(before)) await writeCurrentPairing(after);
}
