import { isKnownServer } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { startPoller } from '~/lib/async/poller';
import { whileUsed } from '~/lib/async/whileUsed';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';
import { steadyNow } from '~/lib/time';
import { ApiError } from './apiError';
import { routedFetch } from './request';
import { lastAskedAt, onServerStatus, serverStatus } from './routing/serverStatus';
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
