/*
 * Pins down three rules of what plays: its kind, the line being read, and the votes that the About
 * item carries.
 */
import { expect, test } from 'vitest';
import { guessKind } from '~/media/library/useRecentMedia';
import { musicState } from '~/media/player/testMusic';
import { playingAbout } from './playingAbout';
import { liveLineOf } from './useSentenceTracker';

const file = { uri: '', path: '/books/tides.m4b', media_id: '' };
const listed = [{ uri: file.path }];

// The fourth row guards against two empty uris counting as a match; with the podcasts still
// unloaded, the answer stays open. Once both lists are there without a match, it is music.
test.each([
  [{ ...file, uri: 'yt:NightFerry_' }, undefined, undefined, 'music'],
  [file, listed, undefined, 'book'],
  [file, undefined, listed, 'podcast'],
  [file, [{ uri: '' }], undefined, undefined],
  [file, [], [], 'music'],
])('the kind of what plays, case %#', (now, books, podcasts, kind) => {
  expect(guessKind(now, books, podcasts)).toBe(kind);
});

test.each([
  [{ id: '2', at: 10 }, 2],
  [{ at: 10.005 }, 1],
  [{ id: 4, at: 40 }, 3],
])('the live line of the turn %o', (turn, id) => {
  const lines = [1, 2, 3, 4].map((n) => ({ id: n, at: n * 10, live: n < 4 }));
  expect(liveLineOf(lines, turn)?.id).toBe(id);
});

test('About offers only the votes that the server keeps for what plays', () => {
  const video = { media_id: 'NightFerry_' };
  expect(playingAbout(musicState(video), false).liked).toBeUndefined();
  expect(playingAbout(musicState({}, { verdict: null }), true)).toSatisfy(
    (item) => item.liked && !('disliked' in item),
  );
  const mix = { verdict: 'dislike', mix_song: { key: 'a', start: 312 }, whole: { verdict: 'like' } };
  expect(playingAbout(musicState(video, mix), false)).toMatchObject({
    disliked: true,
    start: 312,
    whole: { liked: true },
  });
});
