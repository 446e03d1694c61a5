/*
 * Tests the poller and the voice window without real waiting. The poller runs on fake timers
 * against a server whose answer can be swapped midway, while the voice window gets its times as
 * plain arguments.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScreenStatePoller, type ScreenState } from './screenStatePoller';
import { nextVoiceWindow, noVoiceWindow } from './voiceContext';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** A poller whose server returns what the test has set last. */
function startPolling() {
  const server: { answer: () => ScreenState | Promise<ScreenState> } = { answer: () => ({ on: true, pause: true }) };
  const ask = vi.fn(async () => server.answer());
  const hold = vi.fn(async () => {});
  const poller = createScreenStatePoller({ canAsk: () => true, ask, hold });
  poller.start();
  /** The number of polls within a time. */
  const asksWithin = async (ms: number) => {
    // Clears earlier calls first, so the poll that start makes at once isn't counted.
    ask.mockClear();
    await vi.advanceTimersByTimeAsync(ms);
    return ask.mock.calls.length;
  };
  return { server, hold, poller, asksWithin };
}

test('polls twice a second while the server wants silence, and once a minute otherwise', async () => {
  const { server, hold, poller, asksWithin } = startPolling();
  // The first answer sets the next poll for 500 ms, so nothing is due at 499; by 1,499 the polls
  // at 500 and 1,000 have run.
  expect(await asksWithin(499)).toBe(0);
  expect(await asksWithin(1_000)).toBe(2);
  expect([poller.holding(), hold.mock.calls]).toEqual([true, [[true], [true], [true]]]);
  server.answer = () => ({ on: false, pause: true });
  await asksWithin(500);
  expect([poller.holding(), hold.mock.lastCall]).toEqual([false, [false]]);
  // The poll at 1,500 ms was told to slow down, so the next is due at 61,500, and this wait ends
  // at 61,499.
  expect(await asksWithin(59_500)).toBe(0);
  expect(await asksWithin(1)).toBe(1);
});

test('an unreachable or slow server releases the audio focus, and a late response is ignored', async () => {
  const { server, poller, asksWithin } = startPolling();
  server.answer = () => Promise.reject(new Error());
  await asksWithin(500);
  expect(poller.holding()).toBe(false);
  // A failure keeps the last "on", so the retry comes after five seconds, not after a minute.
  expect(await asksWithin(4_999)).toBe(0);

  server.answer = () => new Promise((late) => setTimeout(late, 5_000, { on: true, pause: true }));
  expect(await asksWithin(1)).toBe(1);
  await asksWithin(4_000);
  // The request made at 5,500 ms is given up at 9,500, and its answer at 10,500 no longer counts.
  // The next poll is due at 14,500, one millisecond after this wait.
  expect([await asksWithin(4_999), poller.holding()]).toEqual([0, false]);

  poller.stop();
  expect(await asksWithin(100_000)).toBe(0);
});

test('a voice message counts until its reply has been read, or for three minutes', () => {
  const steps = (moments: [now: number, speaking: boolean][]) => {
    let window = noVoiceWindow;
    return moments.map(([now, speaking]) => {
      // The window is carried from step to step, which is why speech at 21,000 can't reopen what
      // ended at 20,000.
      window = nextVoiceWindow(window, 1_000, speaking, now);
      return !window.done;
    });
  };
  expect(
    steps([
      [1_000, false],
      [9_000, true],
      [20_000, false],
      [21_000, true],
    ]),
  ).toEqual([true, true, false, false]);
  expect(
    steps([
      [1_000, false],
      [180_999, false],
      [181_000, false],
    ]),
  ).toEqual([true, true, false]);
});
