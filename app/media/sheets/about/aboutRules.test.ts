/*
 * Checks the pure functions behind the About sheet: search words, links, facts, vote targets and
 * the download line. Most cases lay a few fields over one base song, so each row shows just what
 * makes it differ.
 */
import { expect, test } from 'vitest';
import type { Translate } from '~/i18n/runtime';
import type { AboutItem } from './aboutItem';
import { voteTargetOf } from './aboutItem';
import { factsOf, lookUpLinks, lookUpQuery } from './lookUps';
import { downloadLine } from './useItemDownload';

/**
 * Returns the key itself, so the expectations name text keys and need no translations.
 */
const t = ((key: string) => key) as Translate;
const song: AboutItem = { kind: 'music', title: 'Night Ferry (Official Video) [4K] | Live', uri: 'yt:NightFerry_' };

test.each<[Partial<AboutItem>, string]>([
  [{}, 'Night Ferry'],
  [{ title: '(untitled)' }, '(untitled)'],
  [{ song: 'Slack Tide', artist: 'Okoro' }, 'Okoro Slack Tide'],
  [{ song: 'Slack Tide', chapter: '【MV】Blue Hour' }, 'Blue Hour'],
  [{ kind: 'practice', title: 'Body Scan', teacher: 'Ana' }, 'Body Scan Ana'],
  [{ kind: 'book', title: 'Tides by Ana Reis (Unabridged)', author: 'Ana Reis' }, 'Tides by Ana Reis'],
])('%o is looked up as “%s”', (fields, query) => expect(lookUpQuery({ ...song, ...fields })).toBe(query));

// A podcast gets neither the lyrics nor the book link, so two links are left when its address
// gives no source.
test('only a web address becomes a source link, and Wikipedia follows the language', () => {
  const hosts = (uri: string) =>
    lookUpLinks(t, { kind: 'podcast', title: 'x', uri }, 'sv').map(({ url }) => new URL(url).host);
  expect(hosts('yt:https://example.org/1')).toEqual(['example.org', 'duckduckgo.com', 'sv.wikipedia.org']);
  expect(hosts('javascript:alert(1)')).toHaveLength(2);
});

test('facts without a value, and a song that is the title, are left out', () => {
  expect(factsOf({ ...song, song: song.title, artist: 'Okoro', album: '' }).map(({ value }) => value)).toEqual([
    'Okoro',
  ]);
});

// A start counts only for a playing item or a mix row. An empty `chapterOf` still marks a mix row,
// since it is compared with undefined, and 311.6 seconds ends up as 312 in the key.
test.each<[Partial<AboutItem>, boolean, string | undefined]>([
  [{ start: 30 }, false, 'NightFerry_'],
  [{ chapterOf: '', start: 311.6 }, false, 'NightFerry_@312'],
  [{ playing: true, start: 312 }, true, 'NightFerry_'],
  [{ chapterOf: 'A mix' }, false, undefined],
  [{ uri: 'album:1' }, false, undefined],
  [{ kind: 'podcast' }, false, undefined],
])('the votes on %o (whole mix: %s) go to %s', (fields, wholeMix, key) => {
  expect(voteTargetOf({ ...song, ...fields }, wholeMix)?.key).toBe(key);
});

// Once a download was seen, that outranks both the answer 'started' and the item's own
// `downloaded: false`.
test('a download that was seen and is gone counts as done, whatever the server first said', () => {
  const episode: AboutItem = { kind: 'podcast', title: 'x', id: 'podcast-link:1', downloaded: false };
  expect(downloadLine(t, episode, { seen: false })).toBe('media.aboutFromLink');
  expect(downloadLine(t, episode, { seen: true, answer: 'started' })).toBe('media.aboutDownloaded');
  expect(downloadLine(t, { ...episode, downloaded: true }, { seen: false })).toBe('media.aboutOnServer');
});
