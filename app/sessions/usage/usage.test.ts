/*
 * Tests when a hidden usage warning shows again, how hidings are kept for each server, which ways
 * to hide are offered and how the credit left reads. The server test goes through the stored
 * setting; the others hand their input straight to the function.
 */
import { expect, test } from 'vitest';
import type { UsageWindow } from '~/core/api/settings/agents';
import { translate, translateRich } from '~/i18n/runtime';
import { readStored, writeStored } from '~/lib/storage';
import { creditText } from './creditText';
import { hideChoices } from './hideChoices';
import { isUsageAlertHidden, readUsageHidden, setUsageHidden } from './usageHidden';

const usedTo = (percent: number, resets_at?: number): UsageWindow => ({
  kind: 'session',
  label: '',
  percent,
  resets_at,
});

// Reaching the threshold itself ends a hiding. Without one, a window hidden at 97 warns again at
// 100, but one hidden at 100 stays quiet.
test.each([
  [89, 85, 90, true],
  [90, 85, 90, false],
  [99, 97, null, true],
  [100, 97, null, false],
  [100, 100, null, true],
])('a window at %d, hidden at %d until %s, stays hidden: %s', (percent, then, atPct, hidden) => {
  expect(isUsageAlertHidden({ until: 1, atPct, pct: { 'session:': then } }, usedTo(percent))).toBe(hidden);
});

test('each server has its own hiding, and one that names no server is the current one’s', () => {
  const until = Date.now() + 60_000;
  const [desk, boat] = ['https://desk.test', 'https://boat.test'];
  writeStored('mivora.chat.baseUrl', desk);
  writeStored('mivora.chat.usageHidden', JSON.stringify({ until, atPct: 90, pct: {} }));
  const hiddenUpTo = () => [desk, boat].map((server) => readUsageHidden(server)?.atPct);
  expect(hiddenUpTo()).toEqual([90, undefined]);
  setUsageHidden(boat, until, [], 95);
  expect(hiddenUpTo()).toEqual([90, 95]);
  setUsageHidden(desk, null);
  expect(hiddenUpTo()).toEqual([undefined, 95]);
  expect(JSON.parse(readStored('mivora.chat.usageHidden'))).toEqual({ until, atPct: 95, pct: {}, server: boat });
});

// The clock stands at 5,000 ms, so a reset at 9,000 s lies ahead and one at 1 s is past. At 92
// percent just the threshold of 95 is left, at 96 neither.
test.each([
  [[usedTo(85, 9_000)], 'hour day reset pct-90 pct-95'],
  [[usedTo(85), usedTo(92, 1)], 'hour day pct-95'],
  [[usedTo(96)], 'hour day'],
])('%o can be hidden by: %s', (windows, ids) => {
  expect(hideChoices(windows, 5_000).map(({ id }) => id)).toEqual(ids.split(' '));
});

test.each([
  [{ left: 0 }, 'credit used up'],
  [{ left: 12.5, currency: 'EUR' }, '€12.50 credit left'],
  [{ left: 3, decimal_places: 0 }, '3 credit left'],
  [{}, ''],
])('a credit of %o reads “%s”', (credit, text) => {
  // Binding makes a new function, so adding `rich` leaves the shared `translate` as it was.
  const t = Object.assign(translate.bind(null), { rich: translateRich });
  expect(creditText(t, { limit_reached: false, currency: '', ...credit })).toBe(text);
});
