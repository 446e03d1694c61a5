/*
 * Checks the pure rules behind the models page with tables of inputs and results: what a draft
 * would send, which names are valid, how the chart is scaled and drawn, and how usage is put into
 * words.
 */
import { expect, test } from 'vitest';
import { translate, translateRich } from '~/i18n/runtime';
import { barSegments, changeOf, isModelName, modelUsageSummary, scaleTop } from './modelRules';

/**
 * Binding creates a new function, so attaching `rich` does not alter the imported translate.
 */
const t = Object.assign(translate.bind(null), { rich: translateRich });

test.each([
  [{}, true, undefined],
  [{ picked: 'now' }, true, undefined],
  [{ picked: 'next' }, false, 'next'],
  [{ picked: null }, true, null],
  [{ picked: null }, false, undefined],
  [{ picked: 'next', typed: '  ' }, true, undefined],
  [{ picked: null, typed: ' own ' }, true, 'own'],
])('the draft %j, with chosen %s, sends %s', (draft, chosen, change) => {
  expect(changeOf(draft, { model: 'now', chosen })).toBe(change);
});

test('checks a model’s name', () => {
  expect(['a', '4o/x:y@z+1_.-', 'a'.repeat(120)].every(isModelName)).toBe(true);
  // The name with a line break fails because `$` without the m flag matches only at the very end.
  expect(['', '-rf', 'a b', 'a\n', 'ä', 'a'.repeat(121)].some(isModelName)).toBe(false);
});

test('rounds the scale up', () => {
  expect([0, 3, 4, 5, 12, 20, 51, 100, 1_000].map(scaleTop)).toEqual([4, 4, 4, 5, 20, 20, 100, 100, 1_000]);
});

test.each([
  [0, 0, []],
  [48, 48, [['failed', 48, 48]]],
  [
    48,
    8,
    [
      ['worked', 56, 40],
      ['failed', 48, 6],
    ],
  ],
  [
    41,
    1,
    [
      ['worked', 56, 40],
      ['failed', 53, 1],
    ],
  ],
])('%i calls with %i failures are drawn as %j', (calls, failures, segments) => {
  // A top of 96 equals the plot's height, so one call is one pixel. For 48 calls with 8 failures,
  // 40 worked pixels start at 56, and the failed part is 8 - 2 = 6 high, starting at 56 - 2 - 6 =
  // 48.
  expect(barSegments({ calls, failures }, 96).map(({ kind, y, height }) => [kind, y, height])).toEqual(segments);
});

test.each([
  [{ calls: 0, cost_est: 0 }, /^0 calls$/],
  [{ calls: 1, cost_est: 0.0123 }, /^1 call, ~\D+0\.012 estimate$/],
  [{ calls: 9, failures: 2, tokens_out: 1_250, images: 1 }, /^9 calls, 2 failed, 1\.3k tokens, 1 picture$/i],
])('sums up %j', (counts, text) => {
  const none = { avg_ms: undefined, tokens_in: 0, tokens_out: 0, images: 0, cost_est: undefined, failures: 0 };
  expect(modelUsageSummary(t, { ...none, ...counts })).toMatch(text);
});
