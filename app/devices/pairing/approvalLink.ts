import type { PairingEntry } from '~/core/pairing/pairings';
import { baseKeyOf, currentServerBase, hostOf, normalizeBase } from '~/core/pairing/serverBase';

/** Reads the link that a new device shows, and finds the pairing through which this device can answer it. */
export function readApprovalLink(params: URLSearchParams, pairings: PairingEntry[]) {
  const base = normalizeBase(params.get('server') || (pairings.find(({ current }) => current)?.server.base ?? ''));
  const pairing = pairings.find(({ inUse, server }) => inUse && baseKeyOf(server.base) === baseKeyOf(base));
  const code = (params.get('code') ?? '').toUpperCase().replace(/[^A-Z0-9-]/g, '');
  return {
    id: params.get('pair') ?? '',
    code: code.slice(0, 12),
    base,
    serverName: pairing?.server.name || hostOf(base),
    signedIn: pairing !== undefined,
    /** Where requests to that server go: the current one may have an address that the user typed. */
    at: pairing && !pairing.current ? pairing.server.base : currentServerBase(),
  };
}
