import { sharedByKey } from '~/lib/async/cached';
import { startPoller } from '~/lib/async/poller';
import { steadyNow } from '~/lib/time';
import { ApiError } from './apiError';
import { routedFetch } from './request';
import { lastAskedAt, serverStatus } from './routing/serverStatus';
import { isTimeout } from './timedFetch';

/** A server that is away is asked once in this time. */
const spacingMs = 10_000;
const shortestWaitMs = 1_000;

/** Asks a server whether it is there. The request layer notes the answer, and all who wait for it share the question. */
const ask = sharedByKey((base) =>
  routedFetch('/me', { priority: 'low', limitMs: spacingMs - shortestWaitMs }, base).catch(() => {}),
);

/**
 * Repeats a read that failed because its server was away, once that is back. It is for reads alone: nothing that changes
 * something repeats itself.
 */
export function retryWhenBack(error: Error, again: () => void): () => void {
  const base = error instanceof ApiError ? error.away : undefined;
  if (base === undefined) return () => {};
  // It answers others, and would only be slow again.
  if (isTimeout(error) && serverStatus(base) !== 'offline') return () => {};
  const failedAt = steadyNow();
  const look = async (signal: AbortSignal) => {
    if (steadyNow() - failedAt < shortestWaitMs) return;
    if (serverStatus(base) === 'offline') await ask(base);
    if (signal.aborted || serverStatus(base) === 'offline') return;
    poller.stop();
    again();
  };
  const poller = startPoller(look, () => Math.max(shortestWaitMs, lastAskedAt(base) + spacingMs - steadyNow()));
  return poller.stop;
}
