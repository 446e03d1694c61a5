import { sleep } from '~/lib/time';

const retryMs = 5_000;

/** Starts something whose code is not part of the first load. Returns a function that stops it, loaded or not. */
export function startLazily(load: () => Promise<() => () => void>): () => void {
  let stopped = false;
  let stop: (() => void) | undefined;
  const attempt = (): Promise<unknown> =>
    load().then(
      (start) => {
        if (!stopped) stop = start();
      },
      () => sleep(retryMs).then(() => stopped || attempt()),
    );
  void attempt();
  return () => {
    stopped = true;
    stop?.();
  };
}
