/*
 * Checks how voice ids, language codes and provider ids become the names shown to users, with
 * English and French as interface languages.
 */
import { expect, test } from 'vitest';
import { accentName, languageLabel, languageName } from '~/i18n/languageNames';
import { translate } from '~/i18n/runtime';
import { isServerOnlyVoice, providerName, voiceLanguages, voiceLocaleName, voiceShortLabel } from './voiceNames';

/**
 * Object.assign adds `rich` to the shared `translate` itself; voiceLocaleName only calls `t`
 * directly, so null does here.
 */
const t = Object.assign(translate, { rich: () => null });

// In "kokoro:af_heart2" the two letters after "af_" run on into "heart2", so no region matches and
// the default name is used.
test.each([
  ['en-GB-SoniaNeural', 'British English'],
  ['piper:de_AT-anna', 'Austrian German'],
  ['kokoro:af_heart2', 'Default voice'],
  ['orpheus', 'Default voice'],
])('the voice %s speaks %s', (id, name) => {
  expect(voiceLocaleName(t, id)).toBe(name);
});

test('languages and accents are named in the interface language and in their own', () => {
  expect(['de', 'en', 'xx', 'no such'].map((code) => languageLabel(code, 'Some', 'en'))).toEqual([
    'German · Deutsch',
    'English',
    'Some',
    'Some',
  ]);
  expect([languageName('de', '', 'fr'), languageName('xx', 'Some', 'fr')]).toEqual(['allemand', 'Some']);
  const accents = [
    ['en-GB', 'English (UK)'],
    ['en', 'English (Scotland)'],
    ['en-Latn', 'Old English'],
  ] as const;
  // Without a region in the locale, the accent comes from the brackets, or else from the whole
  // name.
  expect(accents.map(([locale, name]) => accentName(locale, name, 'en'))).toEqual([
    'United Kingdom',
    'Scotland',
    'Old English',
  ]);
});

test('voices show their provider and where they run', () => {
  // "newcomer" is not in the provider table, so its id is capitalised.
  expect(['edge', 'qwen3', 'newcomer'].map(providerName)).toEqual(['Microsoft', 'Qwen3', 'Newcomer']);
  const places = [['server'], ['phone'], ['phone', 'server']];
  expect(places.map((where) => isServerOnlyVoice({ where }))).toEqual([true, false, false]);
  expect(voiceShortLabel({ label: 'Sonia · UK' })).toBe('Sonia');
  expect(voiceLanguages({ voices: [], languages: [] })[0]?.accents).toEqual([{ locale: '', name: '', voices: [] }]);
});
