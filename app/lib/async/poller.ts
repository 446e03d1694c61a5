import { useEffect, useEffectEvent, useRef } from 'react';
import { isPageFollowed, isPageVisible, onPageFollowed, onPageVisibility } from '~/lib/dom/visibility';
import { toError } from './toError';
import { whenWorthRetry } from './worthRetry';

export interface Poller {
  /** Runs at once, unless a run is under way. */
  runNow(): void;
  /** Drops the run under way and runs at once. */
  runAgain(): void;
  /**
   * Drops the run under way and runs after the usual delay. Call it when the user's action goes out and when it is
   * answered: what was asked before that is out of date.
   */
  restart(): void;
  stop(): void;
}

/** Reads something once. The signal aborts when the answer is no longer wanted. */
export type PollerJob = (signal: AbortSignal) => Promise<unknown>;

interface PollerOptions {
  /**
   * Keeps polling while the page is hidden: for an answer that would otherwise expire, "byEar" for as long as the user
   * follows the page by ear, or also for as long as a function says so.
   */
  whileHidden?: boolean | 'byEar' | (() => boolean);
}

/**
 * A phone's radio stays awake for seconds after each request. So what is due soon leaves together, on a common beat, which
 * is that of the most frequent job.
 */
const longestBeatMs = 5_000;
const shortestBeatMs = 3_000;
/** Instead of running again sooner than this, a job waits for the beat after that. */
const leastWaitMs = 1_000;
/** The delay that each waiting job has asked for. */
const delays = new Map<PollerJob, number>();

function untilBeat(delay: number, now = Date.now()): number {
  const beat = Math.min(longestBeatMs, ...[...delays.values()].filter((other) => other >= shortestBeatMs));
  if (delay < beat) return delay;
  const wait = Math.floor((now + delay) / beat) * beat - now;
  return wait < leastWaitMs ? wait + beat : wait;
}

/**
 * Repeats a job while the page is visible: at once, then about `delay` after each run has ended, and at once when the page
 * shows again. It never runs twice at the same time. A run that fails doesn't end the polling, and is repeated sooner if
 * that is worth it.
 */
export function startPoller(job: PollerJob, delay: () => number, { whileHidden }: PollerOptions = {}): Poller {
  let running: AbortController | undefined;
  let stopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let stopWaiting = () => {};
  const isWanted = () => (typeof whileHidden === 'function' ? whileHidden() : whileHidden === true);
  const isHidden = () => !isWanted() && !(whileHidden ? isPageFollowed() : isPageVisible());

  function pause() {
    clearTimeout(timer);
    stopWaiting();
    delays.delete(job);
  }

  function runLater(waitFor = untilBeat) {
    pause();
    if (stopped || isHidden()) return;
    const wait = delay();
    delays.set(job, wait);
    timer = setTimeout(run, waitFor(wait));
  }

  async function run() {
    clearTimeout(timer);
    if (running || stopped) return;
    const current = new AbortController();
    running = current;
    const failure = await job(current.signal).then(() => undefined, toError);
    if (running !== current) return;
    running = undefined;
    runLater();
    if (failure) stopWaiting = whenWorthRetry(failure, () => void run());
  }

  function drop() {
    running?.abort();
    running = undefined;
  }

  const unsubscribe = (whileHidden ? onPageFollowed : onPageVisibility)(() => {
    if (isHidden()) pause();
    else void run();
  });
  void run();
  return {
    runNow: () => void run(),
    runAgain() {
      drop();
      void run();
    },
    restart() {
      drop();
      runLater((wait) => wait);
    },
    stop() {
      stopped = true;
      drop();
      pause();
      unsubscribe();
    },
  };
}

/** Polls while a component is mounted and `enabled`, and restarts when one of `restart` changes. */
export function usePoller(
  job: PollerJob,
  delay: () => number,
  { enabled = true, restart = [], whileHidden }: PollerOptions & { enabled?: boolean; restart?: unknown[] } = {},
): Omit<Poller, 'stop'> {
  const poller = useRef<Poller>(undefined);
  const jobNow = useEffectEvent(job);
  const delayNow = useEffectEvent(delay);
  const restarts = JSON.stringify(restart);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `restarts` is what starts it anew
  useEffect(() => {
    if (!enabled) return;
    poller.current = startPoller(
      (signal) => jobNow(signal),
      () => delayNow(),
      { whileHidden },
    );
    return () => poller.current?.stop();
  }, [enabled, restarts, whileHidden]);
  return {
    runNow: () => poller.current?.runNow(),
    runAgain: () => poller.current?.runAgain(),
    restart: () => poller.current?.restart(),
  };
}

/** `usePoller` for the usual case: it pauses while the page is hidden. */
export const useVisiblePoller = (job: PollerJob, delay: () => number, enabled = true, restart: unknown[] = []) =>
  usePoller(job, delay, { enabled, restart });
