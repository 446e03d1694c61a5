/*
 * Joins twice, leaves twice and joins again, with a log that shows the order of starts and stops.
 */
import { expect, test } from 'vitest';
import { whileUsed } from './whileUsed';

test('something shared runs from the first user to the last, and again for the next', () => {
  const log: string[] = [];
  const join = whileUsed(() => {
    log.push('start');
    return () => void log.push('stop');
  });
  const first = join();
  const second = join();
  first();
  // One user is left, so nothing stops yet.
  expect(log).toEqual(['start']);
  second();
  join();
  expect(log).toEqual(['start', 'stop', 'start']);
});
