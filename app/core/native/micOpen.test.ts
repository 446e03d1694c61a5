/*
 * Drives the keeper with fake timers and collects its reports in an array, where true means open
 * and false means closed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createMicOpenKeeper } from './micOpen';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function keeperWith(paired = { now: true }) {
  const reported: boolean[] = [];
  return {
    reported,
    keeper: createMicOpenKeeper({ canReport: () => paired.now, report: (open) => reported.push(open) }),
  };
}

test('overlapping holds report one open period, repeated on every heartbeat', () => {
  const { reported, keeper } = keeperWith();
  const first = keeper.open();
  const second = keeper.open();
  vi.advanceTimersByTime(20_000);
  first();
  first();
  // The opening report plus the beats at 10 and 20 seconds give three; the leading true is isOpen,
  // since calling first() twice releases its hold only once.
  expect([keeper.isOpen(), ...reported]).toEqual([true, true, true, true]);
  second();
  vi.advanceTimersByTime(60_000);
  expect([keeper.isOpen(), ...reported]).toEqual([false, true, true, true, false]);
});

test('a forgotten hold ends after five minutes', () => {
  const { reported, keeper } = keeperWith();
  keeper.open();
  vi.advanceTimersByTime(299_999);
  expect(reported.at(-1)).toBe(true);
  vi.advanceTimersByTime(1);
  expect(reported.at(-1)).toBe(false);
});

test('close is reported only after open, and immediately on unload', () => {
  const paired = { now: false };
  const { reported, keeper } = keeperWith(paired);
  keeper.open()();
  const release = keeper.open();
  expect(reported).toEqual([]);
  paired.now = true;
  vi.advanceTimersByTime(10_000);
  // The beat at 10 seconds made the first report, so unload has something to close. It also stops
  // the beat, and release() then finds nothing left to report.
  keeper.unload();
  vi.advanceTimersByTime(60_000);
  release();
  expect(reported).toEqual([true, false]);
});
