/*
 * Checks whole titles, word cuts and mid-word cuts, with a fake measure that counts code points
 * instead of pixels.
 */
import { expect, test } from 'vitest';
import { shortenTitle } from './shortenTitle';

test.each([
  ['Fits as it is', 13, 'Fits as it is'],
  ['W', 0, 'W'],
  ['Tide tables, charts and more', 17, 'Tide tables…'],
  ['A Donaudampfschifffahrt', 12, 'A Donaudamp…'],
  ['🌊🌊🌊🌊', 3, '🌊🌊…'],
])('%s in %i letters', (title, room, expected) => {
  expect(shortenTitle(title, (text) => [...text].length <= room)).toBe(expected);
});
