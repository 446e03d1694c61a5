/*
 * Tests the shared poll for open threads against a faked core with two paired servers, by counting
 * the requests that reach them.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

afterEach(() => vi.useRealTimers());

/**
 * The module is imported after the core has started, and the timers are faked last, so the setup
 * itself runs in real time. Requests are counted for one server only, which makes the numbers
 * independent of the second.
 */
async function start(answer: object | number) {
  const { sent } = await startCore(pairedWithBoth(), () => answer);
  const marks = await import('./openMarks');
  vi.useFakeTimers({ now: 0, toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  /** Each server gets the same. */
  return { ...marks, requests: () => sent.filter(({ to, path }) => to === home && path === '/threads/open').length };
}

// Requests fall at 0 and 10 seconds: one by second 5, two by second 15. One screen leaving doesn't
// stop the poll.
test('screens share one poll, which ends with the last of them', async () => {
  const { joinOpenMarksPoll, requests } = await start({ threads: {} });
  const [leaveFirst, leaveSecond] = [joinOpenMarksPoll(), joinOpenMarksPoll()];
  await vi.advanceTimersByTimeAsync(5_000);
  expect(requests()).toBe(1);
  leaveFirst();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(requests()).toBe(2);
  leaveSecond();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(requests()).toBe(2);
});

// A 404 marks the call as unsupported, so the second refresh asks nothing; a 500 is tried again.
test.each([
  [404, 1],
  [500, 2],
])('after a %d, two refreshes make %d requests', async (status, count) => {
  const { refreshOpenMarks, requests } = await start(status);
  await Promise.allSettled([refreshOpenMarks()]);
  await Promise.allSettled([refreshOpenMarks()]);
  expect(requests()).toBe(count);
});

test('a thread that no list has is closed at the server that tells of it', async () => {
  const { sent } = await startCore(pairedWithBoth(), ({ to }) => ({ threads: to === other ? { tides: {} } : {} }));
  const { closeOpenThread, refreshOpenMarks } = await import('./openMarks');
  // This refresh has to come first: its answer is what ties "tides" to the other server.
  await refreshOpenMarks();
  await closeOpenThread('tides');
  expect(sent.filter(({ method }) => method === 'POST').map(({ to }) => to)).toEqual([other]);
});
