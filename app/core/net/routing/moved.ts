import {
  currentLookup,
  isKnownServer,
  isOtherServerInUse,
  moveCurrentServer,
  type Pairing,
  pairingForServer,
  readCurrentPairing,
  rebasePairings,
} from '~/core/pairing/pairings';
import { baseKeyOf, currentServerBase, httpsUrl, isDemoMode, withoutSlash } from '~/core/pairing/serverBase';

const lookupTimeoutMs = 10_000;
const lookupSpacingMs = 20_000;

/** The asks of a lookup address, shared by every request that failed meanwhile. */
const asks = new Map<string, { at: number; running?: Promise<void> }>();
/** Where other servers have moved, by their old address. */
const movedServers = new Map<string, string>();

type MoveListener = (oldBase: string, newBase: string) => void;
const listeners: MoveListener[] = [];

/** Tells when another paired server has moved. */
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

/** Asks a lookup address unless that was done a moment ago, and waits for the ask under way. `found` says if it moved. */
async function lookUp(lookup: string, found: (base: string) => Promise<boolean>): Promise<void> {
  const ask = asks.get(lookup);
  if (ask?.running) return ask.running;
  if (ask && Date.now() - ask.at < lookupSpacingMs) return;
  const run = async () => {
    const base = await askLookup(lookup);
    const moved = base !== undefined && (await found(base));
    // After a move the next failure may ask at once; after none it waits.
    if (moved) asks.delete(lookup);
    else asks.set(lookup, { at: started });
  };
  const started = Date.now();
  const running = run();
  asks.set(lookup, { at: started, running });
  await running;
}

/**
 * Where the current server is now, when it is no longer at the address that failed. `token` names the pairing that the
 * request was made for: once another server is current, the answer is none.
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
    await moveCurrentServer(base);
    return true;
  });
  return movedTo();
}

/** Where another paired server went that is known to have left this address. */
export function knownMove(base: string): string | null {
  const moved = movedServers.get(baseKeyOf(base));
  return moved && isOtherServerInUse(moved) ? moved : null;
}

/** Where another paired server is now, when it is no longer at this address. */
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
  // Another server still answers there: what is said of the address is meant for that one.
  if (isKnownServer(oldBase)) return;
  for (const [left, base] of movedServers) if (baseKeyOf(base) === baseKeyOf(oldBase)) movedServers.set(left, newBase);
  movedServers.set(baseKeyOf(oldBase), newBase);
  // A server that comes back to an earlier address has not left it.
  movedServers.delete(baseKeyOf(newBase));
  for (const listener of listeners) {
    try {
      listener(withoutSlash(oldBase), withoutSlash(newBase));
    } catch {
      // One follower's trouble must not keep the others from the new address.
    }
  }
}

/** Takes over a move that the current server announced itself. Answers the new address when it was taken. */
export async function applyServerMoved(streamBase: string, newBase: unknown): Promise<string | null> {
  const url = httpsUrl(newBase);
  const current = currentServerBase();
  if (!url || isDemoMode() || !current || withoutSlash(streamBase) !== current) return null;
  const base = withoutSlash(url);
  if (base === current) return null;
  await moveCurrentServer(base);
  return base;
}
