/*
 * Reads the details behind the lists of titles: offers, a title's page, seasons and episodes,
 * people, and the files and subtitles of free films. Each fetch pairs a path under `/watch` with a
 * schema that shapes the answer, and passes on the caller's signal. Related titles and a person's
 * credits reuse `watchItem`, so they have the same shape as the entries of the lists.
 */
import * as v from 'valibot';
import { get, slow, withQuery } from '~/core/net/call';
import { flag, type Id, id, list, maybe, maybeNumbers, number, text, texts } from '~/lib/data/fields';
import { titleIds, watchItem } from './watch';

const offer = v.object(texts('name', 'label', 'url'));

/**
 * The five names under `where` share one shape, a list of offers. A further kind of offer has to
 * be named here, because `v.object` drops keys it doesn't know.
 */
const offers = v.object({
  ...texts('trailer', 'poster', 'tagline', 'region', 'attribution'),
  where: maybe(v.object({ ...v.entriesFromList(['stream', 'free', 'ads', 'rent', 'buy'], list(offer)), link: text })),
});

/** Where a title can be watched in the user's region. */
export type WatchOffers = v.InferOutput<typeof offers>;

/**
 * Looks a title up by its `tmdb` id alone; the other ids in `titleIds` don't work here.
 */
export const fetchWatchItem = (kind: string, tmdb: Id, signal?: AbortSignal) =>
  get(withQuery('/watch/item', { kind, tmdb }), offers, { ...slow, signal });

const rating = v.object({
  ...texts('source', 'label', 'state', 'link'),
  value: maybe(id),
  ...maybeNumbers('out_of', 'votes'),
});

const openIn = v.object({ id: v.string(), ...texts('label', 'url', 'fallback', 'mode', 'page', 'kind') });
export type OpenInEntry = v.InferOutput<typeof openIn>;

/**
 * Plain entries and not a schema, so that cast and crew can each spread them and add a field of
 * their own.
 */
const credit = { id, ...texts('name', 'photo') };

/**
 * `trailer` occurs twice, inside `title` and beside it. `trailer_source` and `trailer_pending`
 * stand next to the outer one.
 */
const titlePage = v.object({
  title: maybe(
    v.object({
      ...maybeNumbers('rating', 'votes', 'runtime'),
      ...texts('certification', 'language', 'country', 'network', 'status', 'released', 'tagline', 'trailer', 'url'),
      ids: titleIds,
    }),
  ),
  ratings: list(rating),
  cast: list(v.object({ ...credit, character: text })),
  crew: list(v.object({ ...credit, job: text })),
  related: list(watchItem),
  next_episode: maybe(v.object({ season: number, number, ...texts('first_aired', 'title') })),
  /** `trailer_source` is "youtube_search" where the trailer was only found by its name. */
  ...texts('trailer', 'trailer_source'),
  /** The server still looks for a trailer. */
  trailer_pending: flag,
  open_in: list(openIn),
});
export type WatchTitlePage = v.InferOutput<typeof titlePage>;

/** All about a title, or about one episode of it. */
export const fetchWatchTitle = (
  kind: string,
  id: Id,
  episode?: { season: number; number: number },
  signal?: AbortSignal,
) =>
  get(withQuery('/watch/title', { kind, id, season: episode?.season, episode: episode?.number }), titlePage, {
    ...slow,
    signal,
  });

/**
 * A missing `watched` differs from false, so a plain falsy test would count unknown episodes as
 * unwatched.
 */
const episode = v.object({
  season: number,
  number,
  ...texts('title', 'first_aired', 'overview'),
  /** Absent if the server doesn't know. */
  watched: maybe(v.boolean()),
  ids: titleIds,
});
export type WatchEpisode = v.InferOutput<typeof episode>;

export const fetchWatchSeason = (id: Id, season: number, signal?: AbortSignal) =>
  get(withQuery('/watch/season', { id, season }), v.object({ episodes: list(episode) }), { ...slow, signal });

/**
 * Holds counts only; the episodes themselves come from `fetchWatchSeason`.
 */
const season = v.object({ number, aired: number, completed: number });
/** The user's progress in a season of a show. */
export type SeasonProgress = v.InferOutput<typeof season>;

export const fetchWatchShow = (id: Id, signal?: AbortSignal) =>
  get(withQuery('/watch/show', { id }), v.object({ seasons: list(season) }), { ...slow, signal });

/**
 * If either part is missing or malformed beyond what `list` accepts, both become empty, so the
 * rest of a person's page still parses. The same two arrays serve each fallback, so don't change
 * them in place.
 */
const credits = v.fallback(v.object({ cast: list(watchItem), crew: list(watchItem) }), { cast: [], crew: [] });

const personPage = v.object({
  person: maybe(
    v.object({
      ...texts('name', 'photo', 'known_for', 'birthday', 'death', 'birthplace', 'biography', 'url'),
      known_titles: list(v.string()),
    }),
  ),
  movies: credits,
  shows: credits,
});
export type WatchPersonPage = v.InferOutput<typeof personPage>;

export const fetchWatchPerson = (id: Id, signal?: AbortSignal) =>
  get(withQuery('/watch/person', { id }), personPage, { ...slow, signal });

const freeFilm = v.object({
  id,
  ...texts('url', 'page'),
  subtitles: list(v.object({ name: v.string(), ...texts('lang', 'label') })),
});
export type FreeFilmFile = v.InferOutput<typeof freeFilm>;

/** The file of a free film, by its number or else by its name. */
export const fetchFreeFilmFile = (
  { id, title, year }: { id?: Id; title?: string; year?: number },
  signal?: AbortSignal,
) => get(withQuery('/watch/free/file', id ? { id } : { title, year }), freeFilm, { ...slow, signal });

/**
 * Needs a film's `id` and a subtitle's `name`. For a film known only by its title,
 * `fetchFreeFilmFile` has to come first, as its answer holds both.
 */
export const fetchFreeFilmSubtitles = (id: Id, name: string, signal?: AbortSignal) =>
  get(withQuery('/watch/free/subtitles', { id, name }), v.object(texts('vtt', 'lang', 'label')), { ...slow, signal });
