import { startPoller } from '~/lib/async/poller';
import { steadyNow } from '~/lib/time';
import { ApiError } from './apiError';
import { routedFetch } from './request';
import { lastAskedAt, serverStatus } from './routing/serverStatus';
import { TimeoutError } from './timedFetch';

/** A server that is away is asked once in this time. */
const spacingMs = 10_000;
const shortestWaitMs = 1_000;

const questions = new Map<string, Promise<unknown>>();

/** Asks a server whether it is there. The request layer notes the answer, and all who wait for it share the question. */
function ask(base: string): Promise<unknown> {
  const request = () => routedFetch('/me', { priority: 'low', limitMs: spacingMs - shortestWaitMs }, base);
  const question =
    questions.get(base) ??
    request()
      .catch(() => {})
      .finally(() => questions.delete(base));
  questions.set(base, question);
  return question;
}

/**
 * Repeats a read that failed because its server was away, once that is back. It is for reads alone: nothing that changes
 * something repeats itself.
 */
export function retryWhenBack(error: Error, again: () => void): () => void {
  const base = error instanceof ApiError ? error.away : undefined;
  // One that answers others would only be slow again.
  const isSlow = base !== undefined && error.cause instanceof TimeoutError && serverStatus(base) !== 'offline';
  if (base === undefined || isSlow) return () => {};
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
