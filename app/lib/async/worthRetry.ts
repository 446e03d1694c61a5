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
