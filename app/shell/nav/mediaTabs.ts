import type { TextKey } from '~/i18n/runtime';

/** The lists of the media page that the menu leads to. */
export const mediaTabs = ['now', 'music', 'podcast', 'book', 'practice', 'watch', 'movies', 'shows'] as const;
export type MediaTab = (typeof mediaTabs)[number];

export const mediaTabLabels: Record<MediaTab, TextKey> = {
  now: 'media.title',
  music: 'media.kindMusic',
  podcast: 'media.kindPodcasts',
  book: 'media.kindBooks',
  practice: 'media.practice',
  watch: 'media.watch',
  movies: 'media.watchMovies',
  shows: 'media.watchShows',
};

/** The tabs that belong to Watch. */
export const watchTabs = ['watch', 'movies', 'shows'] as const satisfies MediaTab[];
