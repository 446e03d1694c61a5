/*
 * Reads podcast lists and shows from the server, plays episodes, and follows or unfollows shows.
 * First pages of lists and all pages of shows are read through stores of local changes, so that a
 * follow made here can show in later reads. Following posts to the server first and then notes the
 * change under the same keys that the reads use, so the two sides must keep their keys alike.
 */
import * as v from 'valibot';
import { filled, get, post, rawAnswer, slow, whereShown, withQuery } from '~/core/net/call';
import { changesByList } from '~/core/net/routing/changesByList';
import { serviceServer, shownServer } from '~/core/net/routing/serviceServers';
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

/** What was followed here, in the pages of a list and of a show. */
const listChanges = changesByList<PodcastBrowsePage>();
const showChanges = changesByList<PodcastShowPage>();

/**
 * Changes are kept by the name of the list alone, whatever the search or genre.
 */
export const discoverPodcasts = (
  list: string,
  { page = 1, q, genre }: { page?: number; q?: string; genre?: Id } = {},
  signal?: AbortSignal,
) => {
  const path = withQuery('/podcasts/discover', { list, page, ...filled({ q, genre }) });
  const read = () => get(path, browsePage, { ...slow, signal });
  // Later pages skip the local changes. A newly followed show isn't among their items, so it would
  // be put at the top of each of them again.
  return page > 1 ? read() : listChanges.readOver(list, serviceServer('/podcasts'), read);
};

/**
 * Takes over the fields of a list row, so a show from its own page can also be followed and placed
 * in a list.
 */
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
  // The directory number wins if both are given, and the feed is then not sent.
  const which = itunes ? { itunes } : { feed };
  const path = withQuery('/podcasts/show', { ...which, q: q || false, page: page > 1 && page });
  const read = () => get(path, showPage, { ...slow, signal });
  // This key must match one of the names that followPodcast notes, either the number as a text or
  // the feed.
  return showChanges.readOver(String(itunes || feed), serviceServer('/podcasts'), read);
};

/** Plays an episode of a show. */
export const playEpisode = (feed: string, url: string) =>
  post('/podcasts/show', { action: 'play', feed, url }, rawAnswer, { ...slow, ...whereShown });

/** Follows a show, or ends that. */
export async function followPodcast(followed: PodcastShow, following: boolean): Promise<void> {
  const { feed, title, author, art, itunes } = followed;
  const body = following ? { action: 'follow', feed, title, author, art, itunes } : { action: 'unfollow', feed };
  // Chosen once before the request, so the changes are noted for the server that received it, even
  // if another one is shown by the time it answers.
  const server = shownServer('/podcasts');
  // Awaited before anything is noted, so a request that throws leaves the lists and shows as they
  // were.
  await post('/podcasts/show', body, rawAnswer, { ...slow, server });
  listChanges.note('following', server, ({ items, ...page }) => {
    // Shows are compared by feed, since the directory number may be missing.
    const others = items.filter((one) => one.feed !== feed);
    const isListed = others.length < items.length;
    // With A and B listed, following C gives C, A, B; following B changes nothing, which avoids a
    // duplicate; unfollowing A leaves B.
    return { ...page, items: following ? (isListed ? items : [{ ...followed, following }, ...items]) : others };
  });
  // Some lists know the show only by one of them.
  for (const name of [feed, String(itunes)]) {
    // A page without a show stays without one; its episodes and other fields are kept either way.
    showChanges.note(name, server, ({ show, ...page }) => ({ ...page, show: show && { ...show, following } }));
  }
}
