/*
 * Checks the preset, added and parsed snooze times in local time.
 */
import { expect, test } from 'vitest';
import { addSnooze, nextSevenAm, parseDateTimeInput, snoozeChoices, toDateTimeInput } from './snooze';

const june = (day: number, hour = 12, minute = 0) => new Date(2026, 5, day, hour, minute).getTime();
const offered = (now: number) => snoozeChoices(now).map(({ key, at }) => `${key} ${toDateTimeInput(at * 1_000)}`);

test('the evening is offered until it is close, and Monday is never today', () => {
  // June 1 is a Monday, so `untilMonday` is 7, not 0; 18:00 is 31 minutes off, just past the
  // 30-minute limit.
  expect(offered(june(1, 17, 29))).toEqual([
    'hour 2026-06-01T18:29',
    'evening 2026-06-01T18:00',
    'tomorrow 2026-06-02T07:00',
    'monday 2026-06-08T07:00',
  ]);
  expect(offered(june(7, 17, 31))).toEqual([
    'hour 2026-06-07T18:31',
    'tomorrow 2026-06-08T07:00',
    'monday 2026-06-08T07:00',
  ]);
});

test('date-time input values and calendar arithmetic', () => {
  expect(parseDateTimeInput(toDateTimeInput(june(30)))).toBe(june(30) / 1_000);
  // A date without a time fails the pattern; month 13 passes it but makes an invalid Date.
  expect(['', '2026-06-30', '2026-13-01T10:00'].map(parseDateTimeInput)).toEqual([null, null, null]);
  expect(addSnooze(2, 'weeks', june(1))).toBe(june(15) / 1_000);
  // At exactly seven, today's time no longer counts as next.
  expect([june(1, 6), june(1, 7)].map((at) => nextSevenAm(new Date(at)))).toEqual([
    june(1, 7) / 1_000,
    june(2, 7) / 1_000,
  ]);
});
