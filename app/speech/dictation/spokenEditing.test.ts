import { expect, test } from 'vitest';
import { joinDictated } from './spokenEditing';

test.each([
  [' ', 'hi', 'hi'],
  ['a \t', 'b', 'a b'],
  ['a ', ', b', 'a, b'],
  ['a\n', 'b', 'a\nb'],
])('%j joined with %j', (before, words, joined) => expect(joinDictated(before, words)).toBe(joined));
