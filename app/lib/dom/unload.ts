import { sleep } from '~/lib/time';

/** A page that still runs this long after it began to unload has stayed: the user cancelled, or a download began. */
const unloadMs = 5_000;

/**
 * Browsers reject the open requests of a page that reloads or closes, although the server may have them. This holds
 * such a rejection back until the page is gone, so that nothing records it as a failure.
 */
export async function unlessPageUnloads<T>(request: Promise<T>): Promise<T> {
  let unloading = false;
  const listening = new AbortController();
  const onUnload = () => {
    unloading = true;
  };
  for (const event of ['beforeunload', 'pagehide']) {
    globalThis.addEventListener?.(event, onUnload, { signal: listening.signal });
  }
  try {
    return await request;
  } catch (error) {
    if (unloading) await sleep(unloadMs);
    throw error;
  } finally {
    listening.abort();
  }
}
