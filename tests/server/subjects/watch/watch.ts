import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { mediaSearch } from '../library/mediaSearch';
import { coverUrl } from '../music/musicState';
import { sampleLists, sampleServices, sampleTitles, type Title } from './sampleTitles';
import { peopleOf, titlePageRoutes } from './titlePages';
import {
  applyWrite,
  daysFromNow,
  emptyWatch,
  episodeItem,
  episodesOf,
  isoTime,
  ofKind,
  slugOf,
  titleItem,
  type Watch,
} from './watchState';

/**
 * With 13 titles found, page 2 holds the seventh to the twelfth and still says `more`; page 3
 * holds the last one.
 */
const pageSize = 6;

/**
 * Missing words count as empty text, which every text includes, so a search without words finds
 * everything.
 */
const holds = (text: string, words: string | null) => text.toLowerCase().includes((words ?? '').toLowerCase());
const genresOf = (titles: { genres: string[] }[]) => [...new Set(titles.flatMap(({ genres }) => genres))].sort();

/**
 * Answers one of three lists: the watchlist, the next episodes, or for any other value the
 * history. The watchlist holds whole titles only, so it returns before the episodes are built.
 */
function ownItems(state: Watch, server: StandIn, kind: string | null, list: string | null) {
  const titles = ofKind(state, kind);
  const items = titles.map((title) => titleItem(state, server, title));
  if (list === 'watchlist') return items.filter((item) => item.on_watchlist);
  // Stays grouped by show, because `next` has to compare the watched episodes of each show with
  // its total.
  const shows = titles.map((show) => episodesOf(show).map((episode) => episodeItem(state, server, show, episode)));
  if (list === 'next') {
    return shows.flatMap((episodes) => {
      // A show counts only when it is begun but not finished. With 6 of 8 episodes watched, the
      // seventh is listed with `left: 2`; untouched and finished shows add nothing, and neither do
      // movies.
      const left = episodes.filter(({ watched }) => !watched);
      return left[0] && left.length < episodes.length ? [{ ...left[0], left: left.length }] : [];
    });
  }
  // ISO times in UTC sort as text in the order of time, and comparing `other` with `one` puts the
  // newest first.
  return [...items, ...shows.flat()]
    .filter(({ watched }) => watched)
    .sort((one, other) => String(other.watched_at).localeCompare(String(one.watched_at)));
}

function discoverPage(state: Watch, server: StandIn, titles: Title[], query: URLSearchParams) {
  const [genre, page] = [query.get('genre'), Number(query.get('page') ?? 1)];
  // "2010-2019" gives both bounds, "2015" alone stands for that one year, and no year leaves the
  // range at 0 to 9999.
  const [from = 0, to = from || 9_999] = query.get('year')?.split('-').map(Number) ?? [];
  const hideWatched = query.get('hide_watched') === '1';
  // Each list has an order of its own.
  const turn = (title: Title) => (title.id * (query.get('list')?.length ?? 1)) % 13;
  // A missing `min_rating` becomes 0 and holds back no positive rating. Filtering makes a new
  // array, so sorting leaves the catalogue's order alone. The order depends on the length of the
  // list's name: title 5 has turn 35 % 13 = 9 in "popular" and 40 % 13 = 1 in "trending".
  const found = titles
    .filter((title) => !genre || title.genres.map(slugOf).includes(genre))
    .filter(({ year, rating }) => year >= from && year <= to && rating >= Number(query.get('min_rating')))
    .filter(({ id, title }) => holds(title, query.get('q')) && !(hideWatched && state.watched.has(id)))
    .sort((one, other) => turn(one) - turn(other));
  return {
    items: found.slice((page - 1) * pageSize, page * pageSize).map((title) => titleItem(state, server, title)),
    page,
    more: found.length > page * pageSize,
    genres: genresOf(titles).map((name) => ({ slug: slugOf(name), name })),
    hide_watched: hideWatched,
  };
}

/**
 * The filter's id is the name of the query parameter that `discoverPage` reads.
 */
const discoverOffers = (server: StandIn) => ({
  lists: ['trending', 'popular', 'recommended', 'anticipated', 'watched_week', 'service'],
  filters: [
    { id: 'min_rating', label: 'Rating', options: ['7', '8'].map((value) => ({ value, label: `${value} and up` })) },
  ],
  services: sampleServices.map((name) => ({ id: slugOf(name), name, logo: coverUrl(server, name) })),
  attribution: 'Lists from a sample catalogue',
});

function calendar(state: Watch, server: StandIn, kind: string | null) {
  // Shows are listed in any case, movies only from the watchlist.
  const listed = ofKind(state, kind).filter(({ id, seasons }) => seasons || state.watchlist.has(id));
  return listed.slice(0, 3).map((title, at) => {
    // The three entries fall 2, 6 and 10 days from now.
    const day = isoTime(daysFromNow(2 + at * 4));
    if (!title.seasons) return { ...titleItem(state, server, title), released: day };
    // This id can't meet that of a listed episode: show 201 gets 2010000 here, while its first
    // episode has 2010101. So the premiere never appears as watched.
    const premiere = { id: title.id * 10_000, season: title.seasons.length + 1, number: 1, title: 'A New Start' };
    return { ...episodeItem(state, server, title, premiere), first_aired: day };
  });
}

/** Movies and shows: the user's lists, the catalogue's, and the writes. A test fills it with `addSampleTitles`. */
export const watch = defineSubject({
  features: { watch: true },
  state: emptyWatch,
  routes(state, server) {
    const items = (titles: Title[]) => titles.map((title) => titleItem(state, server, title));
    const search = (kind: string | null, words: string | null) =>
      items(ofKind(state, kind).filter(({ title }) => holds(title, words)));
    const titlesOn = (id: number) =>
      state.titles.filter(({ genres }) => genres.includes(sampleLists.find((list) => list.id === id)?.genre ?? ''));
    // Counted anew for each request, so the counts follow the titles in the state.
    const lists = () => sampleLists.map((list) => ({ ...list, item_count: titlesOn(list.id).length }));
    return [
      get(
        '/watch',
        ({ query }) => {
          const [kind, list] = [query.get('kind'), query.get('list')];
          // The genres come from the listed items, so the page offers none that would leave it
          // empty.
          const own = ownItems(state, server, kind, list);
          return { kind, list, items: own, genres: genresOf(own), by_service: true, free_films: true, tmdb: true };
        },
        { behind: 'lists' },
      ),
      post('/watch', ({ body }) => applyWrite(state, body)),
      get('/watch/search', ({ query }) => {
        const [kind, words] = [query.get('kind'), query.get('query')];
        // One kind answers a flat list of items; only "all" answers in groups, with people and
        // lists beside the titles.
        if (kind !== 'all') return { items: search(kind, words) };
        const named = ({ name }: { name: string }) => holds(name, words);
        return {
          movies: search('movie', words),
          shows: search('tv', words),
          people: peopleOf(server).filter(named),
          lists: lists().filter(named),
        };
      }),
      get('/watch/discover', ({ query }) => ({
        ...discoverPage(state, server, ofKind(state, query.get('kind')), query),
        ...discoverOffers(server),
      })),
      get('/watch/free', ({ query }) =>
        discoverPage(
          state,
          server,
          state.titles.filter(({ free }) => free),
          query,
        ),
      ),
      get('/watch/lists', ({ query }) => ({
        lists: lists().filter(({ mine = false }) => mine === (query.get('which') === 'mine')),
      })),
      get('/watch/list', ({ query }) => ({ items: items(titlesOn(Number(query.get('id')))) })),
      get('/watch/calendar', ({ query }) => ({ items: calendar(state, server, query.get('kind')) })),
      ...titlePageRoutes(state, server),
    ];
  },
  samples(state, server) {
    addSampleTitles(state);
    for (const kind of ['movie', 'tv']) {
      // The search of the library gets its movies and shows from here. The function reads the
      // state at each search, so later titles and marks are found too.
      server.state(mediaSearch).sources[kind] = (words) => {
        const found = ofKind(state, kind).filter(({ title }) => holds(title, words));
        return { found: found.map((title) => titleItem(state, server, title)) };
      };
    }
  },
});

/** The catalogue, with some of it watched and some on the watchlist. */
export function addSampleTitles({ titles, watched, watchlist }: Watch): void {
  // Adds the sample objects themselves and not copies, so a change to one would reach every state
  // that holds it. A second call would list each title twice.
  titles.push(...sampleTitles);
  const begun = sampleTitles.filter(({ id }) => id === 201 || id === 202);
  // Reversed, because the times below run backwards: the latest episode of a show has to be the
  // one watched most recently.
  const episodes = begun.flatMap((show) =>
    episodesOf(show)
      .slice(0, show.id === 201 ? 6 : 2)
      .reverse(),
  );
  for (const [at, id] of [102, 104, 107, 108, 109].entries()) watched.set(id, daysFromNow(-0.6 - at * 6));
  // Two days apart, the first 0.1 days ago, so that episodes and the titles above mix in time.
  for (const [at, { id }] of episodes.entries()) watched.set(id, daysFromNow(-0.1 - at * 2));
  for (const [at, id] of [101, 105, 111, 203, 204].entries()) watchlist.set(id, daysFromNow(-3 - at * 5));
}
