/*
 * Tests the bridge helpers: the cached load, the daily banner, phone numbers, pasted cookies,
 * patterns and links. The network call is mocked, and time is faked where a result depends on the
 * clock. The cache and the dismissed banners live in their modules, so they outlast a single test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchBridges } from '~/core/api/people/bridges';
import { dismissForToday, isDismissedToday } from './bannerState';
import { parseCookiePaste } from './cookiePaste';
import { forgetBridges, loadBridges } from './loadBridges';
import { matchesPattern, splitLinks } from './loginFields';
import { defaultCallingCode, normalizePhoneNumber } from './phoneNumbers';

vi.mock('~/core/api/people/bridges', () => ({ fetchBridges: vi.fn() }));

// Real timers return even after a failed test, so a frozen clock cannot leak into the next one.
afterEach(() => void vi.useRealTimers());

test('the bridges are asked for once a minute, failures included', async () => {
  vi.useFakeTimers();
  const fetched = vi.mocked(fetchBridges).mockRejectedValue(new Error('down'));
  const running = loadBridges();
  // Forgetting during a request must not start a second one: both loads share the first, which is
  // why the count below is 1.
  forgetBridges();
  expect(await Promise.all([running, loadBridges()])).toEqual([null, null]);
  // One millisecond short of a minute, the remembered failure still answers.
  vi.advanceTimersByTime(59_999);
  expect(await loadBridges()).toBeNull();
  expect(fetched).toHaveBeenCalledTimes(1);

  // This completes the 60,000 ms, and the next load asks again.
  vi.advanceTimersByTime(1);
  fetched.mockResolvedValue({ bridges: [] });
  expect(await loadBridges()).toEqual([]);
  expect(fetched).toHaveBeenCalledTimes(2);
});

test('a dismissed banner comes back at local midnight', () => {
  // The clock starts one minute before midnight, local time, so the 60,000 ms below reach the next
  // date.
  vi.useFakeTimers({ now: new Date(2031, 2, 4, 23, 59) });
  dismissForToday('signal');
  expect([isDismissedToday('signal'), isDismissedToday('telegram')]).toEqual([true, false]);
  vi.advanceTimersByTime(60_000);
  expect(isDismissedToday('signal')).toBe(false);
});

// The time zone outranks the language: London with de-DE gives +44. In UTC the language's region
// decides, so TW gives +886. A leading 0 is dropped after the code is chosen, 00 turns into the
// plus, and a number typed with a plus keeps its 0.
test.each([
  ['Europe/London', 'de-DE', '07700 900123', '+447700900123'],
  ['Europe/London', 'en', '0049 30 1234', '+49301234'],
  ['Europe/London', 'en', ' +0 12', '+012'],
  ['America/Indiana/Indianapolis', 'en', '0317', '+1317'],
  ['UTC', 'zh-Hant-TW', '0912', '+886912'],
  ['America/Sao_Paulo', 'pt-BR', '011', '+011'],
  ['UTC', 'de', 'none', ''],
])('in %s with %s, "%s" is "%s"', (zone, language, typed, number) =>
  expect(normalizePhoneNumber(typed, defaultCallingCode(zone, language))).toBe(number),
);

const unreadable = { values: {}, missing: [], error: 'unreadable' };

test.each([
  ['Cookie: a=1; =z; stray; b=x=y', { values: { a: '1', b: 'x=y' }, missing: [] }],
  ['{"a": "", "alias": 5}', { values: { a: '5' }, missing: ['b'] }],
  ['{"a": ', unreadable],
  ['["a"]', unreadable],
  ['just words', unreadable],
])('pasted cookies: %s', (pasted, expected) => {
  // In the JSON row the empty 'a' is passed over for its alias, whose 5 becomes '5'. The source
  // 'constructor' checks that a name found on every object does not count as a pasted cookie, so
  // 'b' is missing.
  const fields = [
    { id: 'a', required: false, sources: [{ name: 'alias' }] },
    { id: 'b', required: true, sources: [{ name: 'constructor' }] },
  ];
  expect(parseCookiePaste(pasted, fields)).toEqual(expected);
});

test('a pattern must fit the whole value, and a broken one accepts anything', () => {
  // Unanchored, 'a|b' would match within 'ab'; the whole value has to be one of the two.
  expect([matchesPattern('a|b', 'ab'), matchesPattern('a|b', 'b'), matchesPattern('(', 'x')]).toEqual([
    false,
    true,
    true,
  ]);
});

test('links end before closing punctuation', () => {
  const url = 'https://a.test/x?y=1#z';
  expect(splitLinks(`${url}. Or (${url})`)).toEqual([
    { text: url, url },
    { text: '. Or (' },
    { text: url, url },
    { text: ')' },
  ]);
});
