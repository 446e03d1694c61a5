/** Seconds since the epoch, as the servers count. */
export const nowSeconds = () => Date.now() / 1000;

let lastTime = 0;
let setBackBy = 0;

/**
 * The time in ms for what is only compared on this page: what came first, and how long ago that was. Unlike `Date.now()` it
 * goes on when the device's clock is set back.
 */
export function steadyNow(): number {
  const now = Date.now() + setBackBy;
  setBackBy += Math.max(0, lastTime - now);
  lastTime = Math.max(lastTime, now);
  return lastTime;
}

const year10000Ms = 253_402_300_800_000;

/** Whether a time in ms can be shown as a date. Servers write 0 or -1 for "never", and a faulty one sends anything. */
export const isRealTime = (ms: number) => Math.abs(ms) < year10000Ms && (ms > 0 || ms < -1_000);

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

/** Runs a job after a delay, merging all calls made until then. */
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

/** An injectable clock for state machines. */
export interface Clock {
  /** Milliseconds since the epoch. */
  now(): number;
  /** Runs a job once, later. Returns a function that cancels it. */
  after(ms: number, job: () => void): () => void;
}

export const systemClock: Clock = {
  now: () => Date.now(),
  after(ms, job) {
    const timer = setTimeout(job, ms);
    return () => clearTimeout(timer);
  },
};

/** Waits by a given clock. */
export const waitOn = (clock: Clock, ms: number) => new Promise<void>((resolve) => clock.after(ms, resolve));

/** A day on the device's calendar, as 2026-01-31. */
export function localDay(date: Date): string {
  const parts = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  return parts.map((part) => String(part).padStart(2, '0')).join('-');
}
