/*
 * Checks the rounding of counts and the limits of typed times.
 */
import { expect, test } from 'vitest';
import { checkDateTime, nearestStep } from './customTime';

test.each([
  [12, 'days', 10],
  [45, 'hours', 12],
  [14, 'weeks', 12],
  [2, 'minutes', 5],
  [3, 'days', 3],
] as const)('a count of %d becomes, in %s, %d', (count, unit, nearest) => {
  expect(nearestStep(count, unit)).toBe(nearest);
});

// Now is noon on 1 March 2030 in local time, so 12:00 itself counts as past and 12:01 is the first
// minute accepted.
test.each([
  ['2030-03-01T', { problem: 'thread.quietAtNone' }],
  ['2030-03-01T12:00', { problem: 'thread.quietAtPast' }],
  ['2031-03-03T12:00', { problem: 'thread.quietAtFar' }],
  ['2030-03-01T12:01', { at: new Date(2030, 2, 1, 12, 1).getTime() / 1_000 }],
])('%s gives %o', (text, result) => {
  expect(checkDateTime(text, new Date(2030, 2, 1, 12).getTime())).toEqual(result);
});
