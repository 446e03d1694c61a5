/*
 * Checks the rules for listing languages, choosing a locale and carrying a voice over to another
 * place, all against small fixed lists whose order is part of the tests.
 */
import { expect, test } from 'vitest';
import type { LanguageSettings } from '~/core/api/settings/settings';
import type { Voice } from '~/core/api/speech/voices';
import { languageChoices, localeFor, voiceForMode } from './speechRules';

/**
 * en-GB stands before en-AU, and de-CH before de-AT, so that simply taking the first match would
 * fail. The last code has no known language name.
 */
const locales = ['sv-SE', 'en-GB', 'en-AU', 'en-US', 'pt-PT', 'de-CH', 'de-AT', 'qqq-ZZ'];
const settings: LanguageSettings = {
  language: 'sv',
  locale: 'sv-SE',
  languages: [],
  accents: [],
  locales: locales.map((code) => ({ code, name: '', language: code.split('-')[0] ?? '' })),
};

test('languages are listed by name after English, and a nameless one only when asked for or in use', () => {
  const codes = (shown: LanguageSettings, advanced: boolean) =>
    languageChoices(shown, advanced, 'en').map(({ value }) => value);
  expect(codes(settings, false)).toEqual(['en', 'de', 'pt', 'sv']);
  expect(codes(settings, true)).toContain('qqq');
  expect(codes({ ...settings, language: 'qqq' }, false)).toContain('qqq');
});

test('a language takes its preferred locale, else the first by region', () => {
  // English has its preferred en-AU. Portuguese and German prefer pt-BR and de-DE, which are not
  // listed, so the first region by name wins: Austria before Switzerland. French has no locale at
  // all.
  expect(['en', 'pt', 'de', 'fr'].map((code) => localeFor(settings, code))).toEqual([
    'en-AU',
    'pt-PT',
    'de-AT',
    undefined,
  ]);
  expect(localeFor({ ...settings, locale: '' }, 'en')).toBeUndefined();
});

const voice = (name: string, locale: string, ...where: string[]) =>
  ({ name, locale, language: locale.slice(0, 2), where }) as Voice;
/**
 * The lower-case en-au checks that case is ignored: otherwise phone-au would fall back to the
 * first English server voice, "both". That is what phone-ie gets, as no server voice has en-IE.
 */
const voices = [
  voice('both', 'en-GB', 'phone', 'server'),
  voice('phone-au', 'en-AU', 'phone'),
  voice('phone-ie', 'en-IE', 'phone'),
  voice('phone-sv', 'sv-SE', 'phone'),
  voice('server-au', 'en-au', 'server'),
  voice('server-de', 'de-DE', 'server'),
];

test.each([
  ['both', 'server', { show: 'both' }],
  ['server-au', 'phone', {}],
  ['phone-au', 'server', { send: 'server-au', show: 'server-au' }],
  ['phone-ie', 'server', { send: 'both', show: 'both' }],
  ['phone-sv', 'server', { show: 'phone-sv' }],
  ['edge:unlisted', 'server', { show: 'edge:unlisted' }],
  ['unlisted', 'server', { send: 'server-de', show: 'server-de' }],
  [undefined, 'server', {}],
])('the voice %s on a switch to the %s', (chosen, mode, expected) => {
  // toEqual treats an undefined property as absent, so the empty object also matches a result
  // whose show is undefined. The unlisted voice finds no de-AT on the server and takes server-de
  // by the account's language.
  expect(voiceForMode({ voices, voice: chosen }, mode, { locale: 'de-AT', language: 'de' })).toEqual(expected);
});
