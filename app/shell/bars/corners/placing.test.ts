/*
 * Checks the arithmetic that places the corner keys, with plain numbers instead of a page. The
 * first test covers the distances from the composer, the header and wide elements; the others run
 * `dodgeCornerKeys` through `place`, which stands in for the measured window and identifies a
 * control by its index.
 */
import { expect, test } from 'vitest';
import type { Box } from '~/lib/dom/layout';
import { dodgeCornerKeys, type FloatingKey, type Obstacle } from './dodge';
import { dropOf, liftOf, roomBeside } from './measureCorners';

test('the bottom keys stay above the composer without overlapping the top keys', () => {
  const free = { window: 800, topEnd: 0, bottomHeight: 0 };
  const keys = { topEnd: 100, bottomHeight: 110 };
  expect(liftOf(free)).toEqual({ capped: false });
  // 800 - 500 + 24 = 324.
  expect(liftOf({ ...free, bottomEdge: 500 })).toEqual({ lift: 324, capped: false });
  expect(liftOf({ ...free, bottomEdge: 900 }).lift).toBe(0);
  expect(liftOf({ ...free, bottomEdge: 150 }).lift).toBe(674);
  // The composer asks for 674, but the top keys leave only 800 - 100 - 8 - 110 = 582.
  expect(liftOf({ ...free, ...keys, bottomEdge: 150 })).toEqual({ lift: 582, capped: true });
  expect(liftOf({ ...free, ...keys, bottomEdge: 500 }).capped).toBe(false);
  // The key further left decides: 382 - 330 + 6 = 58, against 46 for the other.
  expect(roomBeside(382, [{ left: 342.5 }, { left: 330 }])).toBe(58);
  // 420 lies in the lower half and is ignored; 90.2 + 8 rounds to 98.
  expect(dropOf(800, [56, 90.2, 420])).toBe(98);
  expect(dropOf(800, [420])).toBeUndefined();
});

const box = (top: number, height = 40, left = 340, width = 40): Box => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});
const key = (top: number, stays = false): FloatingKey => ({ home: box(top), stays });
const control = (at: Box, whole = false): Obstacle => ({ ...at, whole });

/** Places keys in an 800 px window that contains the given controls. */
const place = (keys: FloatingKey[], things: (Obstacle | null)[], threadKeysEnd?: number) =>
  dodgeCornerKeys({
    height: 800,
    threadKeysEnd,
    keys,
    controlsAt: (x, y) =>
      things.flatMap((thing, at) => {
        const covers = thing && thing.left <= x && x < thing.right && thing.top <= y && y < thing.bottom;
        return covers ? at : [];
      }),
    obstacle: (at) => things[at] ?? undefined,
  });

test('a key moves off a control that it would cover', () => {
  const home = [key(400)];
  // A button of 40 by 40 px, covered by 8 px (20 %) and by 10 px (25 %).
  expect(place(home, [control(box(432))])).toEqual([0]);
  // At 392 the key still covers 2 px of the button, which is tolerated; a `whole` control allows
  // no overlap.
  expect(place(home, [control(box(430))])).toEqual([-8]);
  expect(place(home, [control(box(370))])).toEqual([8]);
  expect(place(home, [control(box(432), true)])).toEqual([-8]);
  // At 368 the key ends at 408 and covers 8 of 40 px, the 20 % accepted above.
  expect(place(home, [control(box(400))])).toEqual([-32]);
  expect(place(home, [control(box(0, 600, 0, 390), true)])).toEqual([200]);
});

test('keys stay apart, and below the thread’s keys', () => {
  // The first key moves to 446, which leaves 6 px below the second one's end at 440.
  expect(place([key(430), key(400)], [])).toEqual([16, 0]);
  // Moving up to 70 would put the key above the end of the thread's keys at 100, so it goes down
  // to 150.
  expect(place([key(110)], [control(box(110), true)], 100)).toEqual([40]);
  expect(place([key(60)], [control(box(60), true)], 100)).toEqual([-40]);
});

test('without a free position a key is hidden, unless it must stay', () => {
  const everywhere = control(box(0, 800, 0, 390), true);
  // The key that must stay keeps its home at offset 0, although it covers the control there.
  expect(place([key(400), key(500, true)], [everywhere])).toEqual([undefined, 0]);
});
