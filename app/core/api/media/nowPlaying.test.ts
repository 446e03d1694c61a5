/*
 * Checks the pure helpers that name what plays, decide whether anything does, and enable the
 * previous and next buttons.
 */
import { expect, test } from 'vitest';
import type { MusicState } from './music';
import { musicStepKeys, nowPlayingShown, nowPlayingWords } from './nowPlaying';

const nothing = {
  uri: '',
  path: '',
  title: '',
  song: '',
  artist: '',
  album: '',
  chapter: '',
  media_id: '',
  backend: '',
};
const playing = (fields: object) =>
  ({ ...nothing, paused: false, pos_ms: 0, ...fields }) as NonNullable<MusicState['now']>;

// A song name counts only together with an artist, so "Tide" alone gives way to the uri. A chapter
// takes the place of the artist.
test.each([
  [{ title: 'File', song: 'Tide', artist: 'Ada' }, 'Tide · Ada'],
  [{ title: 'File', artist: 'Ada' }, 'File · Ada'],
  [{ song: 'Tide', uri: 'x:1' }, 'x:1'],
  [{ chapter: 'One', title: 'Book', artist: 'Ada' }, 'One · Book'],
])('now playing %j reads %s', (fields, words) => {
  expect(nowPlayingWords(playing(fields))).toBe(words);
});

// A position of 0 still counts as playing; only a missing one doesn't.
test('a player without a position or without a name plays nothing', () => {
  expect(
    [undefined, playing({}), playing({ title: 'x', pos_ms: undefined }), playing({ title: 'x' })].map(nowPlayingShown),
  ).toEqual([false, false, false, true]);
});

// Without a queue both keys work. On the first track, exactly 3,000 ms is not yet enough for
// "previous", but 3,001 is. On the last track, only the radio keeps "next" enabled.
test.each([
  [undefined, false, 0, true, true],
  [{ pos: 0, count: 1 }, false, 3_000, false, false],
  [{ pos: 0, count: 2 }, false, 3_001, true, true],
  [{ pos: 1, count: 2 }, true, 0, true, true],
])('with the queue at %j and radio %s, %i ms in', (queue, on, played, prev, next) => {
  const state = { now: playing({ queue }), radio: { on } as MusicState['radio'] };
  expect(musicStepKeys(state, played)).toEqual({ prev, next });
});
