/*
 * Checks how video addresses are recognised and rewritten, and how a player's reports turn into a
 * playback position. Link cases run as tables through the parser, matching just the fields that a
 * row names. The position test passes its own moments in ms, so it depends on no clock.
 */
import { expect, test } from 'vitest';
import { applyPlayerMessage, newPlayerState, playerTime, playingPosition } from './player';
import { facebookMobileUrl, findVideoLinks, parseStartTime, parseVideoLink, youtubeEmbedUrl } from './videoLinks';

/**
 * Eleven characters, the exact length the parser demands, with both `_` and `-` among them.
 */
const id = 'abcDEF123_-';
const facebook = 'https://www.facebook.com';

// A start is sought in `t`, then `start`, then the fragment's `t`, so `#x=1&t=7` gives 7.
test.each([
  [`https://youtu.be/${id}?t=1m30s`, { id, start: 90, tall: false }],
  [`http://M.YouTube.com/watch?v=${id}#x=1&t=7`, { id, start: 7 }],
  [`https://music.youtube.com/embed/${id}?start=5`, { id, start: 5 }],
  [`https://youtube.com/shorts/${id}`, { id, start: 0, tall: true }],
  ['https://fb.watch/a-b_1/', { href: 'https://fb.watch/a-b_1/', short: true }],
  ['https://m.facebook.com/share/r/1Ab?x=1', { href: `${facebook}/share/r/1Ab/`, short: true, tall: true }],
  ['https://facebook.com/reel/12/', { href: `${facebook}/reel/12`, short: false, tall: true }],
  ['https://web.facebook.com/watch?v=12', { href: `${facebook}/watch/?v=12` }],
  ['https://facebook.com/pier/videos/spring-tide/12/', { href: `${facebook}/pier/videos/12/`, tall: false }],
])('%s is a video link', (address, link) => expect(parseVideoLink(address)).toMatchObject(link));

test.each([
  `https://youtu.be/${id}x`,
  `https://youtu.be/${id.slice(1)}`,
  `https://youtube.com.evil.test/watch?v=${id}`,
  `https://notyoutube.com/watch?v=${id}`,
  `ftp://youtu.be/${id}`,
  'https://facebook.com/watch?v=12a',
  'https://fb.watch/a/b',
  'no address',
])('%s is none', (address) => expect(parseVideoLink(address)).toBeUndefined());

test('start times', () => {
  const times = ['90', ' 90S ', '1h2m3s', '2m', '1:30', 'hms', '1m30', null];
  // "1h2m3s" is 3600 + 120 + 3 = 3723, while "1m30" gives 0 because its last number lacks a unit.
  expect(times.map(parseStartTime)).toEqual([90, 90, 3723, 120, 0, 0, 0, 0]);
});

test('a text gives its first three distinct videos, without the punctuation and marks around them', () => {
  const video = (letter: string) => `https://youtu.be/${letter.repeat(11)}`;
  // The second link to `a` has the same id, so the first one's address is kept; `d` falls beyond
  // the default limit of three.
  const text = `${video('a')}. https://a.test ${video('a')}?t=30 (${video('b')}). \ue004${video('c')}\ue006link ${video('d')}`;
  expect(findVideoLinks(text).map(({ url }) => url)).toEqual(['a', 'b', 'c'].map(video));
  expect(findVideoLinks(`['${video('a')}','${video('b')}']`)).toHaveLength(2);
});

test('addresses', () => {
  expect(youtubeEmbedUrl(id, 9.8, 'https://app.test')).toBe(
    `https://www.youtube-nocookie.com/embed/${id}?autoplay=1&playsinline=1&rel=0&start=9&enablejsapi=1&origin=https%3A%2F%2Fapp.test`,
  );
  expect(facebookMobileUrl('http://web.facebook.com/reel/1')).toBe('https://m.facebook.com/reel/1');
  expect(facebookMobileUrl('https://fb.watch/a')).toBe('https://fb.watch/a');
});

test('the position runs on while playing, and counts as playing for a moment after a pause but not after the end', () => {
  const record = newPlayerState();
  const playing = JSON.stringify({ event: 'infoDelivery', info: { playerState: 1, currentTime: 10 } });
  expect(['{', { event: 'other' }, playing].map((sent) => applyPlayerMessage(record, sent, 1_000))).toEqual([
    false,
    false,
    true,
  ]);
  expect(playerTime(record, 3_000)).toBe(12);

  // Ending works on a copy, because the pause below needs the record still playing.
  const ended = { ...record };
  applyPlayerMessage(ended, { event: 'onStateChange', info: 0 }, 4_000);
  expect(playingPosition(ended, 4_000)).toBeUndefined();

  applyPlayerMessage(record, { event: 'onStateChange', info: 2 }, 4_000);
  // Pausing at 4,000 freezes the position at 10 + 3 = 13. The window of 1,500 ms includes its last
  // moment, so 5,500 still counts and 5,501 doesn't.
  expect([5_500, 5_501].map((now) => playingPosition(record, now))).toEqual([13, undefined]);
});
