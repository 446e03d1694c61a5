/*
 * Checks the offered days around weekends, month and year ends, and close to midnight.
 */
import { expect, test } from 'vitest';
import { dateChoices } from './dateChoices';

test.each([
  ['a Friday', '2026-10-30T23:30', ['2026-10-30', '2026-10-31', '2026-10-31', '2026-11-06']],
  ['a Saturday', '2026-12-26T00:10', ['2026-12-26', '2026-12-27', '2027-01-02', '2027-01-02']],
  ['a Sunday', '2026-03-29T01:30', ['2026-03-29', '2026-03-30', '2026-04-04', '2026-04-05']],
])('on %s, the next Saturday is offered', (_, now, days) => {
  // Relies on property order: today, tomorrow, Saturday, next week.
  expect(Object.values(dateChoices(new Date(now)))).toEqual(days);
});
