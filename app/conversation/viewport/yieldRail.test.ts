/*
 * Pins the lift that railLift returns for a 200 px tall rail and 40 px square keys, with the
 * view's top at 50.
 */
import { expect, test } from 'vitest';
import type { Box } from '~/lib/dom/layout';
import { railLift } from './yieldRail';

const key = (top: number, left = 300): Box => ({ left, right: left + 40, top, bottom: top + 40 });
const rail = { left: 300, right: 340, top: 500, bottom: 700 };

// Worked through: 700 - 650 + 8 = 58. That puts the rail's top at 442, onto the key ending at 460,
// so 700 - 420 + 8 = 288. With a top key ending at 240, 500 - 288 = 212 is above the ceiling of
// 246, which gives 0.
test.each<[string, Box[], Box[], number]>([
  ['stays when a key is in another column', [key(650, 20)], [], 0],
  ['moves above a key', [key(650)], [], 58],
  ['also clears a key that it meets on the way', [key(650), key(420)], [], 288],
  ['stays when it would reach a key in the top corner', [key(650), key(420)], [key(200)], 0],
])('the rail %s', (_name, obstacles, topKeys, lift) => {
  expect(railLift(rail, { viewportTop: 50, topKeys, obstacles })).toBe(lift);
});
