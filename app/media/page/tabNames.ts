import type { TextKey } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

export const tabNames = ['now', 'music', 'podcast', 'book', 'chats', 'practice', 'watch'] as const;
export type MediaTab = (typeof tabNames)[number];

export const watchKinds = ['movie', 'tv'] as const;
export type WatchKind = (typeof watchKinds)[number];

export type LibraryKind = 'music' | 'book' | 'podcast';

export const isLibraryKind = (name: string): name is LibraryKind => ['music', 'book', 'podcast'].includes(name);

/** A tab, and for the watch tab the kind that its name asks for. */
export interface TabTarget {
  tab: MediaTab;
  watchKind?: WatchKind;
}

const aliases: Record<string, TabTarget> = {
  queue: { tab: 'now' },
  movies: { tab: 'watch', watchKind: 'movie' },
  shows: { tab: 'watch', watchKind: 'tv' },
};

/** Resolves a tab's name or one of its aliases. */
export function mediaTabOf(name: string): TabTarget | undefined {
  const tab = tabNames.find((known) => known === name);
  return tab ? { tab } : own(aliases, name);
}

/** The kinds that the search across all media groups its results by. */
export const searchAllKinds = ['music', 'book', 'podcast', 'practice', 'movie', 'tv', 'person'] as const;
export type SearchKind = (typeof searchAllKinds)[number];

/** What the lists of each kind are called. */
export const kindLabels: Record<SearchKind | 'chats', TextKey> = {
  music: 'media.kindMusic',
  book: 'media.kindBooks',
  podcast: 'media.kindPodcasts',
  practice: 'media.practice',
  movie: 'media.watchMovies',
  tv: 'media.watchShows',
  person: 'media.watchPeople',
  chats: 'media.kindChats',
};

/** The list that shows all results of a kind. */
export function listOfKind(kind: SearchKind): TabTarget {
  if (kind === 'tv') return { tab: 'watch', watchKind: 'tv' };
  return kind === 'movie' || kind === 'person' ? { tab: 'watch', watchKind: 'movie' } : { tab: kind };
}

/** Whether the tabs that a server may lack are there; undefined while that is not known. */
export type TabAvailability = Partial<Record<MediaTab, boolean>>;

export const canShow = (tab: MediaTab, available: TabAvailability) => !(tab in available) || available[tab] === true;
