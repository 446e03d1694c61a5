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
