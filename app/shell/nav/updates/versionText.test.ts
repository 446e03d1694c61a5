/*
 * Checks the labels of versions and offers whose number or build time is present, missing or
 * unreadable.
 */
import { expect, test } from 'vitest';
import { offerVersionText, versionLabel } from './versionText';

const built = new Date(2026, 2, 5, 9, 7).toISOString();

test.each([
  [[120], '(120)'],
  [[120, built], 'v2026.3.5 09:07 (120)'],
  [[null, built], 'v2026.3.5 09:07'],
  [[undefined, 'soon'], ''],
] as const)('a version of %j is called %s', ([code, time], label) => {
  expect(versionLabel(code, time)).toBe(label);
});

test('an offer is labelled with its first valid timestamp', () => {
  expect(offerVersionText({ versionCode: 120, built_at: 'x', published: built })).toBe('v2026.3.5 09:07 (120)');
  // Neither "x" nor an empty text gives a time, so the label falls back to the build number.
  expect(offerVersionText({ versionCode: 120, built_at: 'x', published: '' })).toBe('build 120');
});
