/*
 * Checks `initialsOf` and `shadeOf` against fixed results.
 */
import { expect, test } from 'vitest';
import { initialsOf, shadeOf } from './look';

test.each([
  ['  Ann  Maria   Berg ', 'AB'],
  ['émile', 'É'],
  ['(zoe) 42', 'Z'],
  ['𝒶nn', '𝒶'.toUpperCase()],
  ['+46 70 123', '#'],
])('%s is %s', (name, initials) => {
  expect(initialsOf(name)).toBe(initials);
});

test('a person always gets the same colour', () => {
  // For "ab" the hash is 97 * 31 + 98 = 3105, and 3105 % 6 = 3.
  expect(['ab', 'me', 'mail:ann@example.org'].map(shadeOf)).toEqual([3, 0, 4]);
});
