/*
 * Checks which labels retentionOptions offers, and in what order.
 */
import { expect, test } from 'vitest';
import { type Translate, translate } from '~/i18n/runtime';
import { retentionOptions, type StorageKeep } from './retention';

// In the last row null isn't allowed, yet appears as the present value; its default of 30 isn't
// offered, so no label is marked.
test.each([
  [{ min: 90, max: 365, days: 100, default: 90 }, ['90 days (default)', '100 days', '180 days', '1 year']],
  [
    { min: 365, max: 730, days: 400, default: null, forever: true },
    ['1 year', '400 days', '2 years', 'For ever (default)'],
  ],
  [{ min: 1, max: 3, days: null, default: 30 }, ['1 day', '3 days', 'For ever']],
])('the times on offer for %o', (keep, labels) => {
  expect(retentionOptions(translate as Translate, keep as StorageKeep).map(({ label }) => label)).toEqual(labels);
});
