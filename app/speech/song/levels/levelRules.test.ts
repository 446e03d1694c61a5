/*
 * Pins down the conversions behind the sliders, mostly at the edges of their ranges.
 */
import { expect, test } from 'vitest';
import { balanceForMusicShare, gainToLevel, levelValueText } from './levelRules';

test.each([
  [65, -30, 35],
  [100, -30, -30],
  [100, 30, 0],
])('a music share of %i over a balance of %i saves %i', (share, stored, balance) => {
  expect(balanceForMusicShare(share, stored)).toBe(balance);
});

// By the formula alone, -40 dB would give 1 and 6 dB about 200; the limits make them 5 and 100.
test('a gain becomes a level that is never silent and never above full', () => {
  expect([6, 0, -6, -20, -40].map(gainToLevel)).toEqual([100, 100, 50, 10, 5]);
});

test('only a scale that goes below zero shows a plus sign', () => {
  expect(levelValueText({ min: -20, unit: 'dB' }, 3)).toBe('+3 dB');
  expect(levelValueText({ min: 0, unit: '' }, 3)).toBe('3');
});
