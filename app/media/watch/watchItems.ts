import type { TitleIds, WatchAction, WatchDiscoverPage, WatchItem } from '~/core/api/media/watch';
import { formatItems, formatLocale, type Translate } from '~/i18n/runtime';
import { groupBy, highestFirst } from '~/lib/data/lists';
import { sameFields } from '~/lib/data/records';
import { dotted } from '~/lib/text';
import { withNew } from '~/media/ui/lists/pages';
import { textFilter } from '~/media/ui/lists/search';
import type { WatchSort } from './tools/vocabulary';

type Numbered = { season?: number; number?: number };

/** Tells a title from all others. A row's id is only unique within one answer. */
export const itemKey = ({ kind, id, title }: WatchItem) => `${kind} ${id} ${title}`;

export const isEpisode = ({ kind }: WatchItem) => kind === 'episode';

/** Whether Trakt can be told about this title. */
export const hasIds = (ids: TitleIds) => Object.values(ids).some(Boolean);

/** The show's title for an episode, otherwise the title. */
export const mainTitle = (item: WatchItem) => (isEpisode(item) && item.show) || item.title;

/** The show's ids for an episode, otherwise the title's own. */
export const mainIds = (item: WatchItem) => (isEpisode(item) ? item.show_ids : item.ids);

export const titleWithYear = ({ title, year }: WatchItem) => (year ? `${title} (${year})` : title);

export const firstGenres = ({ genres }: WatchItem) => formatItems(genres.slice(0, 3));

/** "S2 E5". */
export const episodeLabel = (t: Translate, { season = 0, number = 0 }: Numbered) =>
  t('media.watchEpisode', { season: String(season), number: String(number) });

/** "S2 E5 · The Ferry" for an episode; empty for anything else. */
export const episodeLine = (t: Translate, item: WatchItem) =>
  isEpisode(item) ? dotted(episodeLabel(t, item), item.title) : '';

/** What an item is called when it is marked watched. */
export const markedTitle = (t: Translate, item: WatchItem) =>
  isEpisode(item) ? `${mainTitle(item)} ${episodeLabel(t, item)}` : item.title;

/** What the key says with which a title is marked watched. */
export const watchedKeyLabel = (t: Translate, title: string, watched = false) =>
  watched ? t('common.labelled', { label: t('media.watchWatched'), value: title }) : t('media.watchMarkRow', { title });

interface MarkChange {
  item: WatchItem;
  marks: Partial<Pick<WatchItem, 'watched' | 'on_watchlist'>>;
}

/** What a change of some marks did away with. The others may have changed since. */
export const marksBefore = ({ item, marks }: MarkChange): Partial<WatchItem> => sameFields(item, marks);

/** A change to send, and how it shows once it has succeeded. */
export interface WatchWrite {
  action: WatchAction;
  toast: string;
  /** The item whose marks change, and its new marks. */
  changes?: MarkChange;
  /** Sends it, or what undoes it, and shows that in a further list until the list has it. */
  sendIn?: <A>(send: () => Promise<A>, undoes: boolean) => Promise<A>;
}

export const watchedWrite = (t: Translate, item: WatchItem): WatchWrite => ({
  action: { action: 'watched', kind: item.kind, ids: item.ids },
  toast: t('media.watchMarked', { title: markedTitle(t, item) }),
  changes: { item, marks: { watched: true } },
});

/** Puts a title on the watchlist, or takes it off. An episode stands for its show there. */
export const watchlistWrite = (t: Translate, item: WatchItem, on: boolean): WatchWrite => ({
  action: { action: on ? 'watchlist' : 'unwatchlist', kind: isEpisode(item) ? 'show' : item.kind, ids: mainIds(item) },
  toast: t(on ? 'media.watchListed' : 'media.watchUnlisted', { title: mainTitle(item) }),
  changes: { item, marks: { on_watchlist: on } },
});

export const matchingTitles = textFilter((item: WatchItem) => [titleWithYear(item), item.show]);

export const ofGenre = (items: WatchItem[], genre: string) =>
  genre ? items.filter(({ genres }) => genres.includes(genre)) : items;

const byTitle = (one: WatchItem, other: WatchItem) =>
  mainTitle(one).localeCompare(mainTitle(other), formatLocale()) ||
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
  items: withNew(shown.items, next.items, itemKey),
});
