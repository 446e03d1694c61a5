/*
 * Checks the rules behind the watch lists and title sheets with direct calls, without rendering a
 * component. Small builders parse made-up titles with the app's own schema, so that the list
 * checks can compare ids and their order. The film position test goes through storage, and its
 * calls build on one another.
 */
import * as v from 'valibot';
import { describe, expect, test } from 'vitest';
import { type WatchDiscoverPage, watchItem } from '~/core/api/media/watch';
import type { WatchTitlePage } from '~/core/api/media/watchTitles';
import { translate, translateRich } from '~/i18n/runtime';
import { readStored, writeStored } from '~/lib/storage';
import { withPage } from '~/media/ui/lists/pages';
import { foldedBiography } from './sheets/credits';
import { FilmPosition } from './sheets/FilmPosition';
import { describeStream, resolvedFields, titlePageId, verdictOf } from './sheets/titleFacts';
import { firstChoices, ownView, withView } from './tools/choices';
import { offeredDiscoverLists, offeredOwnLists } from './tools/vocabulary';
import { buildSpan, readSpan, spanLabel } from './tools/years';
import { marksBefore, matchingTitles, ownLines, sortTitles, watchlistWrite, withNextPage } from './watchItems';

const t = Object.assign(translate, { rich: translateRich });
/**
 * The fields come last, so they can replace the kind, as episode does. A fixture that doesn't fit
 * the schema throws here.
 */
const item = (id: number, fields: object = {}) => v.parse(watchItem, { id, kind: 'movie', ...fields });
const episode = (id: number, show: string, season: number, number: number) =>
  item(id, { kind: 'episode', title: `Part ${number}`, show, season, number, show_ids: { tmdb: 7 } });
const ids = (items: { id: unknown }[]) => items.map(({ id }) => id);

describe('lists', () => {
  const episodes = [
    episode(1, 'Wrens', 2, 1),
    episode(2, 'Café Nord', 1, 10),
    episode(3, 'Wrens', 1, 4),
    episode(4, 'Café Nord', 1, 2),
  ];

  test('episodes are found, sorted and grouped by their show', () => {
    expect(ids(matchingTitles(episodes, ' cafe '))).toEqual([2, 4]);
    // Sorting goes by show, then season, then number as a number, so part 2 comes before part 10.
    expect(ids(sortTitles(episodes, 'az'))).toEqual([4, 2, 3, 1]);
    // Café Nord is folded: its heading keeps the count of 2, but its episodes are left out. Groups
    // stand in the order in which their shows first appear.
    const lines = ownLines(episodes, 'show', ['Café Nord']);
    expect(lines.map((line) => ('item' in line ? line.item.id : `${line.show} ${line.count}`))).toEqual([
      'Wrens 2',
      1,
      3,
      'Café Nord 2',
    ]);
  });

  // “law and order” has to match the sign in Law & Order, yet “and” alone must find Andor and not
  // that title.
  test.each([
    ['mission impossible', 'Mission: Impossible'],
    ['greys anatomy', 'Grey’s Anatomy'],
    ['spiderman', 'Spider-Man'],
    ['law and order', 'Law & Order'],
    ['and', 'Andor'],
    ['dune 1984', 'Dune'],
    ['E.T.', 'E.T.'],
  ])('“%s” finds only %s', (query, title) => {
    const titles = ['Mission: Impossible', 'Grey’s Anatomy', 'Spider-Man', 'Law & Order', 'Andor', 'Dune', 'E.T.'];
    // The index sets the year: Dune is at 5, so 1979 + 5 = 1984, which the query with a year
    // relies on.
    const films = titles.map((title, at) => item(at, { title, year: 1979 + at }));
    expect(matchingTitles(films, query).map((film) => film.title)).toEqual([title]);
  });

  test('a further page adds each title once', () => {
    const page = (more: boolean, ...all: number[]) =>
      ({ page: 1, more, items: all.map((id) => item(id)) }) as WatchDiscoverPage;
    // Both pages call themselves 1, so the 2 in the result can't be copied from either. Whether
    // there is more is up to the later page.
    const joined = withPage(page(true, 1, 2), page(false, 2, 3), 2, withNextPage);
    expect([ids(joined.items), joined.page, joined.more]).toEqual([[1, 2, 3], 2, false]);
  });

  test('only lists that the kind allows are offered', () => {
    expect(offeredOwnLists('movie', ['watchlist', 'next', 'recent'])).toEqual(['watchlist', 'recent']);
    expect(offeredOwnLists('tv', [])).toEqual(['recent', 'next', 'watchlist']);
    // The lists come back in a fixed order, not in the order given, and one that isn't offered is
    // dropped.
    expect(offeredDiscoverLists(['played', 'service', 'popular'])).toEqual(['popular', 'played']);
  });

  test('the genre is kept between discover lists, but not into or out of free films', () => {
    const popular = { ...withView(firstChoices, { name: 'discover', list: 'popular' }), genre: 'drama' };
    expect(withView(popular, { name: 'discover', list: 'trending' }).genre).toBe('drama');
    const free = withView(popular, { name: 'discover', list: 'free' });
    expect(free.genre).toBe('');
    // A detour through the own view must not carry the genre of the free films into another list.
    expect(withView(withView({ ...free, genre: 'silent' }, ownView), { name: 'discover', list: 'popular' }).genre).toBe(
      '',
    );
  });
});

test('what is undone of a mark leaves the other marks as they are', () => {
  const { changes } = watchlistWrite(t, item(1, { on_watchlist: true }), false);
  expect(changes && marksBefore(changes)).toEqual({ on_watchlist: true });
});

// With 2027 as the current year, an open end is filled with 1900 or 2027 and read back as empty.
// Years in the wrong order are swapped, a fraction is cut off, and a span of exactly one decade
// gets a short label.
test.each([
  ['2000', '', '2000-2027', { from: '2000', to: '' }, 'From 2000'],
  ['', '1989', '1900-1989', { from: '', to: '1989' }, 'Up to 1989'],
  ['2010', '1995', '1995-2010', { from: '1995', to: '2010' }, '1995–2010'],
  ['2009', '2009.2', '2009', { from: '2009', to: '2009' }, '2009'],
  ['1990', '1999', '1990-1999', { from: '1990', to: '1999' }, '1990s'],
  ['1850', 'soon', '', { from: '', to: '' }, ''],
])('the years from "%s" to "%s" are the span "%s"', (from, to, span, boxes, label) => {
  expect(buildSpan({ from, to }, 2027)).toBe(span);
  expect(readSpan(span, 2027)).toEqual(boxes);
  expect(spanLabel(t, span, 2027)).toBe(label);
});

describe('sheets', () => {
  test('a title known only to TMDB takes its Trakt ids from its page; an episode is looked up as its show', () => {
    const found = {
      ids: { trakt: 5, tmdb: undefined },
      url: 'https://t.example/5',
      runtime: 90,
    } as WatchTitlePage['title'];
    const unknown = item(1, { ids: { tmdb: 9 }, runtime: 88 });
    // The page fills only gaps: its undefined TMDB id doesn't erase the 9, and the title's own
    // runtime of 88 wins over 90.
    expect(resolvedFields(unknown, found)).toMatchObject({ ids: { trakt: 5, tmdb: 9 }, url: found?.url, runtime: 88 });
    expect(resolvedFields(item(1, { ids: { slug: 'known' } }), found)).toBeUndefined();
    expect([unknown, episode(1, 'Wrens', 1, 1), item(2)].map(titlePageId)).toEqual(['tmdb:9', 'tmdb:7', undefined]);
  });

  test('ratings have verdicts', () => {
    // Case doesn't matter. “constructor” is a name that plain objects inherit, so a careless
    // lookup would find something for it.
    expect(['Certified-Fresh', 'spilled', 'constructor'].map((state) => verdictOf(state)?.mark)).toEqual([
      'good',
      'bad',
      undefined,
    ]);
  });

  test('a biography folds from 260 characters on', () => {
    expect([259, 260].map((length) => foldedBiography('a'.repeat(length)).length)).toEqual([259, 241]);
  });
});

test('a film’s position is stored in steps of five seconds, and forgotten near its end', () => {
  const key = 'mivora.media.watch.free.pos.gull';
  writeStored(key, '-4');
  const position = new FilmPosition('gull');
  expect(position.start).toBe(0);
  // The order of the calls matters, as each is measured against the last stored position: 103 is
  // under five seconds past 100 and isn't written, while 106 is. An unknown duration changes
  // nothing, and 900 of 1000 seconds already counts as the end.
  const after = (seconds: number, duration = 1_000) => [position.update(seconds, duration), readStored(key)];
  expect([after(100.7), after(103), after(106), after(500, Number.NaN), after(900)]).toEqual([
    [false, '100'],
    [false, '100'],
    [false, '106'],
    [false, '106'],
    [true, ''],
  ]);
});

// The percentage isn't simply rounded: 99.95 shows as 100, but 99.8 stays at 99. A speed of 400
// B/s shows as 1 KB/s rather than 0, and megabytes begin at exactly 1e6.
test.each([
  ['downloading', 0.9995, 400, 'Stremio: 100% downloaded · 1 KB/s · 3 peers'],
  ['downloading', 0.998, 999_500, 'Stremio: 99% downloaded · 1000 KB/s · 3 peers'],
  ['downloading', 0, 1e6, 'Stremio: 0% downloaded · 1.0 MB/s · 3 peers'],
  ['ended', 0.5, 0, 'Stremio stopped at 50%'],
  ['ended', 0, 0, undefined],
] as const)('a stream that is %s at %d with %d B/s', (state, progress, speed, text) => {
  expect(describeStream(t, { id: 'a', state, progress, speed, peers: 3 })?.text).toBe(text);
});
