import type { WatchListEntry } from '~/core/api/watch/watch';
import type { TextKey } from '~/i18n/runtime';

export const listSets = ['trending', 'popular', 'mine'] as const;
export type ListSet = (typeof listSets)[number];

export const listSetLabels: Record<ListSet, TextKey> = {
  trending: 'media.watchListsTrending',
  popular: 'media.watchListsPopular',
  mine: 'media.watchListsMine',
};

/** What is browsed: a set of lists, the titles of one list, or the release calendar. */
export type BrowseMode =
  { name: 'lists'; which: ListSet } | { name: 'list'; list: WatchListEntry; from: ListSet } | { name: 'calendar' };
