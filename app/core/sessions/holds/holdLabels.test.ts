/*
 * Checks that the end of a hold reads as a time of day in several locales, and names the date only
 * on another day.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { loadLanguage, setLanguage } from '~/i18n/runtime';
import { formatHoldTime } from './holdLabels';

afterEach(() => {
  setLanguage('en');
  vi.unstubAllGlobals();
});

test.each([
  ['en-US', '5 PM', 'Sun, Dec 27, 5 PM'],
  ['en-GB', '17:00', 'Sun 27 Dec, 17:00'],
  ['es', '17:00', 'dom, 27 dic, 17:00'],
  ['it', '17:00', 'dom 27 dic, 17:00'],
  ['sv', '17:00', 'sön 27 dec. 17:00'],
  ['de', '17 Uhr', 'So., 27. Dez., 17 Uhr'],
] as const)('a full hour reads as a time in %s', async (locale, today, otherDay) => {
  // Both English rows load the same language, so only this locale tells "5 PM" from "17:00".
  vi.stubGlobal('navigator', { language: locale });
  const language = locale.split('-')[0] ?? '';
  await loadLanguage(language as 'en');
  setLanguage(language);
  const five = new Date(2026, 11, 27, 17);
  // The second `now` is a day earlier, which adds the date. Special spaces from the formatter are
  // evened out.
  const texts = [five, new Date(2026, 11, 26)].map((now) =>
    formatHoldTime(five.getTime() / 1_000, now).replace(/\s/g, ' '),
  );
  expect(texts).toEqual([today, otherDay]);
});
