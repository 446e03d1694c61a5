import { isKnownServer, pairingAt } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { startPoller } from '~/lib/async/poller';
import { whileUsed } from '~/lib/async/whileUsed';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { sleep, steadyNow } from '~/lib/time';
import { ApiError, statusOf } from './apiError';
import { apiRequest, routedFetch } from './request';
import { holdServer, pairingWith } from './routing/byServer';
import { findMovedServer } from './routing/moved';
import { lastAnsweredAt, lastAskedAt, onServerStatus, serverStatus } from './routing/serverStatus';
import { TimeoutError } from './timedFetch';

/** Nothing is asked for more often than this, and a server that is away gets one request in this time. */
const spacingMs = 10_000;

/** A read that has failed because its server was away. */
interface WaitingRead {
  /** The server's address when it was asked. */
  base: string;
  /** It has just been tried, so it waits at least until then, in ms. */
  notBefore: number;
  send: () => void;
}

const reads = new Set<WaitingRead>();

/** Sends a read again as soon as it may be, unless its server or the user has gone once more by then. */
function sendSoon(read: WaitingRead): void {
  const wait = Math.max(0, read.notBefore - steadyNow());
  setTimeout(() => isPageVisible() && serverStatus(read.base) !== 'offline' && read.send(), wait);
}

/** The network or the user is back: whatever may be asked again is. */
function sendDue(): void {
  for (const read of [...reads]) if (read.notBefore <= steadyNow()) read.send();
}

/**
 * Asks the servers that are away, where no other request does so. The request layer notes the answers. Nobody waits for
 * them here, because a server that stays silent must not delay the others.
 */
async function probe(): Promise<void> {
  for (const { base } of reads) {
    // The user may have removed it meanwhile.
    if (!isKnownServer(base) && base !== currentServerBase()) continue;
    if (serverStatus(base) !== 'offline' || steadyNow() - lastAskedAt(base) < spacingMs - 500) continue;
    routedFetch('/me', { priority: 'low', limitMs: spacingMs - 1_000 }, base).catch(() => {});
  }
}

const watch = whileUsed(() => {
  const poller = startPoller(probe, () => spacingMs);
  const stops = [
    poller.stop,
    onServerStatus(() => {
      for (const read of reads) if (serverStatus(read.base) !== 'offline') sendSoon(read);
    }),
    onPageVisibility((visible) => visible && sendDue()),
  ];
  globalThis.addEventListener?.('online', sendDue);
  return () => {
    for (const stop of stops) stop();
    globalThis.removeEventListener?.('online', sendDue);
  };
});

/**
 * Repeats a read that failed because its server was away, once that is back. It is for reads alone: nothing that changes
 * something repeats itself.
 */
export function retryWhenBack(error: Error, again: () => void): () => void {
  const base = error instanceof ApiError ? error.away : undefined;
  if (base === undefined) return () => {};
  // It answers others, and would only be slow again.
  if (error.cause instanceof TimeoutError && serverStatus(base) !== 'offline') return () => {};
  const stop = () => {
    if (reads.delete(read)) leave();
  };
  const send = () => {
    if (!reads.has(read)) return;
    stop();
    again();
  };
  const read = { base, notBefore: lastAskedAt(base) + spacingMs, send };
  reads.add(read);
  const leave = watch();
  // Another request may have reached it meanwhile.
  if (serverStatus(base) !== 'offline') sendSoon(read);
  return stop;
}

/** How long a server that moves may be at no address. */
const longestMoveMs = 45_000;

/**
 * Whether a server that could not be reached turns up at another address soon. It doesn't if it answers where it was, or
 * has no place where its address is looked up. `asked` is where a request went that was refused: another server may live
 * there by now, which doesn't know this device's credential.
 */
export async function movesSoon(error: unknown, asked: string): Promise<boolean> {
  const base = statusOf(error) === 401 ? asked : error instanceof ApiError && error.away;
  const pairing = base ? pairingAt(base) : undefined;
  if (!base || !pairing?.server.lookup) return false;
  const since = steadyNow();
  while (steadyNow() - since < longestMoveMs) {
    if (await findMovedServer(base, pairing)) return true;
    if (lastAnsweredAt(base) > since) return false;
    await sleep(1_000);
  }
  return false;
}

/**
 * Where a server is, once it is there: it may be about to move. Ask this before a change that must not be sent twice, and
 * whose arrival nobody could look up.
 */
export async function settledServer(at: string): Promise<string> {
  const find = holdServer(at);
  if (pairingWith(at)?.server.lookup) {
    await apiRequest('GET', '/me', undefined, { at, limitMs: spacingMs }).catch((error) => movesSoon(error, at));
  }
  return find();
}
