import { isSameServer, pairingWith } from '~/core/net/routing/byServer';
import { type PairedServer, pairingStore } from '~/core/servers/pairingStore';
import { lastingKey, pairingKey, pairingsInUse } from '~/core/servers/pairings';
import { derivedStore, useStore } from '~/lib/store';

const inUse = derivedStore([pairingStore], pairingsInUse);

/** This device's pairing with a server, for components: without the credential. */
export const usePairingWith = (server: string) =>
  useStore(inUse).find(({ server: { base } }) => isSameServer(base, server));

/** Names that pairing for `hasUnsent` and `signOutOf`; empty without one, so that they don't take the current one. */
export function pairingKeyWith(server: string): string {
  const pairing = pairingWith(server);
  return pairing ? pairingKey(pairing) : '';
}

/** A React key that changes with the credential, but not when the server moves or says whose account it is. */
export const credentialKey = (pairing: PairedServer) => `${lastingKey(pairing)} ${pairing.pairedAt}`;
