/*
 * Checks the pure functions behind the player's display: position, foreseen outcomes, chapter
 * titles, video ids and channels. Times are plain numbers passed in, so no clock has to be faked.
 */
import { expect, test } from 'vitest';
import { artistChannel, youtubeIdOf } from './mediaNames';
import { chapterTitle, overlayFor, positionAt } from './playback';
import { musicState } from './testMusic';

// The test song plays at 10,000 ms of 200,000 unless a row changes that. The data arrives at 0, so
// the time is also what has elapsed.
test.each([
  ['runs on from the last poll', {}, 2_500, 12_500],
  ['never runs backwards', {}, -400, 10_000],
  ['stands still while paused', { paused: true }, 2_500, 10_000],
  ['stops at the length', {}, 900_000, 200_000],
  ['has no cap without a length', { dur_ms: undefined }, 900_000, 910_000],
  ['is absent while the player can’t be read', { pos_ms: undefined }, 0, undefined],
])('the position %s', (_, now, time, position) => {
  expect(positionAt({ data: musicState(now), at: 0 }, time)).toBe(position);
});

// The action comes at 1,000 ms and the position is read at 2,000. Playing, `seek-by` 30 starts
// from 11,000, jumps to 41,000 and runs on to 42,000. "next" sets no overlay, so the old song
// simply runs on.
test.each([
  ['seek', { to: 95 }, true, 95_000],
  ['seek-by', { by: -15 }, true, 0],
  ['seek-by', { by: 30 }, false, 42_000],
  ['pause', {}, false, 11_000],
  ['resume', {}, true, 11_000],
  ['next', {}, false, 12_000],
])('%s %o (paused: %s) shows its outcome before the answer', (action, fields, paused, position) => {
  const playback = { data: musicState({ paused }), at: 0 };
  const overlay = overlayFor(playback, action, fields, 1_000);
  expect(positionAt({ ...playback, overlay }, 2_000)).toBe(position);
});

// The second chapter starts at 120,000 ms. With the 500 ms of tolerance, 119,400 counts as 119,900
// and is still "One", while 119,600 counts as 120,100.
test('a chapter begins half a second early, and a single one yields to the server’s', () => {
  const chapters = ['One', 'Two', 'Three'].map((title, index) => ({ title, start_ms: index * 120_000 }));
  const state = musicState({ chapter: 'Reported' }, { chapters });
  expect([119_400, 119_600].map((position) => chapterTitle(state, position))).toEqual(['One', 'Two']);
  expect(chapterTitle({ ...state, chapters: chapters.slice(0, 1) }, 0)).toBe('Reported');
});

// The id has exactly 11 characters. `dev=` must not pass for `v=`, which needs a "?" or "&" right
// before it.
test.each([
  ['yt:https://www.youtube.com/watch?v=NightFerry_', 'NightFerry_'],
  ['https://www.youtube.com/watch?list=x&v=NightFerry_&t=3', 'NightFerry_'],
  ['https://youtu.be/NightFerry_', 'NightFerry_'],
  ['yt:NightFerry_', 'NightFerry_'],
  ['https://example.org/?dev=NightFerry_', undefined],
  ['radio:NightFerry_', undefined],
])('the video id of %s', (address, id) => expect(youtubeIdOf(address)).toBe(id));

test('a video identifies a channel only when it is the artist’s own', () => {
  expect(artistChannel('Åsa Lind', 'asa lind - Topic', 'v')).toEqual({ name: 'Åsa Lind', vid: 'v' });
  expect(artistChannel('Åsa Lind', 'Jazz Uploads', 'v')).toEqual({ name: 'Åsa Lind' });
  // Both names fold to an empty key here, and two empty keys must not count as a match.
  expect(artistChannel('!!!', '', 'v')).toEqual({ name: '!!!' });
});
