/*
 * Checks the swipe limits from both sides.
 */
import { expect, test } from 'vitest';
import { isSwipeComplete, swipeSide } from './swipeRules';

// With dx 13, dy 8 passes (1.5 × 8 = 12) and dy 10 fails (15).
test.each([
  [100, 13, 10, undefined],
  [100, 12, 0, undefined],
  [100, 13, 8, 'right'],
  [20, 80, 0, undefined],
  [20, -13, 0, 'left'],
])('a press at x = %i that moves by %i, %i swipes: %s', (x, dx, dy, side) => expect(swipeSide(x, dx, dy)).toBe(side));

// 35% of 300 is 105; 35% of 400 is 140, capped at 120.
test.each([
  [-104, 300, false],
  [-105, 300, true],
  [119, 400, false],
  [120, 400, true],
])('a shift of %i on a row of %i px completes the swipe: %s', (shift, width, complete) =>
  expect(isSwipeComplete(shift, width)).toBe(complete),
);
