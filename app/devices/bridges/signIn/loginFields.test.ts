/*
 * Checks the text handling behind the sign-in steps: reading and prefilling fields, bringing phone
 * numbers into international form, picking cookies out of a paste, matching patterns and finding
 * links. Most cases are table rows that pair an input with its exact result. The phone rows pass a
 * time zone and a language, so that their results don't depend on the machine that runs them.
 */
import { expect, test } from 'vitest';
import { matchesPattern, parseCookiePaste, readField, splitLinks, startingText } from './loginFields';
import { defaultCallingCode, normalizePhoneNumber } from './phoneNumbers';

// A password keeps its outer spaces, while a code is trimmed first: “ 12345 ” becomes five digits,
// which the pattern for six then refuses.
test.each([
  ['password', '', ' secret ', { value: ' secret ' }],
  ['password', '', '  ', { value: '  ', error: 'bridges.fieldEmpty' }],
  ['phone_number', '', '+44 1234', { value: '+441234', error: 'bridges.fieldEmpty' }],
  ['phone_number', '\\+\\d+', '+44 12 345', { value: '+4412345' }],
  ['2fa_code', '[0-9]{6}', ' 12345 ', { value: '12345', error: 'bridges.fieldPattern' }],
])('a %s with the pattern “%s” reads “%s”', (type, pattern, typed, read) => {
  expect(readField({ type, pattern }, typed)).toEqual(read);
});

test.each([
  ['select', 'EU', ['ASIA', 'EU'], 'EU'],
  ['select', 'ASIA', ['EU', 'US'], 'EU'],
  ['select', 'EU', [], 'EU'],
  ['text', 'EU', [], 'EU'],
])('a %s with the default “%s” among %j begins as “%s”', (type, given, options, text) => {
  const texts = { id: 'region', name: '', description: '', pattern: '' };
  expect(startingText({ ...texts, type, default_value: given, options })).toBe(text);
});

// A known time zone wins over the language, so London with de-DE gives 44. In Copenhagen “45 12 34
// 56” has the eight digits of a Danish number, so its 45 isn't taken for the country's code and a
// second 45 goes in front. In Madrid “34 612 345 678” has eleven digits, more than the ten allowed
// for a national number, so it gets just a plus.
test.each([
  ['Europe/London', 'de-DE', '07700 900123', '+447700900123'],
  ['Europe/London', 'en', '0049 30 1234', '+49301234'],
  ['Europe/London', 'en', ' +0 12', '+012'],
  ['Europe/London', 'en', '+49 0170 1234567', '+491701234567'],
  ['Europe/Berlin', 'de', '+49 +43 664 1234567', '+436641234567'],
  ['Europe/Berlin', 'de', '+49 0049 170 1234567', '+491701234567'],
  ['Asia/Tokyo', 'ja', '０９０ １２３４ ５６７８', '+819012345678'],
  ['Europe/London', 'en', '0044 (0)7700 900123', '+447700900123'],
  ['Europe/Rome', 'en', '06 1234 5678', '+390612345678'],
  ['Europe/London', 'en', '+39 06 1234 5678', '+390612345678'],
  ['Europe/London', 'en', '+225 07 12 34 56 78', '+2250712345678'],
  ['America/Indiana/Indianapolis', 'en', '0317', '+1317'],
  ['UTC', 'zh-Hant-TW', '0912', '+886912'],
  ['America/New_York', 'en', '(555) 123-4567', '+15551234567'],
  ['Europe/Madrid', 'es', '612 345 678', '+34612345678'],
  ['Europe/Madrid', 'es', '34 612 345 678', '+34612345678'],
  ['Europe/Madrid', 'es', '44 7700 900123', '+447700900123'],
  ['Asia/Shanghai', 'zh', '138 0013 8000', '+8613800138000'],
  ['Europe/Rome', 'it', '391 234 5678', '+393912345678'],
  ['Europe/Copenhagen', 'en', '45 12 34 56', '+4545123456'],
  ['America/Sao_Paulo', 'pt-BR', '011', '+011'],
  ['UTC', 'de', 'none', ''],
])('in %s with %s, "%s" is "%s"', (zone, language, typed, number) =>
  expect(normalizePhoneNumber(typed, defaultCallingCode(zone, language))).toBe(number),
);

const unreadable = { values: {}, missing: [], error: 'unreadable' };

// A header pair is cut at its first “=”, so b keeps “x=y”; pieces without a name or without “=”
// are skipped. The number 5 found under the alias comes back as text.
test.each([
  ['Cookie: a=1; =z; stray; b=x=y', { values: { a: '1', b: 'x=y' }, missing: [] }],
  ['{"a": "", "alias": 5}', { values: { a: '5' }, missing: ['b'] }],
  ['{"a": ', unreadable],
  ['["a"]', unreadable],
  ['just words', unreadable],
])('pasted cookies: %s', (pasted, expected) => {
  // The name “constructor” exists on every plain object, so b would wrongly count as found if the
  // cookies were looked up in one without an own-property check.
  const fields = [
    { id: 'a', required: false, sources: [{ name: 'alias' }] },
    { id: 'b', required: true, sources: [{ name: 'constructor' }] },
  ];
  expect(parseCookiePaste(pasted, fields)).toEqual(expected);
});

// Without a group around the pattern, “a|b” would mean “starts with a or ends with b” and let “ab”
// through.
test('a pattern must fit the whole value, and a broken one accepts anything', () => {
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
