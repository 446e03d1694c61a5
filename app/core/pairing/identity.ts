import { patchPairing } from './pairings';

const httpsOnly = (address: string) => (address.startsWith('https://') ? address : undefined);

/** Stores the signed-in identity reported by the current server. Omitted fields are cleared. */
export const updatePairingIdentity = (account: string, username = '', picture = '', issuer = '') =>
  patchPairing(undefined, (pairing) => ({
    ...pairing,
    account: account || undefined,
    username: username || undefined,
    picture: httpsOnly(picture),
    issuer: httpsOnly(issuer),
  }));
