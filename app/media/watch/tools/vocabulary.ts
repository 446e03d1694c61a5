import type { WatchListEntry } from '~/core/api/media/watch';
import type { TextKey } from '~/i18n/runtime';
import type { WatchKind } from '~/media/page/tabNames';

export const ownListLabels = {
  recent: 'media.watchRecent',
  next: 'media.watchNext',
  watchlist: 'media.watchWatchlist',
} satisfies Record<string, TextKey>;
export type OwnList = keyof typeof ownListLabels;

export const watchSortLabels = {
  show: 'media.watchSortShow',
  listed: 'media.watchSortListed',
  rating: 'media.watchSortRating',
  year: 'media.watchSortYear',
  az: 'media.watchSortAz',
} satisfies Record<string, TextKey>;
export type WatchSort = keyof typeof watchSortLabels;

export const discoverSorts: WatchSort[] = ['listed', 'rating', 'year', 'az'];

/** The discover lists, in the order of the menu. */
const discoverListLabels = {
  trending: 'media.watchTrending',
  popular: 'media.watchPopular',
  recommended: 'media.watchRecommended',
  anticipated: 'media.watchAnticipated',
  watched_week: 'media.watchWatchedWeek',
  watched_month: 'media.watchWatchedMonth',
  watched_all: 'media.watchWatchedAll',
  played: 'media.watchPlayed',
  collected: 'media.watchCollected',
  boxoffice: 'media.watchBoxOffice',
} satisfies Record<string, TextKey>;
type DiscoverList = keyof typeof discoverListLabels;

export const discoverLists = Object.keys(discoverListLabels) as DiscoverList[];

export const discoverListLabel = (kind: WatchKind, list: DiscoverList): TextKey =>
  list === 'anticipated' && kind === 'movie' ? 'media.watchComingSoon' : discoverListLabels[list];

/** The discover lists that the server has named; the first four until it has. */
export function offeredDiscoverLists(named: string[]): DiscoverList[] {
  const offered = discoverLists.filter((list) => named.includes(list));
  return offered.length > 0 ? offered : discoverLists.slice(0, 4);
}

interface KindWords {
  lists: [OwnList, ...OwnList[]];
  /** The first is the default. */
  sorts: [WatchSort, ...WatchSort[]];
  add: TextKey;
  find: TextKey;
  findHint: TextKey;
  calendar: TextKey;
}

/** What differs between movies and shows. */
export const kindWords: Record<WatchKind, KindWords> = {
  movie: {
    lists: ['recent', 'watchlist'],
    sorts: ['listed', 'az'],
    add: 'media.watchAddMovie',
    find: 'media.watchFindMovie',
    findHint: 'media.watchFindMovieHint',
    calendar: 'media.watchCalendarMovie',
  },
  tv: {
    lists: ['recent', 'next', 'watchlist'],
    sorts: ['show', 'listed', 'az'],
    add: 'media.watchAddShow',
    find: 'media.watchFindShow',
    findHint: 'media.watchFindShowHint',
    calendar: 'media.watchCalendarTv',
  },
};

/** The user's own lists that the server has named, in its order; all of the kind's when it names none. */
export function offeredOwnLists(kind: WatchKind, named: string[] = []): OwnList[] {
  const allowed = kindWords[kind].lists;
  const offered = named.flatMap((name) => allowed.filter((list) => list === name));
  return offered.length > 0 ? offered : allowed;
}

export const listSets = ['trending', 'popular', 'mine'] as const;
type ListSet = (typeof listSets)[number];

export const listSetLabels: Record<ListSet, TextKey> = {
  trending: 'media.watchListsTrending',
  popular: 'media.watchListsPopular',
  mine: 'media.watchListsMine',
};

/** What is browsed: a set of lists, the titles of one list, or the release calendar. */
export type BrowseMode =
  { name: 'lists'; which: ListSet } | { name: 'list'; list: WatchListEntry; from: ListSet } | { name: 'calendar' };
