/*
 * Drives the keeper on fake timers and records each open or closed message it tells.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createMicOpenKeeper } from './micOpen';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

function keeperWith(paired = { now: true }) {
  const told: boolean[] = [];
  return { told, keeper: createMicOpenKeeper({ canTell: () => paired.now, tell: (open) => told.push(open) }) };
}

test('overlapping holds are one stretch, told again at every beat', () => {
  const { told, keeper } = keeperWith();
  const first = keeper.open();
  const second = keeper.open();
  vi.advanceTimersByTime(20_000);
  first();
  // Open was told at 0, 10 and 20 seconds. A repeated release must not count, or it would end the
  // second hold.
  first();
  expect([keeper.isOpen(), ...told]).toEqual([true, true, true, true]);
  second();
  vi.advanceTimersByTime(60_000);
  expect([keeper.isOpen(), ...told]).toEqual([false, true, true, true, false]);
});

test('a forgotten hold ends after five minutes', () => {
  const { told, keeper } = keeperWith();
  keeper.open();
  vi.advanceTimersByTime(299_999);
  expect(told.at(-1)).toBe(true);
  // A beat and the limit both fall due at 300,000 ms, and closed is what is told last.
  vi.advanceTimersByTime(1);
  expect(told.at(-1)).toBe(false);
});

test('only what was told open is told closed, and a page that goes away tells it at once', () => {
  const paired = { now: false };
  const { told, keeper } = keeperWith(paired);
  // Opened and released while unpaired, so neither is told.
  keeper.open()();
  const release = keeper.open();
  expect(told).toEqual([]);
  paired.now = true;
  vi.advanceTimersByTime(10_000);
  keeper.unload();
  // The unload has already told that it is closed, so this release adds nothing.
  release();
  expect(told).toEqual([true, false]);
});
