/*
 * Pins down when a chosen stay ends and how that end is worded, mostly at the edges where the
 * result changes.
 */
import { expect, test } from 'vitest';
import { translate, translateRich } from '~/i18n/runtime';
import { expiryFor, untilLabel } from './expiry';

const t = Object.assign(translate, { rich: translateRich });
/**
 * Without a zone the text is read as local time, as `expiryFor` does with its hours.
 */
const seconds = (local: string) => new Date(local).getTime() / 1_000;

// At 06:00 sharp “tonight” is already the next morning, and day 32 of March becomes 1 April. An
// hour drops the 0.9 seconds.
test.each([
  ['tonight', '2026-03-31T23:30', '2026-04-01T06:00'],
  ['tonight', '2026-03-31T05:59', '2026-03-31T06:00'],
  ['tonight', '2026-03-31T06:00', '2026-04-01T06:00'],
  ['hour', '2026-03-31T06:00:00.900', '2026-03-31T07:00'],
] as const)('%s at %s ends at %s', (choice, now, end) => {
  expect(expiryFor(choice, new Date(now))).toBe(seconds(end));
});

// 16 June at noon is exactly six days ahead, which is no longer under the limit, so the date
// replaces the weekday.
test.each([
  ['2026-06-10T09:05', /^until 0?9:05/],
  ['2026-06-12T09:05', /^until Fri 0?9:05/],
  ['2026-06-16T12:00', /^until (16 Jun|Jun 16)$/],
  ['2026-06-09T09:05', /^until (9 Jun|Jun 9)$/],
])('at noon on 10 June, %s reads %s', (until, label) => {
  expect(untilLabel(t, seconds(until), seconds('2026-06-10T12:00'))).toMatch(label);
});
