/*
 * Checks pickInDirection on boxes made by hand, with no page behind them. A table walks a small
 * screen from control to control, and further tests build rows that show how distance, alignment,
 * side keys, main keys and the corner are weighed. Coordinates are in px and grow downwards, so a
 * higher control has the smaller top.
 */
import { expect, test } from 'vitest';
import { type ArrowKey, pickInDirection } from './direction';

const at = (name: string, left: number, top: number, width = 40, height = 40, aside = false) => ({
  name,
  aside,
  box: { left, top, right: left + width, bottom: top + height },
});

/** A header with a side key at its right, a row of three keys, and a wide one below. */
const screen = {
  back: at('back', 0, 0),
  ask: at('ask', 160, 2, 40, 40, true),
  one: at('one', 0, 100),
  two: at('two', 80, 104),
  three: at('three', 160, 100),
  wide: at('wide', 0, 200, 200),
  corner: at('corner', 260, 300),
};
type Name = keyof typeof screen;

test.each<[Name, ArrowKey, Name | undefined]>([
  ['one', 'ArrowRight', 'two'],
  ['three', 'ArrowLeft', 'two'],
  ['three', 'ArrowRight', undefined],
  ['one', 'ArrowDown', 'wide'],
  ['three', 'ArrowDown', 'wide'],
  ['wide', 'ArrowUp', 'two'],
  ['wide', 'ArrowDown', 'corner'],
  ['corner', 'ArrowDown', undefined],
  ['back', 'ArrowRight', 'ask'],
  ['three', 'ArrowUp', 'ask'],
])('from %s %s leads to %s', (from, key, to) => {
  const others = Object.values(screen).filter(({ name }) => name !== from);
  expect(pickInDirection(screen[from].box, key, others)?.name).toBe(to);
});

test('up and down reach a side key after the others of its row', () => {
  const row = [at('ask', 0, 0, 200, 40, true), at('menu', 150, 6)];
  // The narrow box is in line with ask alone. The wide one lies under both: menu leaves a gap of
  // 54, which is band 7 and scores 700070, while ask has band 8 plus the penalty, 810000.
  expect(pickInDirection(at('from', 0, 100).box, 'ArrowUp', row)?.name).toBe('ask');
  expect(pickInDirection(at('from', 0, 100, 200).box, 'ArrowUp', row)?.name).toBe('menu');
});

test('Down from a wide field leads to the main key of the row below, wherever that stands', () => {
  const field = at('field', 0, 0, 400).box;
  const row = [at('cancel', 0, 100), at('other', 180, 100), { ...at('send', 360, 100), isMain: true }];
  // All three have a gap of 60, which is band 8. The main key's offset of -1 gives 799999, just
  // below the 800000 of the key right under the field's middle.
  expect(pickInDirection(field, 'ArrowDown', row)?.name).toBe('send');
  expect(pickInDirection(at('narrow', 0, 0).box, 'ArrowDown', row)?.name).toBe('cancel');
});

test('an aligned control wins over a nearer unaligned one, except right beside the way; ties go to the first', () => {
  const from = at('from', 0, 0).box;
  expect(pickInDirection(from, 'ArrowDown', [at('beside', 50, 41), at('below', 0, 500)])?.name).toBe('below');
  expect(pickInDirection(from, 'ArrowDown', [at('beside', 43, 41), at('below', 0, 500)])?.name).toBe('beside');
  // Now beside ends at 81, past the top of below at 60, so nothing would be passed over.
  expect(pickInDirection(from, 'ArrowDown', [at('beside', 43, 41), at('below', 0, 60)])?.name).toBe('below');
  expect(pickInDirection(from, 'ArrowDown', [at('in its row', 43, 10), at('below', 0, 500)])?.name).toBe('below');
  // Both score 300020, and on equal scores the earlier one is kept.
  expect(pickInDirection(from, 'ArrowDown', [at('first', -20, 60), at('second', 20, 60)])?.name).toBe('first');
});

test('Right reaches a key in the corner from any height, but only after all others', () => {
  const corner = { ...at('corner', 300, 400), inCorner: true };
  const { one, two, back } = screen;
  expect(pickInDirection(one.box, 'ArrowRight', [corner, two, back])?.name).toBe('two');
  expect(pickInDirection(two.box, 'ArrowRight', [corner, one, back])?.name).toBe('corner');
});
