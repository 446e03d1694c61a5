import { expect, test } from 'vitest';
import { deleteLastPhrase, joinDictated } from './spokenEditing';

test.each([
  [' ', 'hi', 'hi'],
  ['a \t', 'b', 'a b'],
  ['a ', ', b', 'a, b'],
  ['a\n', 'b', 'a\nb'],
])('%j joined with %j', (before, words, joined) => expect(joinDictated(before, words)).toBe(joined));

test.each([
  ['hello world, again', 'world', 'hello again'],
  ['Go on and go  ON now', 'go on', 'Go on and now'],
  ['ein Café bitte', 'café', 'ein bitte'],
  ['use c++ here', 'c++', 'use here'],
  ['worldwide', 'world', null],
  ['Is it there?', 'it', null],
])('%j without %j', (whole, phrase, rest) => expect(deleteLastPhrase(whole, phrase)).toBe(rest));
