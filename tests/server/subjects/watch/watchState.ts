/*
 * Holds the state of the movies and shows, and the functions that look titles up, turn them into
 * items and apply writes. Titles and episodes share the `watched` map, so their ids must not
 * overlap. An item is built anew from a title and the marks of the moment; the title itself is
 * never changed.
 */
import { HttpError, type Json } from '../../http/answers';
import type { StandIn } from '../../StandIn';
import { coverUrl } from '../music/musicState';
import type { Title } from './sampleTitles';

/**
 * A function, so that each call gives maps of its own and no marks leak from one state to another.
 */
export const emptyWatch = () => ({
  titles: [] as Title[],
  /** When a movie or an episode was watched, and when a title was put on the watchlist; in ms, by Trakt id. */
  watched: new Map<number, number>(),
  watchlist: new Map<number, number>(),
  /** Every title page says that its trailer is still being looked for. */
  trailerPending: false,
});

export type Watch = ReturnType<typeof emptyWatch>;

export const slugOf = (name: string) => name.toLowerCase().replace(/\W+/g, '-');

/**
 * Season 2, episode 3 of show 201 becomes 2010203. Ids stay distinct as long as seasons and
 * episodes stay below 100.
 */
const episodeId = (show: Title, season: number, number: number) => show.id * 10_000 + season * 100 + number;

export const episodesOf = (show: Title) =>
  (show.seasons ?? []).flatMap((names, seasonAt) =>
    names.map((title, at) => ({
      id: episodeId(show, seasonAt + 1, at + 1),
      season: seasonAt + 1,
      number: at + 1,
      title,
    })),
  );

export type Episode = ReturnType<typeof episodesOf>[number];

/**
 * No time gives undefined, and JSON then leaves the field out.
 */
export const isoTime = (ms: number | undefined) => (ms ? new Date(ms).toISOString() : undefined);
export const daysFromNow = (days: number) => Date.now() + days * 86_400_000;

/**
 * Title 104 is found by "104", by "tmdb:104" and by its slug; if two share a slug, the first wins.
 */
export function findTitle({ titles }: Watch, id: string | null): Title {
  const title = titles.find((one) => [String(one.id), `tmdb:${one.id}`, slugOf(one.title)].includes(id ?? ''));
  if (!title) throw new HttpError(404, 'no such title');
  return title;
}

/**
 * Requests say "tv" where titles say "show"; anything else, null included, means movies.
 */
export const ofKind = ({ titles }: Watch, kind: string | null) =>
  titles.filter((title) => title.kind === (kind === 'tv' ? 'show' : 'movie'));

/**
 * Takes `seasons` and `free` out, so that the raw values don't reach the answer. A movie's runtime
 * lies between 84 and 128 minutes: id 102 gives 84 + 714 % 45 = 123.
 */
export function titleItem({ watched, watchlist }: Watch, server: StandIn, { seasons, free, ...title }: Title) {
  const { id } = title;
  const slug = slugOf(title.title);
  return {
    ...title,
    ids: { trakt: id, slug, tmdb: id },
    runtime: seasons ? 45 : 84 + ((id * 7) % 45),
    poster: coverUrl(server, title.title),
    url: `https://titles.example/${slug}`,
    free: free ? { id: slug } : undefined,
    watched: watched.has(id),
    watched_at: isoTime(watched.get(id)),
    on_watchlist: watchlist.has(id),
    listed_at: isoTime(watchlist.get(id)),
  };
}

/**
 * The order of the spreads matters: the episode's id and title replace the show's, while the
 * poster and watchlist marks remain the show's.
 */
export function episodeItem(state: Watch, server: StandIn, show: Title, episode: Episode) {
  const item = titleItem(state, server, show);
  const watchedAt = state.watched.get(episode.id);
  return {
    ...item,
    ...episode,
    kind: 'episode',
    show: show.title,
    show_ids: item.ids,
    ids: { trakt: episode.id },
    watched: watchedAt !== undefined,
    watched_at: isoTime(watchedAt),
  };
}

const opposites: Record<string, string> = {
  watched: 'unwatched',
  unwatched: 'watched',
  watchlist: 'unwatchlist',
  unwatchlist: 'watchlist',
};

/** Applies a write, and answers with the write that undoes it. */
export function applyWrite(state: Watch, body: Json): Json {
  const action = String(body.action);
  const id = Number((body.ids as Json | undefined)?.trakt);
  // The id may be a title's or an episode's. A missing one becomes NaN, which equals nothing, and
  // is answered with `not_found`.
  const title = state.titles.find((one) => one.id === id || episodesOf(one).some((episode) => episode.id === id));
  if (!opposites[action]) throw new HttpError(400, `unknown action: ${action}`);
  if (!title) return { not_found: true };
  const season = episodesOf(title).filter((episode) => episode.season === body.season);
  const marks = action.endsWith('watchlist') ? state.watchlist : state.watched;
  // A season marks each of its episodes but not the show; other writes mark just the id they name.
  for (const marked of body.kind === 'season' ? season.map((episode) => episode.id) : [id]) {
    if (action.startsWith('un')) marks.delete(marked);
    else marks.set(marked, Date.now());
  }
  return { undo: { ...body, action: opposites[action] } };
}
