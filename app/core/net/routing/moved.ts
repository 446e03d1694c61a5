import {
  currentLookup,
  isKnownServer,
  moveCurrentServer,
  type Pairing,
  pairingForServer,
  readCurrentPairing,
  rebasePairings,
} from '~/core/pairing/pairings';
import { baseKeyOf, currentServerBase, httpsUrl, isDemoMode, withoutSlash } from '~/core/pairing/serverBase';
import { moveStoredViews } from './storedViews';

const lookupTimeoutMs = 10_000;
const lookupSpacingMs = 20_000;

/** Lookups in progress or just finished, shared by all requests that failed meanwhile. */
const asks = new Map<string, { at: number; running?: Promise<void> }>();
/** Where servers have moved, by their old address. Open screens still name them by it. */
const movedServers = new Map<string, string>();

type MoveListener = (oldBase: string, newBase: string) => void;
const listeners: MoveListener[] = [];

/** Calls the listener when another paired server has moved. */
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
  if (ask && Date.now() - ask.at < lookupSpacingMs) return;
  const run = async () => {
    const base = await askLookup(lookup);
    const moved = base !== undefined && (await found(base));
    // After a move, the next failure may look up again immediately; otherwise it is throttled.
    if (moved) asks.delete(lookup);
    else asks.set(lookup, { at: started });
  };
  const started = Date.now();
  const running = run();
  asks.set(lookup, { at: started, running });
  await running;
}

function noteMove(oldBase: string, newBase: string): void {
  for (const [left, base] of movedServers) if (baseKeyOf(base) === baseKeyOf(oldBase)) movedServers.set(left, newBase);
  movedServers.set(baseKeyOf(oldBase), newBase);
  // A server that comes back to an earlier address has not left it.
  movedServers.delete(baseKeyOf(newBase));
}

async function rebaseCurrentServer(newBase: string): Promise<void> {
  const oldBase = currentServerBase();
  await moveCurrentServer(newBase);
  // Another paired server still lives at this address, so requests for it must not be redirected.
  if (isKnownServer(oldBase)) return;
  noteMove(oldBase, newBase);
  moveStoredViews(oldBase, newBase);
}

/**
 * The current server's new address, if it has left the one that failed. `token` identifies the request's pairing: there
 * is no result once another server is current.
 */
export async function findMovedCurrentServer(failedBase: string, token?: string): Promise<string | null> {
  const lookup = currentLookup();
  const sameServer = () => readCurrentPairing()?.token === token;
  const movedTo = () => {
    const base = currentServerBase();
    return sameServer() && base !== failedBase ? base : null;
  };
  if (!lookup || !sameServer()) return null;
  if (movedTo()) return movedTo();
  await lookUp(lookup, async (base) => {
    if (!sameServer() || base === currentServerBase()) return false;
    await rebaseCurrentServer(base);
    return true;
  });
  return movedTo();
}

/** The known new address of a paired server that has moved. */
export function knownMove(base: string): string | null {
  const moved = movedServers.get(baseKeyOf(base));
  return moved && isKnownServer(moved) ? moved : null;
}

/** Looks up the new address of another paired server. */
export async function findMovedServer(base: string): Promise<string | null> {
  const pairing = pairingForServer(base);
  const lookup = httpsUrl(pairing?.server.lookup);
  if (knownMove(base) || !pairing || !lookup || isDemoMode()) return knownMove(base);
  await lookUp(lookup, async (found) => {
    if (baseKeyOf(found) === baseKeyOf(base)) return false;
    await rebaseOtherServer(pairing, found);
    return true;
  });
  return knownMove(base);
}

async function rebaseOtherServer(moved: Pairing, newBase: string): Promise<void> {
  const oldBase = moved.server.base;
  await rebasePairings(moved, newBase);
  if (isKnownServer(oldBase)) return;
  noteMove(oldBase, newBase);
  for (const listener of listeners) {
    try {
      listener(withoutSlash(oldBase), withoutSlash(newBase));
    } catch {
      // One failing listener must not block the others.
    }
  }
}

/** Applies a move announced by the current server. Returns the new address if it was accepted. */
export async function applyServerMoved(streamBase: string, newBase: unknown): Promise<string | null> {
  const url = httpsUrl(newBase);
  const current = currentServerBase();
  if (!url || isDemoMode() || !current || withoutSlash(streamBase) !== current) return null;
  const base = withoutSlash(url);
  if (base === current) return null;
  await rebaseCurrentServer(base);
  return base;
}
