/*
 * Checks with plain numbers, without a page, how a text box's height follows from its content, its
 * limits and the space around it.
 */
import { expect, test } from 'vitest';
import { composerMaxHeight } from './composerHeight';
import { fitBox, heightThatFits } from './fitBox';

/**
 * A box of n lines is 20n + 4 px high, so three lines make 64.
 */
const around = { line: 20, frame: 4, viewport: 800, room: 700 };
const limits = { rows: 1, maxRows: 8, styleMax: Number.POSITIVE_INFINITY, fixed: null, micOpen: false };

// 112 is 40 % of 280. The last row still gets two lines, 44, in a room of 20.
test.each([
  ['there is room', 800, 700, 240],
  ['the keyboard is up', 280, 180, 112],
  ['only three lines fit', 140, 70, 64],
  ['not even those fit', 120, 20, 44],
])('a chosen height of 240 when %s', (_, viewport, room, height) => {
  expect(heightThatFits(240, { ...around, viewport, room })).toBe(height);
});

// Line counts are rounded: (100 − 4) / 20 = 4.8 gives 5. While dictating, the room of 700 is the
// cap.
test.each([
  ['an empty box', 24, {}, 24, 1, false],
  ['three lines', 64, {}, 64, 3, false],
  ['a ninth line', 184, {}, 164, 8, true],
  ['a folded composer', 64, { styleMax: 30 }, 30, 1, true],
  ['a chosen height', 24, { fixed: 100 }, 100, 5, false],
  ['more than the chosen height', 184, { fixed: 100 }, 100, 5, true],
  ['more than that, dictated', 184, { fixed: 100, micOpen: true }, 184, 9, false],
  ['more than the screen, dictated', 900, { fixed: 100, micOpen: true }, 700, 35, true],
])('%s', (_, content, changed, height, lines, scrolls) => {
  expect(fitBox(content, { ...limits, ...changed }, around)).toEqual({ height, lines, scrolls });
});

test('without a page the box may take 60 % of a usual phone', () => expect(composerMaxHeight()).toBe(420));
