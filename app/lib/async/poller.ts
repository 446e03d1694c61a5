import { useEffect, useEffectEvent, useRef } from 'react';
import { isPageVisible, onPageVisibility } from '~/lib/dom/visibility';

export interface Poller {
  /** Runs at once, unless a run is under way. */
  runNow(): void;
  stop(): void;
}

/**
 * Repeats a job while the page is visible: at once, then `delay` after each run has ended, and at once when the page
 * shows again. It never runs twice at the same time.
 */
export function startPoller(job: () => Promise<unknown>, delay: () => number): Poller {
  let stopped = false;
  let running = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function run() {
    clearTimeout(timer);
    if (running || stopped) return;
    running = true;
    const went = await job().then(
      () => true,
      () => false,
    );
    running = false;
    // A job handles its own failures; after one it did not expect, it waits until it is asked for again.
    if (went && !stopped && isPageVisible()) timer = setTimeout(run, delay());
  }

  const unfollow = onPageVisibility((visible) => (visible ? void run() : clearTimeout(timer)));
  void run();
  return {
    runNow: () => void run(),
    stop() {
      stopped = true;
      clearTimeout(timer);
      unfollow();
    },
  };
}

/** The same for as long as a component is mounted and `enabled`. It starts anew when one of `restart` changes. */
export function useVisiblePoller(
  job: () => Promise<unknown>,
  delay: () => number,
  enabled = true,
  restart: unknown[] = [],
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
    );
    return () => poller.current?.stop();
  }, [enabled, restarts]);
  return () => poller.current?.runNow();
}
