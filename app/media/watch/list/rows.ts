import type { WatchDiscoverPage, WatchItem } from '~/core/api/watch/watch';
import { groupBy, highestFirst } from '~/lib/data/lists';
import { byId, withNew } from '~/media/ui/lists/pages';
import { textFilter } from '~/media/ui/lists/search';
import { mainTitle } from '~/media/watch/watchItems';
import type { WatchSort } from './vocabulary';

/** The items whose title or show contains the text. */
export const matchingTitles = textFilter(({ title, show }: WatchItem) => [title, show]);

export const ofGenre = (items: WatchItem[], genre: string) =>
  genre ? items.filter(({ genres }) => genres.includes(genre)) : items;

const byTitle = (one: WatchItem, other: WatchItem) =>
  mainTitle(one).localeCompare(mainTitle(other)) ||
  (one.season ?? 0) - (other.season ?? 0) ||
  (one.number ?? 0) - (other.number ?? 0);

export function sortTitles(items: WatchItem[], sort: WatchSort): WatchItem[] {
  if (sort === 'az') return items.toSorted(byTitle);
  return sort === 'rating' || sort === 'year' ? highestFirst(items, (item) => item[sort] ?? 0) : items;
}

/** A line of the user's own list: the head of a show's group, or a title. */
export type OwnLine = { show: string; count: number; open: boolean } | { item: WatchItem; grouped: boolean };

export function ownLines(items: WatchItem[], sort: WatchSort, folded: string[]): OwnLine[] {
  if (sort !== 'show') return items.map((item) => ({ item, grouped: false }));
  return [...groupBy(items, mainTitle)].flatMap(([show, rows]) => {
    const open = !folded.includes(show);
    return [{ show, count: rows.length, open }, ...(open ? rows.map((item) => ({ item, grouped: true })) : [])];
  });
}

/** Appends the next page of a discover list. What the first page said of genres and filters stays. */
export const withNextPage = (shown: WatchDiscoverPage, next: WatchDiscoverPage): WatchDiscoverPage => ({
  ...shown,
  items: withNew(shown.items, next.items, byId),
});
