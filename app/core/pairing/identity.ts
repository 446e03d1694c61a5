import { patchPairing } from './pairings';

const httpsOnly = (address: string) => (address.startsWith('https://') ? address : undefined);

/** Keeps who is signed in on the current server, as that server says it. What is not given is forgotten. */
export const updatePairingIdentity = (account: string, username = '', picture = '', issuer = '') =>
  patchPairing(undefined, (pairing) => ({
    ...pairing,
    account: account || undefined,
    username: username || undefined,
    picture: httpsOnly(picture),
    issuer: httpsOnly(issuer),
  }));
