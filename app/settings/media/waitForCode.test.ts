/*
 * Runs `waitForCode` on fake time with a mocked `check`, and judges it by how often it asked and
 * which callbacks it called. The cases cover the pace, the failures that end the wait, and
 * stopping.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ApiError } from '~/core/model/apiError';
import { systemClock } from '~/lib/time';
import { waitForCode } from './waitForCode';

afterEach(() => void vi.useRealTimers());

function start() {
  // Must come before `waitForCode`, which sets its first timer, of 2 seconds, as soon as it is
  // called.
  vi.useFakeTimers();
  const deps = { clock: systemClock, check: vi.fn(), onSignedIn: vi.fn(), onLost: vi.fn(), onFailed: vi.fn() };
  return { ...deps, stop: waitForCode(2, deps) };
}

test('checks follow the interval that the server names, and end with the sign-in', async () => {
  const { check, onSignedIn } = start();
  check.mockResolvedValueOnce({ signed_in: false, interval: 10 }).mockResolvedValueOnce({ signed_in: false });
  check.mockResolvedValue({ signed_in: true, user: 'sam' });
  // Checks fall at 2 s and 12 s. The second answer names no interval, so 10 s is kept and the
  // third falls at 22 s, one millisecond later.
  await vi.advanceTimersByTimeAsync(21_999);
  expect(check).toHaveBeenCalledTimes(2);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(check).toHaveBeenCalledTimes(3);
  expect(onSignedIn.mock.calls).toEqual([['sam']]);
});

test('a refusal ends the wait, but neither a lost connection nor a server that is away does', async () => {
  const { check, onLost, onFailed } = start();
  const lost = new ApiError('no connection', 0);
  const away = new ApiError('Bad Gateway', 502, {}, undefined, 'https://home.test');
  check.mockRejectedValueOnce(lost).mockRejectedValueOnce(away).mockResolvedValueOnce({ signed_in: false });
  check.mockRejectedValue(new ApiError('expired', 410));
  await vi.advanceTimersByTimeAsync(60_000);
  expect(check).toHaveBeenCalledTimes(4);
  // The empty call comes from the third check, whose answer clears the loss.
  expect(onLost.mock.calls).toEqual([[lost], [away], []]);
  expect(onFailed.mock.calls).toEqual([[new ApiError('expired', 410)]]);
});

test('an answer that arrives after stopping is dropped', async () => {
  const { check, onSignedIn, stop } = start();
  check.mockImplementation(async () => {
    stop();
    return { signed_in: true, user: 'sam' };
  });
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onSignedIn).not.toHaveBeenCalled();
});
