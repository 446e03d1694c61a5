/*
 * Checks that `takeOnce` takes each stamp of a key once, in whatever order.
 */
import { expect, test } from 'vitest';
import { takeOnce } from './listenRequest';

test('going back brings no words again, and older ones that come late are still taken', () => {
  expect([2, 1, 2, 1].map((at) => takeOnce('words', at))).toEqual([true, true, false, false]);
});
