import * as v from 'valibot';
import { filled, get, post, quickChange, rawAnswer, slowRead, whereShown, withQuery } from '~/core/api/call';
import { flag, type Id, id, list, maybe, maybeNumbers, number, text, texts } from '~/lib/data/fields';

const show = v.object({
  id: maybe(id),
  ...texts('title', 'author', 'genre', 'art', 'feed'),
  ...v.entriesFromList(['itunes', 'genre_id'], maybe(id)),
  following: flag,
});
export type PodcastShow = v.InferOutput<typeof show>;

const episode = v.object({
  url: v.string(),
  ...texts('title', 'show', 'feed', 'published', 'description'),
  duration_s: maybe(v.number()),
});
export type PodcastEpisode = v.InferOutput<typeof episode>;

const browsePage = v.object({
  items: list(show),
  episodes: list(episode),
  page: number,
  more: flag,
  genres: list(v.object({ id, name: text })),
});
export type PodcastBrowsePage = v.InferOutput<typeof browsePage>;

export const discoverPodcasts = (
  list: string,
  { page = 1, q, genre }: { page?: number; q?: string; genre?: Id } = {},
  signal?: AbortSignal,
) => get(withQuery('/podcasts/discover', { list, page, ...filled({ q, genre }) }), browsePage, slowRead(signal));

const showPage = v.object({
  show: maybe(
    v.object({
      ...show.entries,
      ...texts('description', 'link', 'last_episode'),
      categories: list(v.string()),
      /** The episode count, and the days between episodes. */
      ...maybeNumbers('episodes', 'every_days'),
    }),
  ),
  episodes: list(episode),
  page: number,
  more: flag,
});
export type PodcastShowPage = v.InferOutput<typeof showPage>;

interface ShowOptions {
  itunes?: Id;
  feed?: string;
  q?: string;
  page?: number;
}

/** A show with a page of its episodes, by its directory number or else by its feed. */
export const fetchPodcastShow = ({ itunes, feed = '', q, page = 1 }: ShowOptions, signal?: AbortSignal) => {
  const which = itunes ? { itunes } : { feed };
  return get(
    withQuery('/podcasts/show', { ...which, q: q || false, page: page > 1 && page }),
    showPage,
    slowRead(signal),
  );
};

/** Plays an episode, or follows or unfollows a show. */
export const sendPodcastAction = (body: { action: string; feed?: string; [field: string]: unknown }) =>
  post('/podcasts/show', body, rawAnswer, quickChange(whereShown));
