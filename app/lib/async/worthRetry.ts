import { toError } from './toError';

/**
 * Calls back when it is worth asking again after a failure, such as once the server is back. Returns a function that stops
 * the waiting.
 */
type RetryRule = (error: Error, again: () => void) => () => void;

let rule: RetryRule = () => () => {};

/** The core knows its servers; by default nothing repeats itself. */
export const setRetryRule = (next: RetryRule) => {
  rule = next;
};

export const whenWorthRetry: RetryRule = (...input) => rule(...input);

/** Asks until there is an answer, as long as that is worth it. Returns a function that gives it up. */
export function askUntilAnswered<T>(ask: (signal: AbortSignal) => Promise<T>, take: (answer: T) => void): () => void {
  const left = new AbortController();
  const { signal } = left;
  let stopWaiting = () => {};
  const run = () =>
    void ask(signal).then(
      (answer) => signal.aborted || take(answer),
      (error) => {
        if (!signal.aborted) stopWaiting = whenWorthRetry(toError(error), run);
      },
    );
  run();
  return () => {
    left.abort();
    stopWaiting();
  };
}
