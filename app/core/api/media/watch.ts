import * as v from 'valibot';
import { type ChangeOptions, filled, get, post, save, slow, whereShown, withQuery } from '~/core/net/call';
import { changesOver } from '~/core/net/routing/changesOver';
import { serviceServer, shownServer } from '~/core/net/routing/serviceServers';
import {
  flag,
  flags,
  given,
  type Id,
  id,
  list,
  maybe,
  maybeNumbers,
  number,
  text,
  texts,
  unlessFalse,
} from '~/lib/data/fields';

/** The numbers of a title in the catalogues that know it. */
export const titleIds = v.fallback(v.object(v.entriesFromList(['trakt', 'slug', 'tmdb', 'imdb'], maybe(id))), {});
export type TitleIds = v.InferOutput<typeof titleIds>;

export const watchItem = v.object({
  id,
  /** "movie", "show" or "episode". */
  kind: text,
  ...texts('title', 'show', 'poster', 'overview', 'url', 'role'),
  ...texts('listed_at', 'watched_at', 'first_aired', 'released'),
  ...maybeNumbers('year', 'season', 'number', 'runtime', 'left', 'plays', 'rating'),
  ids: titleIds,
  /** Of an episode: the ids of its show. */
  show_ids: titleIds,
  genres: list(v.string()),
  ...flags('on_watchlist', 'watched'),
  /** A copy that may be watched freely. */
  free: maybe(v.object({ id })),
});

/** A movie, a show or an episode. */
export type WatchItem = v.InferOutput<typeof watchItem>;

const ownList = v.object({
  items: list(watchItem),
  genres: list(v.string()),
  /** The lists that the server offers. */
  lists: list(v.string()),
  /** `reason` says why there is nothing to show. */
  ...texts('kind', 'list', 'reason'),
  ...flags('by_service', 'free_films', 'tmdb'),
});

/** One of the user's own lists: the watch history, the watchlist or the next episodes. */
export type WatchOwnList = v.InferOutput<typeof ownList>;

export const fetchWatchList = (kind: string, list: string, signal?: AbortSignal) =>
  get(withQuery('/watch', { kind, list }), ownList, { ...slow, signal });

/** A write. `kind` is "movie", "show", "season" or "episode", where reads say "tv" for a show. */
export interface WatchAction {
  action: string;
  kind: string;
  ids: TitleIds;
  season?: number;
}

const written = v.object({
  /** The catalogue does not know the title. */
  not_found: given,
  /** The action that undoes the change. */
  undo: maybe(v.custom<WatchAction>((value) => typeof value === 'object' && value !== null)),
});

/** Marks a title as watched, or puts it on the watchlist or off it. */
export const sendWatchAction = (body: WatchAction) => post('/watch', body, written, { ...slow, ...whereShown });

export const searchWatch = (kind: string, query: string, signal?: AbortSignal) =>
  get(withQuery('/watch/search', { kind, query }), v.object({ items: list(watchItem) }), { ...slow, signal });

const personFound = v.object({ id, ...texts('name', 'photo', 'known_for') });

const watchList = v.object({
  id,
  ...texts('name', 'user'),
  ...maybeNumbers('item_count', 'likes'),
  /** It is the user's own. */
  mine: flag,
});
export type WatchListEntry = v.InferOutput<typeof watchList>;

const foundAll = v.object({
  movies: list(watchItem),
  shows: list(watchItem),
  people: list(personFound),
  lists: list(watchList),
});
export type WatchSearchResults = v.InferOutput<typeof foundAll>;

export const searchWatchAll = (query: string, signal?: AbortSignal) =>
  get(withQuery('/watch/search', { kind: 'all', query }), foundAll, { ...slow, signal });

const paged = { page: number, more: flag };

const choice = v.object({ value: v.string(), label: text });

const discoverPage = v.object({
  items: list(watchItem),
  ...paged,
  genres: list(v.object({ slug: v.string(), name: text })),
  filters: list(v.object({ id: v.string(), label: text, options: list(choice) })),
  lists: list(v.string()),
  services: list(v.object({ id, ...texts('name', 'logo') })),
  signed_in: unlessFalse,
  hide_watched: flag,
  attribution: text,
});
export type WatchDiscoverPage = v.InferOutput<typeof discoverPage>;

interface DiscoverOptions {
  page?: number;
  hideWatched?: boolean;
  genre?: string;
  /** One year, or two joined by a hyphen. */
  year?: string;
}

const pageQuery = ({ page = 1, hideWatched = true }: DiscoverOptions) => ({ page, hide_watched: hideWatched ? 1 : 0 });

/** Films that are free to watch. */
export const fetchFreeFilms = (options: DiscoverOptions & { q?: string } = {}, signal?: AbortSignal) => {
  const { q, genre, year } = options;
  const query = { list: 'popular', ...pageQuery(options), ...filled({ q, genre, year }) };
  return get(withQuery('/watch/free', query), discoverPage, { ...slow, signal });
};

export const discoverWatch = (
  kind: string,
  list: string,
  options: DiscoverOptions & { service?: Id; filters?: Record<string, string> } = {},
  signal?: AbortSignal,
) => {
  const { genre, year, service, filters } = options;
  const query = { kind, list, ...pageQuery(options), ...filled({ genre, year, service, ...filters }) };
  return get(withQuery('/watch/discover', query), discoverPage, { ...slow, signal });
};

export const fetchWatchLists = (which: string, page = 1, signal?: AbortSignal) =>
  get(withQuery('/watch/lists', { which, page }), v.object({ lists: list(watchList), ...paged }), { ...slow, signal });

export const fetchWatchListItems = (id: Id, mine: boolean, page = 1, signal?: AbortSignal) => {
  const path = withQuery('/watch/list', { id, mine: mine ? 1 : 0, page });
  return get(path, v.object({ items: list(watchItem), ...paged }), { ...slow, signal });
};

/** What comes out soon of the user's movies or shows. */
export const fetchWatchCalendar = (kind: string, signal?: AbortSignal) =>
  get(withQuery('/watch/calendar', { kind }), v.object({ items: list(watchItem) }), { ...slow, signal });

const app = v.object({ id: v.string(), ...texts('label', 'mode'), on: flag, modes: list(v.string()) });

const addon = v.object({
  id,
  /** `install` adds it to its app; `web` is the fallback when that app doesn't open. */
  ...texts('name', 'address', 'install', 'web'),
});

const watchSettings = v.object({
  open_in: list(app),
  addons: list(addon),
  suggested: list(v.object({ address: v.string(), name: text, note: text })),
});

/** Which apps open a title, and what is added to them. */
export type WatchSettings = v.InferOutput<typeof watchSettings>;

const path = '/watch/settings';

const settingsChanges = changesOver<WatchSettings>();

export const fetchWatchSettings = (signal?: AbortSignal) =>
  settingsChanges.readOver(serviceServer(path), () => get(path, watchSettings, signal));

async function change(
  body: object,
  withChange?: (now: WatchSettings) => WatchSettings,
  send = save,
  options: ChangeOptions = whereShown,
): Promise<WatchSettings> {
  const server = shownServer(path);
  const answer = await send(path, body, watchSettings, options);
  if (withChange) settingsChanges.note(server, withChange);
  return answer.open_in.length ? answer : fetchWatchSettings();
}

type App = WatchSettings['open_in'][number];

const withApp = (id: string, fields: Partial<App>) => (now: WatchSettings) => ({
  ...now,
  open_in: now.open_in.map((app) => (app.id === id ? { ...app, ...fields } : app)),
});

export const setWatchOpenIn = (id: string, on: boolean) => change({ open_in: { [id]: on } }, withApp(id, { on }));
export const setWatchOpenInMode = (id: string, mode: string) =>
  change({ open_in_mode: { [id]: mode } }, withApp(id, { mode }));
export const addWatchAddon = (address: string) =>
  change({ addons: { add: address } }, undefined, post, { ...slow, ...whereShown });
export const removeWatchAddon = (id: Id) =>
  change(
    { addons: { remove: id } },
    (now) => ({ ...now, addons: now.addons.filter((addon) => addon.id !== id) }),
    post,
  );
