/*
 * Pins the edge cases of the time formatters: rounding at unit boundaries, nonsensical timestamps,
 * changes of time zone and dates far from today. Most cases use the real runtime in English, while
 * the rounding of ages uses a stub; the tests that alter the time zone or the clock restore it at
 * their end.
 */
import { expect, test, vi } from 'vitest';
import { formatAge } from './formatAge';
import { formatAgo, formatSeenAgo } from './formatAgo';
import { formatDay } from './formatCalendarDay';
import { formatClock, formatPlayTime } from './formatClock';
import { formatDate, formatDayTime, type Translate, translate } from './runtime';

// Rounding comes before the split into units, so 59.6 becomes 60 and reads "1:00", not "0:60".
test.each([
  [-5, '0:00', '0:00'],
  [59.6, '1:00', '1:00'],
  [3_599.6, '60:00', '1:00:00'],
  [3_725, '62:05', '1:02:05'],
  [Number.POSITIVE_INFINITY, '', ''],
])('%d seconds read %j on a clock and %j as play time', (seconds, clock, playTime) => {
  expect([formatClock(seconds), formatPlayTime(seconds * 1_000)]).toEqual([clock, playTime]);
});

test('an age is rounded to its largest unit', () => {
  // Returns the number and the unit from the key, so the result does not depend on any dictionary.
  const t = ((key, values) => `${values?.n ?? ''}${key.replace('home.ago', '')}`) as Translate;
  // The middle three are each one and a half units, which round up to 2.
  const ages = [59, 90, 5_400, 36 * 3_600, Number.NaN];
  expect(ages.map((age) => formatAgo(t, age))).toEqual(['Now', '2Minutes', '2Hours', '2Days', '']);
});

test.each([1e21, -1e21, 1.8e12, -1, 0, Number.NaN])('the timestamp %d reads as no date and no age', (at) => {
  const t = translate as Translate;
  // With 1.8e9 as the present, even the timestamp 0 gives an age above the limit of fifty years,
  // about 1.58e9 seconds.
  const age = 1.8e9 - at;
  expect([formatDayTime(at), formatAge(t, age), formatSeenAgo(t, age), formatAgo(t, age)]).toEqual(['–', '–', '–', '']);
});

test('times follow the device into another time zone', () => {
  // The second zone gets its own formatter, because the cache key includes the device's offsets to
  // UTC.
  const times = ['Europe/Berlin', 'Asia/Tokyo'].map((zone) => {
    vi.stubEnv('TZ', zone);
    return formatDate(Date.UTC(2026, 11, 28, 12, 34), { hour: '2-digit', minute: '2-digit', hour12: false });
  });
  vi.unstubAllEnvs();
  expect(times).toEqual(['13:34', '21:34']);
});

test('a day that is almost a year ahead has its year', () => {
  // From this day, June 1 is about 150 days ahead and December 30 is 365, on either side of the
  // 300-day limit.
  vi.useFakeTimers({ now: new Date(2026, 11, 30, 9) });
  expect(['2027-06-01', '2027-12-30'].map(formatDay)).toEqual(['Tuesday, June 1', 'Thursday, December 30, 2027']);
  vi.useRealTimers();
});

test('a date before 1970, such as that of a record, is still a date', () => {
  expect(formatDate(new Date(1959, 7, 17), { year: 'numeric' })).toBe('1959');
});
