import * as v from 'valibot';
import { type Pairing, publish, readCurrentPairing } from '~/core/pairing/pairingStore';
import { addressOfKey, isKnownServer, isTaken, lastingKey, moveServer, pairingAt } from '~/core/pairing/pairings';
import { baseKeyOf, currentServerBase, httpsUrl, isDemoMode, withoutSlash } from '~/core/pairing/serverBase';
import { validEntries } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { storedStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';

const lookupTimeoutMs = 10_000;
const lookupSpacingMs = 20_000;

/** Lookups in progress or just finished, shared by all requests that failed meanwhile. */
const asks = new Map<string, { at: number; running?: Promise<void> }>();
const keptMoves = 50;
/** Where servers have moved, by their old address. Open screens and stored links still name them by it. */
const movedServers = storedStore('mivora.chat.movedServers', validEntries(v.string()), {});

type MoveListener = (oldBase: string, newBase: string) => void;
const listeners: MoveListener[] = [];

/** Calls the listener when a paired server has moved. */
export const onServerMoved = (listener: MoveListener) => void listeners.push(listener);

async function askLookup(lookup: string): Promise<string | undefined> {
  try {
    const answer = await fetch(lookup, { cache: 'no-store', signal: AbortSignal.timeout(lookupTimeoutMs) });
    if (answer.status !== 200) return undefined;
    const url = httpsUrl((await answer.json())?.url);
    return url && withoutSlash(url);
  } catch {
    return undefined;
  }
}

/**
 * Queries a lookup URL, or joins the query in progress, unless it was queried recently. `found` says whether the server
 * moved.
 */
async function lookUp(lookup: string, found: (base: string) => Promise<boolean>): Promise<void> {
  const ask = asks.get(lookup);
  if (ask?.running) return ask.running;
  if (ask && steadyNow() - ask.at < lookupSpacingMs) return;
  const run = async () => {
    const base = await askLookup(lookup);
    const moved = base !== undefined && (await found(base));
    // After a move, the next failure may look up again immediately; otherwise it is throttled.
    if (moved) asks.delete(lookup);
    else asks.set(lookup, { at: started });
  };
  const started = steadyNow();
  const running = run();
  asks.set(lookup, { at: started, running });
  await running;
}

function noteMove(oldBase: string, newBase: string): void {
  const follow = ([left, base]: [string, string]) => [left, baseKeyOf(base) === baseKeyOf(oldBase) ? newBase : base];
  movedServers.set((moves) => {
    // A server that comes back to an earlier address has not left it.
    const others = Object.entries(moves).filter(([left]) => ![oldBase, newBase].map(baseKeyOf).includes(left));
    return Object.fromEntries([...others.map(follow), [baseKeyOf(oldBase), newBase]].slice(-keptMoves));
  });
}

function announceMove(oldBase: string, newBase: string): void {
  for (const listener of listeners) {
    try {
      listener(withoutSlash(oldBase), withoutSlash(newBase));
    } catch {
      // One failing listener must not block the others.
    }
  }
}

/** Lets all that names a server by its old address follow it, unless another paired server lives there. */
export function followMove(oldBase: string, newBase: string): void {
  if (isKnownServer(oldBase)) return;
  noteMove(oldBase, newBase);
  announceMove(oldBase, newBase);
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

/** The known new address of a paired server that has moved. */
export function knownMove(base: string): string | null {
  const moved = own(movedServers.get(), baseKeyOf(base));
  // Another server may have been paired at the old address since.
  return moved && isKnownServer(moved) && !isKnownServer(base) ? moved : null;
}

/** Also tells the listeners of a move that another tab has found out. */
export function followOtherTabs(): void {
  let before = movedServers.get();
  movedServers.subscribe(() => {
    const moves = movedServers.get();
    const found = Object.keys(moves).filter((left) => moves[left] !== before[left]);
    before = moves;
    for (const left of found) {
      const base = knownMove(left);
      if (base) announceMove(left, base);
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
  if (lookup && !movedTo()) await lookUp(lookup, (found) => follow(pairing, found));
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
