/*
 * Checks the text for a pause that ends today and for one that ends three days later.
 */
import { expect, test } from 'vitest';
import { type Translate, translate } from '~/i18n/runtime';
import { quotaPauseText } from './stateTexts';

test('a usage limit’s reset has its minutes, and its day unless that is today', () => {
  const [today, later] = [0, 3].map((days) => {
    const at = new Date();
    at.setDate(at.getDate() + days);
    // setHours returns milliseconds, while resets_at is given in seconds.
    return quotaPauseText(translate as Translate, { state: 'paused', resets_at: at.setHours(18, 0, 0, 0) / 1_000 });
  });
  expect(today).toMatch(/resumes at 6:00\sPM$/);
  expect(later).toMatch(/resumes at \w+, \w+ \d+, 6:00\sPM$/);
});
