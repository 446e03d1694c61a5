/*
 * Holds the pure rules behind the podcast views: which rows match the typed words, how pages join,
 * what a follow does to a list and how a show's facts read. showKey is the shared identity, used
 * both for joining pages and for finding the followed show. None of the functions changes its
 * arguments; each returns new values that the views can store.
 */
import type { PodcastBrowsePage, PodcastEpisode, PodcastShow, PodcastShowPage } from '~/core/api/media/podcasts';
import type { Translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { withNew } from '~/media/ui/lists/pages';
import { textFilter } from '~/media/ui/lists/search';
import { catalogDate } from '~/media/ui/times';

export const showKey = ({ id, itunes, feed }: PodcastShow) => String(id ?? itunes ?? feed);

/**
 * Matches by title and author only, not by genre or description.
 */
export const matchingShows = textFilter(({ title, author }: PodcastShow) => [title, author]);
export const matchingEpisodes = textFilter(({ title, show }: PodcastEpisode) => [title, show]);

/**
 * The url is also the row key in EpisodeRows, so an episode repeated by the next page must not be
 * added twice.
 */
const withNewEpisodes = (shown: PodcastEpisode[], next: PodcastEpisode[]) => withNew(shown, next, ({ url }) => url);

/**
 * `next` is spread first, so everything but the joined rows comes from the newest answer.
 */
export const appendBrowsePage = (shown: PodcastBrowsePage, next: PodcastBrowsePage): PodcastBrowsePage => ({
  ...next,
  items: withNew(shown.items, next.items, showKey),
  episodes: withNewEpisodes(shown.episodes, next.episodes),
});

/**
 * Keeps the show of the first answer, so loading more episodes does not alter the head of the
 * page.
 */
export const appendShowPage = (shown: PodcastShowPage, next: PodcastShowPage): PodcastShowPage => ({
  ...next,
  show: shown.show,
  episodes: withNewEpisodes(shown.episodes, next.episodes),
});

/** A list's shows after one was followed or unfollowed. The list "following" loses an unfollowed one. */
export function afterFollow(shows: PodcastShow[], list: string, show: PodcastShow, following: boolean): PodcastShow[] {
  // Compares by key because the row may have been copied since the show was opened.
  const isOther = (one: PodcastShow) => showKey(one) !== showKey(show);
  if (list !== 'following') return shows.map((one) => (isOther(one) ? one : { ...one, following }));
  const others = shows.filter(isOther);
  // A show followed again returns at the front: unfollowing B in [A, B, C] leaves [A, C], and
  // following it once more gives [B, A, C].
  return following ? [{ ...show, following }, ...others] : others;
}

function rhythm(t: Translate, days: number | undefined): string {
  // Covers 0 as well as a missing value. From there up to 1.5 days reads as daily, up to 9 as
  // weekly, and 9.6 as every 10 days.
  if (!days) return '';
  if (days <= 1.5) return t('media.podcastDaily');
  return days <= 9 ? t('media.podcastWeekly') : t('media.podcastEveryDays', { n: Math.round(days) });
}

/** How many episodes a show has, how often one comes, and when the last did. */
export const showFacts = (t: Translate, show: { episodes?: number; every_days?: number; last_episode?: string }) =>
  dotted(
    t('media.podcastEpisodeCount', { n: show.episodes ?? 0 }),
    rhythm(t, show.every_days),
    show.last_episode && t('media.podcastLast', { when: catalogDate(show.last_episode) }),
  );
