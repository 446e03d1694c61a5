/** Seconds since the epoch, as the servers count. */
export const nowSeconds = () => Date.now() / 1000;

/** Waits; an abort ends the wait at once, without an error. */
export const sleep = (ms: number, signal?: AbortSignal) =>
  new Promise<void>((resolve) => {
    if (signal?.aborted) return resolve();
    const done = () => {
      clearTimeout(timer);
      signal?.removeEventListener('abort', done);
      resolve();
    };
    const timer = setTimeout(done, ms);
    signal?.addEventListener('abort', done);
  });

/** Puts a job off for some time, however often it is asked for before then: a burst of changes is written once. */
export function onceAfter(ms: number, job: () => void): () => void {
  let isDue = false;
  return () => {
    if (isDue) return;
    isDue = true;
    setTimeout(() => {
      isDue = false;
      job();
    }, ms);
  };
}
