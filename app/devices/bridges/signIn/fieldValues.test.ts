/*
 * Checks what a typed sign-in value turns into before it is sent, and which text a field begins
 * with, by tables of cases for readField and startingText.
 */
import { expect, test } from 'vitest';
import { readField, startingText } from './fieldValues';

// The phone rows sit on either side of the limit of seven digits: “+441234” has six and is
// refused, “+4412345” has seven and passes.
test.each([
  ['password', '', ' secret ', { value: ' secret ' }],
  ['password', '', '  ', { value: '  ', error: 'bridges.fieldEmpty' }],
  ['phone_number', '', '+44 1234', { value: '+441234', error: 'bridges.fieldEmpty' }],
  ['phone_number', '\\+\\d+', '+44 12 345', { value: '+4412345' }],
  ['2fa_code', '[0-9]{6}', ' 12345 ', { value: '12345', error: 'bridges.fieldPattern' }],
])('a %s with the pattern “%s” reads “%s”', (type, pattern, typed, read) => {
  expect(readField({ type, pattern }, typed)).toEqual(read);
});

// In the second row the default isn't among the options, so the first option takes its place.
test.each([
  ['select', 'EU', ['ASIA', 'EU'], 'EU'],
  ['select', 'ASIA', ['EU', 'US'], 'EU'],
  ['select', 'EU', [], 'EU'],
  ['text', 'EU', [], 'EU'],
])('a %s with the default “%s” among %j begins as “%s”', (type, given, options, text) => {
  const texts = { id: 'region', name: '', description: '', pattern: '' };
  expect(startingText({ ...texts, type, default_value: given, options })).toBe(text);
});
