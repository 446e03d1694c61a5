/*
 * Checks how heard words are divided between the user and the echo of a reply read aloud, and what
 * a phrase counts as while a song plays. `ownWords` gets a callback that tells what was read since
 * a given time, so no sound or clock is needed.
 */
import { expect, test, vi } from 'vitest';
import { matchSongCommand } from '~/speech/song/songCommands';
import { nothingOffered } from './offered';
import { ownWords, readHeard } from './readHeard';

const reply = 'I have looked at the charts. Shall I update the tide tables for the northern harbour? Ready to merge?';
const chips = ['Ready to merge'];

// One word in six may be misheard: “harbor” is one error in ten words and passes, but the “No.”
// after it is one in one, so it stays the user's.
test.each([
  ['Shall I update the tide tables for the northern harbour?', '', 'sure'],
  ['Shall I update the tide tables for the northern harbor? No.', 'No.', undefined],
  [
    'Shall I update the tide tables for the northern harbour? The northern harbour.',
    'The northern harbour.',
    undefined,
  ],
  ['shall I update the tide tables for the northern harbour no the southern one', undefined, 'maybe'],
  ['Don’t update the tide tables for the northern harbour.', undefined, 'maybe'],
  ['Ready to merge?', '', 'sure'],
  ['update the tide', undefined, 'maybe'],
  ['northern harbour', undefined, 'maybe'],
  ['the southern harbour', undefined, undefined],
  ['Ready to merge? Yes.', 'Yes.', undefined],
  ['Yes, update the tide tables.', undefined, undefined],
  ['Merge it.', undefined, undefined],
])('while a reply is read aloud, “%s” holds “%s” of the user’s', (heard, words = heard, echo) => {
  // An undefined first column falls back to the whole phrase, meaning that nothing was cut off.
  expect(ownWords(heard, 0, () => [reply])).toEqual({ words, echo });
});

test('after the reply, its words may be the user’s, and the name of a quick reply is', () => {
  // Nothing sounds at time 0, but the look back of three seconds asks from -3000 and finds the
  // reply.
  const since = (at: number) => (at < 0 ? [reply] : []);
  const heard = 'Ready to merge?';
  const echoes = [heard, 'I have looked at the charts.', 'Ready to merge.', 'ready to merge'].map(
    (words) => ownWords(words, 0, since).echo,
  );
  expect(echoes).toEqual(['maybe', 'maybe', undefined, undefined]);
  expect(ownWords(heard, 0, () => [reply], { permission: false, chips })).toEqual({ words: heard });
});

test.each([
  ['song', 'Keep going.', {}],
  ['song', 'Lass ihn laufen, bitte.', {}],
  ['text', 'Keep going.', { hasBegun: true }],
  [
    'text',
    'Lass es laufen.',
    { offered: { ...nothingOffered, question: { key: 1, part: 0, text: 'Stop it?', options: [] } } },
  ],
  ['text', 'Keep going.', { offered: { ...nothingOffered, permission: true } }],
  ['choice', 'Keep going.', { offered: { ...nothingOffered, chips: ['Keep going'] } }],
  ['song', 'Keep playing.', { hasBegun: true }],
])('while a song plays, it is for a %s: “%s” with %j', (kind, words, context) => {
  // Passes on both arguments, as the second lets looser words such as “Keep going.” steer the
  // song.
  const runSongCommand = (...heard: Parameters<typeof matchSongCommand>) => matchSongCommand(...heard) !== null;
  const heard = readHeard(words, {
    offered: nothingOffered,
    commands: [],
    language: 'en',
    hasBegun: false,
    runSongCommand,
    ...context,
  });
  expect(heard.kind).toBe(kind);
});

test('an echo in Japanese is known without the browser’s help with its words', () => {
  // The copy inherits the rest of `Intl` and hides only `Segmenter`, so `splitWords` counts single
  // letters.
  vi.stubGlobal('Intl', Object.create(Intl, { Segmenter: { value: undefined } }));
  const read = () => ['北の港の潮の表を更新しますか？'];
  expect(ownWords('北の港の潮の表を更新しますか？はい。', 0, read)).toEqual({ words: 'はい。' });
});
