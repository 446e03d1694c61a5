import { ApiError } from '~/core/model/apiError';
import { sharedByKey } from '~/lib/async/cached';
import { startPoller } from '~/lib/async/poller';
import { steadyNow } from '~/lib/time';
import { routedFetch } from './request';
import { lastAskedAt, lastBackAt, serverStatus } from './routing/serverStatus';
import { TimeoutError } from './timedFetch';

/** A server that is away is asked once in this time. */
const spacingMs = 10_000;
const shortestWaitMs = 1_000;

/** Asks a server whether it is there. The request layer notes the answer, and all who wait for it share the question. */
const ask = sharedByKey((base) =>
  routedFetch('/me', { priority: 'low', limitMs: spacingMs - shortestWaitMs }, base).catch(() => {}),
);

/**
 * Whether a request failed because its server is away, or was until a moment ago. One that answers others would only be slow
 * again.
 */
export function isAway(error: unknown): error is ApiError & { away: string } {
  if (!(error instanceof ApiError) || error.away === undefined) return false;
  const { away, cause } = error;
  return (
    !(cause instanceof TimeoutError) || serverStatus(away) === 'offline' || steadyNow() - lastBackAt(away) < cause.ms
  );
}

/**
 * Repeats a read that failed because its server was away, once that is back. It is for reads, and for telling what the user
 * has read: nothing that changes something else repeats itself.
 */
export function retryWhenBack(error: Error, again: () => void): () => void {
  if (!isAway(error)) return () => {};
  const { away: base } = error;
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
