/*
 * Checks `startPoller` with a clock that starts at 0 and an event target in place of `document`,
 * so a test moves time and page visibility by hand. Expected times are absolute, since the beat is
 * counted from time 0. The tests share the page and the module's table of delays, so each stops
 * its pollers: a delay left behind could change the beat of a later test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startPoller } from './poller';
import { setRetryRule } from './worthRetry';

const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
const show = (visibilityState: string) => {
  page.visibilityState = visibilityState;
  page.dispatchEvent(new Event('visibilitychange'));
};

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  vi.stubGlobal('document', page);
});
afterEach(() => vi.useRealTimers());

test('a poller never overlaps itself, and pauses while the page is hidden', async () => {
  const job = vi.fn(() => new Promise((resolve) => setTimeout(resolve, 1_000)));
  const runs = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return job.mock.calls.length;
  };
  const poller = startPoller(job, () => 15_000);
  poller.runNow();
  // The run ends at 1,000, and 1,000 + 15,000 is rounded down to the beat of 5,000, so the next
  // begins at 15,000, not 16,000.
  expect(await runs(14_999)).toBe(1);
  expect(await runs(1)).toBe(2);
  show('hidden');
  expect(await runs(60_000)).toBe(2);
  show('visible');
  expect(job).toHaveBeenCalledTimes(3);

  await runs(1_000);
  poller.stop();
  poller.runNow();
  show('visible');
  expect(await runs(60_000)).toBe(3);
});

test('pollers that begin at different times soon run together', async () => {
  const runs: number[] = [];
  const start = (delay: number) =>
    startPoller(
      async () => void runs.push(Date.now()),
      () => delay,
    );
  const first = start(10_000);
  await vi.advanceTimersByTimeAsync(3_200);
  const second = start(10_000);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(runs.splice(0)).toEqual([0, 3_200, 10_000, 10_000, 20_000, 20_000]);

  // The others join a more frequent one.
  const frequent = start(3_000);
  // From 23,200, a delay of 3,000 gives 26,200, rounded down to 24,000. That is only 800 away,
  // under the least wait, so the run moves on to 27,000.
  await vi.advanceTimersByTimeAsync(17_000);
  expect([...new Set(runs)]).toEqual([23_200, 27_000, 30_000, 33_000, 36_000, 39_000]);
  for (const poller of [first, second, frequent]) poller.stop();
});

test('a run that an action has overtaken is dropped, and a failed one is followed by the next', async () => {
  const signals: AbortSignal[] = [];
  const job = vi.fn((signal: AbortSignal) => {
    signals.push(signal);
    return new Promise(() => {});
  });
  const poller = startPoller(job, () => 5_000);
  poller.restart();
  expect(signals.map(({ aborted }) => aborted)).toEqual([true]);
  await vi.advanceTimersByTimeAsync(4_999);
  expect(job).toHaveBeenCalledOnce();
  job.mockRejectedValueOnce(new Error('Could not reach it'));
  await vi.advanceTimersByTimeAsync(1);
  expect(job).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(5_000);
  expect(job).toHaveBeenCalledTimes(3);
  poller.runAgain();
  // The failed run used up the one-off rejection and pushed no signal, so these belong to the
  // first, third and fourth runs.
  expect(signals.map(({ aborted }) => aborted)).toEqual([true, true, false]);
  poller.stop();
});

test('a run that has failed is repeated before its time if that is worth it, but not once the poller has stopped', async () => {
  const waiting = new Set<() => void>();
  setRetryRule((_error, again) => {
    waiting.add(again);
    return () => void waiting.delete(again);
  });
  const job = vi.fn(async () => {}).mockRejectedValueOnce(new Error('Could not reach it'));
  const poller = startPoller(job, () => 300_000);
  await vi.advanceTimersByTimeAsync(1_000);
  for (const again of waiting) again();
  await vi.advanceTimersByTimeAsync(0);
  expect([job.mock.calls.length, waiting.size]).toEqual([2, 0]);

  job.mockRejectedValueOnce(new Error('Could not reach it'));
  poller.runNow();
  // Lets the rejection arrive before `stop`. A run dropped earlier would register no retry, and
  // the check below would prove nothing.
  await vi.advanceTimersByTimeAsync(0);
  poller.stop();
  expect(waiting.size).toBe(0);
});
