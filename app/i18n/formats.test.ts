import { expect, test } from 'vitest';
import { formatAgo } from './formatAgo';
import { formatClock, formatPlayTime } from './formatClock';
import type { Translate } from './runtime';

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
  const t = ((key, values) => `${values?.n ?? ''}${key.replace('home.ago', '')}`) as Translate;
  const ages = [59, 90, 5_400, 36 * 3_600, Number.NaN];
  expect(ages.map((age) => formatAgo(t, age))).toEqual(['Now', '2Minutes', '2Hours', '2Days', '']);
});
