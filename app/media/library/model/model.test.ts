/*
 * Checks the library's list logic without rendering anything: search, grouping, sorting, the texts
 * of a row, and the model that holds the user's choices. Rows are built through the same schema
 * that describes the server's items, then passed to the functions under test. One mix with three
 * songs is shared by many cases, so a change to it alters the expected names, counts and times in
 * several of them. The cases about choices also write to storage, which outlives a single model.
 */
import * as v from 'valibot';
import { beforeEach, describe, expect, test } from 'vitest';
import { libraryItem } from '~/core/api/media/mediaLibrary';
import { translate, translateRich } from '~/i18n/runtime';
import { readStored, writeStored } from '~/lib/storage';
import { removeStored } from '~/lib/store';
import { groupPeople, groupRows, listGenres, listPeople, type RowGroup, sortRows } from './groups';
import { LibraryModel } from './LibraryModel';
import { availableLists, catalogLists } from './libraryLists';
import { byLine, channelTarget, chapterLine, chapterRows, isPlayingRow, rowBadge, rowTitle } from './libraryRow';
import { rowsMatching } from './searchRows';

/**
 * Object.assign adds rich to translate itself and returns that same function, which gives the
 * shape that the row functions take as their translator.
 */
const t = Object.assign(translate, { rich: translateRich });
/**
 * Parsing lets a case name only the fields it is about. A given id replaces the 1, so rows need
 * their own id only where a case tells them apart by it.
 */
const row = (fields: object) => v.parse(libraryItem, { id: 1, ...fields });
const summary = (groups: RowGroup[]) => groups.map(({ name, rows }) => `${name} ${rows.length}`);

/**
 * Eleven characters, the length of a YouTube video id, so that the id can be recognised in the
 * different forms of address used below.
 */
const video = 'abcdefghijk';
/**
 * The songs differ on purpose. Only the first has a genre, the second has a title but no song
 * name, and the last two share an artist. The last start, 3,725 seconds, needs hours when shown.
 */
const mix = row({
  id: 'mix',
  uri: `yt:${video}`,
  title: 'Sunday Mix',
  song: 'Blue Hour',
  mix: true,
  channel: { name: 'Estuary' },
  chapters: [
    { index: 0, song: 'Blue Hour', artist: 'Åsa Lind', start: 0, genre: 'Jazz' },
    { index: 1, title: 'Kelp', artist: 'Tidepool', start: 312 },
    { index: 2, song: 'Undertow', artist: 'Tidepool', start: 3_725 },
  ],
});

// Each word must be found somewhere in the same row, though not in the same field: "asa" comes
// from a song's artist and "blue" from its name. "thunder okafor" fails because its words lie in
// two rows. A query of mere punctuation leaves no words and so keeps every row.
test.each([
  ['asa blue', ['mix']],
  ['acdc', ['rock']],
  ['THUNDER, ac', ['rock']],
  ['okafor', ['book']],
  ['thunder okafor', []],
  [' ?! ', ['mix', 'rock', 'book']],
])('the query "%s" finds %j', (query, ids) => {
  const rows = [mix, row({ id: 'rock', title: 'Thunder', artist: 'AC/DC' }), row({ id: 'book', narrator: 'Okafor' })];
  expect(rowsMatching(rows, query).map(({ id }) => id)).toEqual(ids);
});

describe('grouping', () => {
  test('a mix counts for the artists of its songs, for its channel and as a mix', () => {
    // The blank artist is trimmed to an empty name, which puts that row among the unknown ones
    // instead of in a group.
    const { named, mixes, unknown } = groupRows([mix, row({ id: 'bare', artist: ' ' })], 'music', 'artist');
    // Groups keep the order of their first member. The songs of a mix come before its channel, so
    // Estuary is last.
    expect(summary(named)).toEqual(['Åsa Lind 1', 'Tidepool 2', 'Estuary 1']);
    expect(named[1]?.rows.map(({ id, title }) => `${id} ${title}`)).toEqual(['mix:1 Kelp', 'mix:2 Undertow']);
    expect([mixes, unknown.map(({ id }) => id)]).toEqual([[mix], ['bare']]);
  });

  test('other fields are not folded, and the songs of a mix that lack one are not known', () => {
    // Two of the three songs lack a genre and count as unknown one by one. Without folding, 'Jazz'
    // and 'jazz' stay two groups.
    const { named, unknown } = groupRows([mix, row({ genre: 'jazz' })], 'music', 'genre');
    expect([summary(named), unknown.length]).toEqual([['Jazz 1', 'jazz 1'], 2]);
  });

  // The three rows cover the ranks of a spelling: 0 where the channel bears the artist's own name,
  // 2 for another channel, 3 for a topic channel. A song of a mix has rank 1.
  const ownChannel = row({ artist: 'asalind', channel: { name: 'Asa Lind' } });
  const tagged = row({ artist: 'asa lind', channel: { name: 'Somebody' } });
  const topic = row({ artist: 'ÅSA LIND - Topic', channel: { name: 'Åsa Lind - Topic', topic: true } });
  test.each([
    [[ownChannel, mix], 'Åsa Lind 2'],
    [[mix, tagged, ownChannel], 'asa lind 3'],
    [[tagged, topic, tagged], 'ÅSA LIND - Topic 3'],
  ])('spellings of an artist form one group under the best of them (%#)', (rows, first) => {
    // The rows of a case share one group, whose name changes only for a higher rank. In the second
    // case the mix gives "Åsa Lind" with 1, "asa lind" replaces it with 2, and "asalind" with 0
    // changes nothing.
    expect(summary(groupPeople(rows, 'music'))[0]).toBe(first);
  });

  // Ada and Bo have one row each, so their latest plays, 9 and 5, decide between them. Ada's four
  // plays do not matter to the order. The last row has no genre and is left out of the genres.
  const books = [
    row({ author: 'Bo', genre: 'Nature', at: 5 }),
    row({ author: 'Ada', genre: 'Crime', at: 9, plays: 4 }),
    row({ author: 'Cy', genre: 'Nature' }),
    row({ author: 'Cy' }),
  ];
  test.each([
    ['', 'nobody', ['Cy 2', 'Ada 1', 'Bo 1']],
    ['ad', 'nobody', ['Ada 1']],
    ['nature', 'Ada', ['Cy 2', 'Bo 1']],
  ])('people for the query "%s", with %s from elsewhere', (query, elsewhere, listed) => {
    // "ad" is part of a name, so only Ada remains. "nature" is in nobody's name, so the people
    // stay as they are and only Ada, who is from elsewhere, is removed.
    expect(summary(listPeople(groupPeople(books, 'book'), query, (name) => name !== elsewhere))).toEqual(listed);
  });

  test('genres come by size, or by name', () => {
    expect(summary(listGenres(books, 'usual'))).toEqual(['Nature 2', 'Crime 1']);
    expect(summary(listGenres(books, 'az'))).toEqual(['Crime 1', 'Nature 2']);
  });
});

// By their titles these two would come in the opposite order, with Ada before Zoë, so the result
// shows that the song name is compared.
test('music from A to Z goes by the songs’ names', () => {
  const songs = [
    row({ title: 'Ada - Tides', song: 'Tides' }),
    row({ title: 'Zoë - Kelp (Official Video)', song: 'Kelp' }),
  ];
  expect(sortRows(songs, 'az', 'music').map(({ song }) => song)).toEqual(['Kelp', 'Tides']);
});

describe('a row', () => {
  const song = row({ uri: `yt:${video}`, title: 'A video', song: 'Kelp', artist: 'Tidepool', album: 'Drift' });

  test('names the song or the mix, and leaves out what its group says', () => {
    expect([rowTitle(song, 'music'), byLine(song, 'music'), byLine(song, 'music', 'artist')]).toEqual([
      'Kelp',
      'Tidepool',
      'Drift',
    ]);
    // The mix also has a song name, but a mix with a channel shows its own title. Its channel
    // stays in the by-line even under an artist.
    expect([rowTitle(mix, 'music'), byLine(mix, 'music', 'artist')]).toEqual(['Sunday Mix', 'Estuary']);
    const book = row({ author: 'Ada', series: 'Tides' });
    expect([byLine(book, 'book'), byLine(book, 'book', 'author')]).toEqual(['Ada · Tides', 'Tides']);
    // 3,725 seconds are 1 hour, 2 minutes and 5 seconds.
    expect(chapterRows(mix).map((one) => chapterLine(t, one))).toContain('In Sunday Mix · 1:02:05');
  });

  test('leads to a channel by its video only when the artist published that', () => {
    // This row has no channel to compare with its artist, so the target carries a name and no
    // video.
    expect(channelTarget(song)).toEqual({ name: 'Tidepool' });
    expect(channelTarget(mix, 'artist')).toEqual({ name: 'Estuary', vid: video });
    // Grouped by artist there is no name left to link, and an album address is refused even though
    // the artist is known.
    expect([channelTarget(song, 'artist'), channelTarget({ ...song, uri: 'album:1' })]).toEqual([undefined, undefined]);
  });

  test('is marked as playing by its video, or inside the player by its file', () => {
    // A full watch address here and a bare id in the row: both are reduced to the same video id
    // before they are compared. The songs carry the mix's address too, but a row with chapterOf is
    // never marked.
    const playing = `yt:https://www.youtube.com/watch?v=${video}`;
    expect([mix, ...chapterRows(mix)].map((one) => isPlayingRow(one, 'music', playing))).toEqual([
      true,
      false,
      false,
      false,
    ]);
    const book = row({ uri: '/books/a.m4b' });
    expect(isPlayingRow(book, 'book', 'file:1', { uri: 'file:1', path: '/books/a.m4b' })).toBe(true);
    // Without the player's file there is only the playing address to compare, and that differs
    // from the book's path.
    expect(isPlayingRow(book, 'book', 'file:1')).toBe(false);
  });

  // The cases follow the order of the checks. Plays win only in the list "most", a finished row
  // hides its progress, and "all" shows progress but no time. With now at 7,300, a play at 100
  // lies 7,200 seconds back, which is 2 hours.
  test.each([
    ['most', { plays: 3, finished: true }, '3×'],
    ['recent', { plays: 3, finished: true, progress: 0.5 }, '✓'],
    ['all', { progress: 0.616 }, '62%'],
    ['all', { at: 100 }, ''],
    ['saved', { downloaded: false, uri: `https://youtu.be/${video}` }, '⬇ 41%'],
    ['saved', { downloaded: false }, 'link'],
    ['albums', { tracks: 9 }, '9 tracks'],
    ['recent', { at: 100 }, '2h'],
    ['recent', {}, ''],
  ])('in the list "%s" with %j ends in "%s"', (list, fields, badge) => {
    const downloads = [{ id: video, purpose: 'podcast', pct: 40.6, title: '', phase: '' }];
    expect(rowBadge(t, row(fields), { list, downloads, now: 7_300 })).toBe(badge);
  });
});

describe('the choices', () => {
  const listKey = 'mivora.media.list.music';
  // Models read this key when they are made, so a choice left by one case would change the start
  // of the next.
  beforeEach(() => removeStored([listKey]));

  test('only known lists are available, in the order of the server', () => {
    const ids = (hasSung: boolean) =>
      availableLists('music', ['sung', 'most', 'odd', 'recent'], hasSung).map(({ id }) => id);
    expect([ids(true), ids(false)]).toEqual([
      ['sung', 'most', 'recent'],
      ['most', 'recent'],
    ]);
  });

  test('a list that the server answers in place of the chosen one shows, but is not stored', () => {
    const model = new LibraryModel('music');
    model.chooseList('stations');
    model.takeAnswer('stations', 'recent', ['recent']);
    // The state follows the answer while storage keeps the user's choice, so a list that is
    // missing for now is not forgotten.
    expect([model.state.get().list, readStored(listKey)]).toEqual(['recent', 'stations']);
  });

  test('a catalogue’s list and its genre hold until another list is chosen', () => {
    const [top] = catalogLists.podcast;
    // Each call makes a new model, so what it shows must have come from storage and not from the
    // model that made the choice.
    const shown = () => new LibraryModel('podcast').state.get();
    const model = new LibraryModel('podcast');
    if (top) model.chooseCatalog(top);
    model.chooseGenre('1301');
    model.toggleSearch();
    expect(shown().catalog).toEqual({ list: top, genre: '1301' });
    model.chooseGenre(undefined);
    expect(shown().catalog).toEqual({ list: top });
    model.chooseList('most');
    expect([shown().list, shown().catalog]).toEqual(['most', undefined]);
  });

  test('inside the player it begins with what was played last, and leaves the stored choices alone', () => {
    // A stored catalogue id, which a model outside the player would open. Here it must be neither
    // followed nor overwritten.
    writeStored(listKey, 'top_songs');
    const model = new LibraryModel('music', { inPlayer: true });
    expect(model.state.get()).toMatchObject({ list: 'recent', catalog: undefined });
    model.chooseList('liked');
    expect(readStored(listKey)).toBe('top_songs');
  });

  test('a query that was handed over searches the catalogue, or all books', () => {
    writeStored(listKey, 'finished');
    const seeded = (kind: 'music' | 'book') => new LibraryModel(kind, { seedQuery: 'tide' }).state.get();
    expect(seeded('music')).toMatchObject({ list: 'recent', searching: true, query: 'tide' });
    expect(seeded('book')).toMatchObject({ list: 'all', searching: false, query: 'tide' });
  });
});
