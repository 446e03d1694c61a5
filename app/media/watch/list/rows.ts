import type { WatchDiscoverPage, WatchItem } from '~/core/api/watch/watch';
import { searchFold } from '~/core/sessions/chats/matchWords';
import { groupBy, highestFirst } from '~/lib/data/lists';
import { mainTitle } from '~/media/watch/watchItems';
import type { WatchSort } from './vocabulary';

const foldedTitles = new WeakMap<WatchItem, string>();

function foldedTitle(item: WatchItem): string {
  const folded = foldedTitles.get(item) ?? searchFold(`${item.title}\n${item.show}`);
  foldedTitles.set(item, folded);
  return folded;
}

/** The items whose title or show contains the text. */
export function matchingTitles(items: WatchItem[], query: string): WatchItem[] {
  const wanted = searchFold(query.trim());
  return wanted ? items.filter((item) => foldedTitle(item).includes(wanted)) : items;
}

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

/** Appends the next page of a discover list. Lists shift between two requests, so a title may come twice. */
export function withNextPage(shown: WatchDiscoverPage, next: WatchDiscoverPage): WatchDiscoverPage {
  const ids = new Set(shown.items.map(({ id }) => id));
  const added = next.items.filter(({ id }) => !ids.has(id));
  return { ...shown, page: (shown.page || 1) + 1, more: next.more, items: [...shown.items, ...added] };
}
