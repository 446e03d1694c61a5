import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startPoller } from './poller';

const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
const show = (visibilityState: string) => {
  page.visibilityState = visibilityState;
  page.dispatchEvent(new Event('visibilitychange'));
};

beforeEach(() => {
  vi.useFakeTimers();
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
  expect(await runs(15_999)).toBe(1);
  expect(await runs(1)).toBe(2);
  show('hidden');
  expect(await runs(60_000)).toBe(2);
  show('visible');
  expect(job).toHaveBeenCalledTimes(3);

  await runs(1_000);
  job.mockRejectedValueOnce(new Error('unexpected'));
  poller.runNow();
  expect(await runs(60_000)).toBe(4);
  poller.runNow();
  expect(await runs(1_000)).toBe(5);
  poller.stop();
  poller.runNow();
  show('visible');
  expect(await runs(60_000)).toBe(5);
});
