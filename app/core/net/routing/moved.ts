import * as v from 'valibot';
import { type Pairing, publish, readCurrentPairing } from '~/core/servers/pairingStore';
import { addressOfKey, isKnownServer, isTaken, lastingKey, moveServer, pairingAt } from '~/core/servers/pairings';
import {
  baseKeyOf,
  currentServerBase,
  httpsUrl,
  isDemoMode,
  storedServerBase,
  withoutSlash,
} from '~/core/servers/serverBase';
import { sharedByKey } from '~/lib/async/cached';
import { validEntries } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { storedStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';
import { moveStoredAddresses } from './storedAddresses';
import { moveThreadServers } from './threadServers';

const lookupTimeoutMs = 10_000;
const lookupSpacingMs = 20_000;

/** When each lookup address was last asked in vain, in ms. */
const fruitless = new Map<string, number>();
const keptMoves = 50;
/** Where servers have moved, by their old address. Open screens and stored links still name them by it. */
const movedServers = storedStore('mivora.chat.movedServers', validEntries(v.string()), {});

/** All requests that fail meanwhile share the question. */
const askLookup = sharedByKey(async (lookup) => {
  try {
    const answer = await fetch(lookup, { cache: 'no-store', signal: AbortSignal.timeout(lookupTimeoutMs) });
    if (answer.status !== 200) return undefined;
    const url = httpsUrl((await answer.json())?.url);
    return url && withoutSlash(url);
  } catch {
    return undefined;
  }
});

/** Changes an address wherever it is kept. */
function changeAddress(left: string, base: string): void {
  moveStoredAddresses(left, base);
  moveThreadServers(left, base);
}

/** Lets all that names a server by its old address follow it, unless another paired server lives there. */
export function followMove(oldBase: string, newBase: string): void {
  if (!oldBase || isKnownServer(oldBase)) return;
  const follow = ([left, base]: [string, string]) => [left, baseKeyOf(base) === baseKeyOf(oldBase) ? newBase : base];
  movedServers.set((moves) => {
    // A server that comes back to an earlier address has not left it.
    const others = Object.entries(moves).filter(([left]) => ![oldBase, newBase].map(baseKeyOf).includes(left));
    return Object.fromEntries([...others.map(follow), [baseKeyOf(oldBase), newBase]].slice(-keptMoves));
  });
  changeAddress(withoutSlash(oldBase), withoutSlash(newBase));
}

/** Where the server of a pairing is now. Nothing if that has ended. */
function presentAddress(pairing: Pairing): string | undefined {
  const base = addressOfKey(lastingKey(pairing));
  return pairingAt(base) && base;
}

/** Returns false if the server can't have moved there. */
async function follow(pairing: Pairing, newBase: string): Promise<boolean> {
  const left = presentAddress(pairing);
  if (!left || baseKeyOf(newBase) === baseKeyOf(left) || isTaken(newBase, pairing)) return false;
  await moveServer(pairing, newBase, () => {
    // The user may have typed another address than it was paired at, and the lists still name it by that.
    for (const base of new Set([left, withoutSlash(pairing.server.base)])) followMove(base, newBase);
  });
  return true;
}

/**
 * Call it when the current server has accepted this device at an address, which the user may have typed. Then it has moved
 * there: it is reached there also while another one is current, and a new one may be paired at the address that it has left.
 */
export async function noteAccepted({ token }: Pairing, base: string): Promise<void> {
  const current = readCurrentPairing();
  if (!current || current.token !== token || !base || base !== storedServerBase()) return;
  const left = current.server.base;
  if (baseKeyOf(base) !== baseKeyOf(left)) await moveServer(current, base, () => followMove(left, base));
}

/** The known new address of a paired server that has moved. */
export function knownMove(base: string): string | null {
  const moved = own(movedServers.get(), baseKeyOf(base));
  // Another server may have been paired at the old address since.
  return moved && isKnownServer(moved) && !isKnownServer(base) ? moved : null;
}

/** Starts following the moves that other tabs find out. */
export function watchMoves(): void {
  let before = movedServers.get();
  movedServers.subscribe(() => {
    const moves = movedServers.get();
    const found = Object.keys(moves).filter((left) => moves[left] !== before[left]);
    before = moves;
    for (const left of found) {
      const base = knownMove(left);
      if (base) changeAddress(left, base);
    }
    publish();
  });
}

/**
 * A server's present address, if it has left the one that failed. By now another server may live there, so whoever has
 * sent something names the pairing that it was for.
 */
export async function findMovedServer(
  failed: string,
  pairing = pairingAt(knownMove(failed) ?? failed),
): Promise<string | null> {
  if (!pairing || isDemoMode()) return null;
  const movedTo = () => {
    const base = presentAddress(pairing);
    return base && baseKeyOf(base) !== baseKeyOf(failed) ? base : null;
  };
  const lookup = httpsUrl(pairing.server.lookup);
  const askedAt = steadyNow();
  if (lookup && !movedTo() && askedAt - (fruitless.get(lookup) ?? Number.NEGATIVE_INFINITY) >= lookupSpacingMs) {
    const found = await askLookup(lookup);
    if (found) await follow(pairing, found);
    if (!movedTo()) fruitless.set(lookup, askedAt);
  }
  return movedTo();
}

/** Applies a move announced by the current server. Returns the new address if it was accepted. */
export async function applyServerMoved(streamBase: string, newBase: unknown): Promise<string | null> {
  const url = httpsUrl(newBase);
  const current = readCurrentPairing();
  if (!url || !current || isDemoMode() || withoutSlash(streamBase) !== currentServerBase()) return null;
  const base = withoutSlash(url);
  return (await follow(current, base)) ? base : null;
}
