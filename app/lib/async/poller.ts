import { useEffect, useEffectEvent, useRef } from 'react';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';

export interface Poller {
  /** Runs at once, unless a run is under way. */
  runNow(): void;
  /** Runs at once, or as soon as the run under way has ended. */
  runAgain(): void;
  stop(): void;
}

interface PollerOptions {
  /** Keeps polling while the page is hidden, for an answer that would otherwise expire. */
  whileHidden?: boolean;
}

/**
 * Repeats a job while the page is visible: at once, then `delay` after each run has ended, and at once when the page
 * shows again. It never runs twice at the same time. The job's signal is aborted by `stop`.
 */
export function startPoller(
  job: (stopped: AbortSignal) => Promise<unknown>,
  delay: () => number,
  { whileHidden }: PollerOptions = {},
): Poller {
  const stopping = new AbortController();
  const stopped = stopping.signal;
  let running = false;
  let again = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function run() {
    clearTimeout(timer);
    if (running || stopped.aborted) return;
    running = true;
    again = false;
    const went = await job(stopped).then(
      () => true,
      () => false,
    );
    running = false;
    // A job handles its own errors; after an unexpected one, polling pauses until `runNow`.
    if (went && !stopped.aborted && (whileHidden || isPageVisible())) timer = setTimeout(run, again ? 0 : delay());
  }

  const unsubscribe = onPageVisibility((visible) => {
    if (visible) void run();
    else if (!whileHidden) clearTimeout(timer);
  });
  void run();
  return {
    runNow: () => void run(),
    runAgain() {
      again = true;
      void run();
    },
    stop() {
      stopping.abort();
      clearTimeout(timer);
      unsubscribe();
    },
  };
}

/** Polls while a component is mounted and `enabled`, and restarts when one of `restart` changes. Returns `runNow`. */
export function usePoller(
  job: () => Promise<unknown>,
  delay: () => number,
  { enabled = true, restart = [], whileHidden }: PollerOptions & { enabled?: boolean; restart?: unknown[] } = {},
): () => void {
  const poller = useRef<Poller>(undefined);
  const jobNow = useEffectEvent(job);
  const delayNow = useEffectEvent(delay);
  const restarts = JSON.stringify(restart);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `restarts` is what starts it anew
  useEffect(() => {
    if (!enabled) return;
    poller.current = startPoller(
      () => jobNow(),
      () => delayNow(),
      { whileHidden },
    );
    return () => poller.current?.stop();
  }, [enabled, restarts, whileHidden]);
  return () => poller.current?.runNow();
}

/** `usePoller` for the usual case: it pauses while the page is hidden. */
export const useVisiblePoller = (
  job: () => Promise<unknown>,
  delay: () => number,
  enabled = true,
  restart: unknown[] = [],
) => usePoller(job, delay, { enabled, restart });
