/*
 * Checks which gap `joinDictated` leaves between text and words: none, one blank, or the line
 * break already there.
 */
import { expect, test } from 'vitest';
import { joinDictated } from './spokenEditing';

test.each([
  [' ', 'hi', 'hi'],
  ['a \t', 'b', 'a b'],
  ['a ', ', b', 'a, b'],
  ['a\n', 'b', 'a\nb'],
  ['今天天气很好', '我们去公园吧', '今天天气很好我们去公园吧'],
  ['买牛奶 ', '还有鸡蛋', '买牛奶 还有鸡蛋'],
  ['行きます。', 'Annaも', '行きます。Annaも'],
  ['我用', 'React', '我用 React'],
])('%j joined with %j', (before, words, joined) => expect(joinDictated(before, words)).toBe(joined));
