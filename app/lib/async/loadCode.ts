import { sleep } from '~/lib/time';

export const codeRetryMs = 5_000;
const tries = 6;

/**
 * Loads code, and tries again for a while: an error would replace a working page with the error page. Without a network
 * it goes on trying.
 */
export async function loadCode<Code>(bring: () => Promise<Code>): Promise<Code> {
  for (let failed = 0; ; ) {
    try {
      return await bring();
    } catch (error) {
      if (navigator.onLine) failed += 1;
      if (failed === tries) throw error;
    }
    await sleep(codeRetryMs);
  }
}

/** Starts something whose code is not part of the first load. Returns a function that stops it, loaded or not. */
export function startLazily(load: () => Promise<() => () => void>): () => void {
  let stopped = false;
  let stop: (() => void) | undefined;
  const attempt = (): Promise<unknown> =>
    load().then(
      (start) => {
        if (!stopped) stop = start();
      },
      () => sleep(codeRetryMs).then(() => stopped || attempt()),
    );
  void attempt();
  return () => {
    stopped = true;
    stop?.();
  };
}
