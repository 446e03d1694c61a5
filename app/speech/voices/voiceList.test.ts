/*
 * Checks how voices are grouped and how their notes read. One set of English voices serves both
 * parts: the first test compares the groups as short strings, and the table runs `voiceFacts` and
 * `voiceNotes` together on a single voice.
 */
import { expect, test } from 'vitest';
import type { Voice, VoiceSettings } from '~/core/api/speech/voices';
import { translate, translateRich } from '~/i18n/runtime';
import { testVoice } from './testVoices';
import { voiceFacts, voiceNotes } from './voiceFacts';
import { voiceGroups } from './voiceGroups';

const accent = (locale: string, ...names: string[]) => ({
  locale,
  name: '',
  voices: names.map((name) => testVoice(name)),
});
/**
 * "acme" stands for a provider without a known rank, so it must come last although it is in the
 * first accent.
 */
const accents = [
  accent('en-AU', 'edge:Matilda', 'acme:Zed'),
  accent('en-GB', 'edge:Poppy', 'edge:Alistair', 'piper:Otis'),
  accent('en-US', 'edge:Wyatt', 'piper:Angus', 'kokoro:Edith'),
];
const settings: VoiceSettings = {
  voices: accents.flatMap(({ voices }) => voices),
  languages: [{ code: 'en', name: 'English', accents }],
  voice: undefined,
  mode: 'server',
  can_phone: true,
  can_download: true,
  providers: [],
};
/**
 * The lower-case "en-gb" must still match "en-GB", and "en-ZA", for which there are no voices,
 * must drop out.
 */
const language = { language: 'en', locale: 'en-GB', accents: ['en-gb', 'en-ZA', 'en-AU'], languages: [], locales: [] };

const listed = (...given: Parameters<typeof voiceGroups>) =>
  voiceGroups(...given).map(({ provider, rows }) => `${provider}: ${rows.map(({ voice }) => voice.label).join(' ')}`);

test('edge voices follow the accents in use; other providers list the whole language, known ones first', () => {
  // Edge rows are sorted within each accent: the two British voices, then the Australian one.
  // Wyatt is missing because "en-US" is not in use.
  expect(listed(settings, language)).toEqual([
    'edge: Alistair Poppy Matilda',
    'kokoro: Edith',
    'piper: Angus Otis',
    'acme: Zed',
  ]);
  // Without language settings all accents are listed, in the server's order.
  expect(listed(settings, undefined)[0]).toBe('edge: Matilda Alistair Poppy Wyatt');
  expect(listed({ ...settings, languages: [] }, language)).toEqual(['edge: Alistair Matilda Poppy Wyatt']);
});

const missing = { installed: false, size_bytes: 80_000_000 };
/**
 * As large as the provider's download below, which makes it a whole pack.
 */
const pack = { installed: false, size_bytes: 1_500_000_000 };

// Columns: changed fields, provider status, whether the download was asked for here, expected
// notes.
test.each<[Partial<Voice>, string, boolean, string]>([
  [{ where: ['phone'] }, '', false, 'phone only'],
  [
    { where: ['server'], live: false, rtf: 1.4 },
    '',
    false,
    'on the server · only just keeps up with speech: replies may start late',
  ],
  [{ live: false, rtf: 2.6 }, '', false, 'about 3× slower than speech: replies start late'],
  [missing, 'downloading', false, 'not downloaded · 80 MB'],
  [missing, 'downloading', true, 'downloading, 42%'],
  [missing, 'failed', true, 'not downloaded · 80 MB · download failed: disk full'],
  [pack, '', false, 'not downloaded · 1.5 GB, all Piper voices'],
  [pack, 'downloading', false, 'downloading, 42%'],
])('a voice with %j, its provider "%s", asked for here: %s', (fields, status, asked, notes) => {
  const voice = testVoice('piper:Otis', fields);
  // Progress is given in every case, so the notes must leave it out unless the download is the
  // voice's own.
  const provider = {
    id: 'piper',
    status,
    error: 'disk full',
    licence: '',
    progress: 0.42,
    size_bytes: pack.size_bytes,
  };
  const facts = voiceFacts(voice, { ...settings, providers: [provider] }, asked ? [voice.name] : []);
  const t = Object.assign(translate, { rich: translateRich });
  expect(voiceNotes(t, { voice, accent: '' }, facts, false)).toBe(notes);
});
