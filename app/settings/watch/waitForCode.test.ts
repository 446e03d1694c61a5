/*
 * Drives the wait for a code on fake timers, with mocked checks that answer, fail or come back
 * after the wait was stopped. Each check follows from the promise of the one before, so the tests
 * advance time with the async call, which lets those promises settle between timers.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { systemClock } from '~/lib/time';
import { waitForCode } from './waitForCode';

afterEach(() => void vi.useRealTimers());

function start() {
  // The fake timers must be in place before the wait sets its first timer, here for 2 seconds.
  vi.useFakeTimers();
  const deps = { clock: systemClock, check: vi.fn(), onSignedIn: vi.fn(), onFailed: vi.fn() };
  return { ...deps, stop: waitForCode(2, deps) };
}

test('checks follow the interval that the server names, and end with the sign-in', async () => {
  const { check, onSignedIn } = start();
  check.mockResolvedValueOnce({ signed_in: false, interval: 10 }).mockResolvedValueOnce({ signed_in: false });
  check.mockResolvedValue({ signed_in: true, user: 'sam' });
  // Checks fall due at 2 s and 12 s. The second answer names no interval, so the 10 s stay in
  // force and the third is due at 22 s, one millisecond after this point.
  await vi.advanceTimersByTimeAsync(21_999);
  expect(check).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(check).toHaveBeenCalledTimes(3);
  expect(onSignedIn.mock.calls).toEqual([['sam']]);
});

test('a failed check ends the wait', async () => {
  const { check, onFailed } = start();
  check.mockRejectedValue(new Error('expired'));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onFailed.mock.calls).toEqual([[new Error('expired')]]);
});

test('an answer that arrives after stopping is dropped', async () => {
  const { check, onSignedIn, stop } = start();
  check.mockImplementation(async () => {
    // The timer has already fired, so cancelling it has no effect here; only the stopped flag can
    // drop the answer.
    stop();
    return { signed_in: true, user: 'sam' };
  });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onSignedIn).not.toHaveBeenCalled();
});
