import type { PracticeCatalog, PracticeItem } from '~/core/api/media/practice';
import { formatAgo } from '~/i18n/formatAgo';
import type { TextKey, Translate } from '~/i18n/runtime';
import { highestFirst } from '~/lib/data/lists';
import { feedOf, feedPlaceholder, lengthText } from '~/media/practice/practiceItems';
import { textFilter } from '~/media/ui/lists/search';

export const listLabels = {
  all: 'media.practiceShowAll',
  recent: 'media.listRecent',
  most: 'media.listMost',
  unplayed: 'media.practiceListUnplayed',
} satisfies Record<string, TextKey>;
export type ListFilter = keyof typeof listLabels;

export const sortLabels = {
  usual: 'media.practiceSortTree',
  az: 'media.practiceSortAz',
  short: 'media.practiceSortShort',
  long: 'media.practiceSortLong',
} satisfies Record<string, TextKey>;
export type PracticeSort = keyof typeof sortLabels;

const plays = (item: PracticeItem) => item.plays ?? 0;
const lastPlayed = (item: PracticeItem) => item.last_played ?? 0;

/** The practices of a list. "All" ends with a row for each feed that has no episodes yet. */
export function listedPractices({ items, feeds }: PracticeCatalog, filter: ListFilter): PracticeItem[] {
  if (filter === 'unplayed') return items.filter((item) => !plays(item));
  if (filter === 'recent') return highestFirst(items.filter(plays), lastPlayed);
  if (filter === 'most') return highestFirst(items.filter(plays), plays, lastPlayed);
  const filled = new Set(items.map((item) => feedOf(feeds, item)));
  return [...items, ...feeds.filter((feed) => !filled.has(feed)).map(feedPlaceholder)];
}

export const matchingPractices = textFilter(({ title, teacher, show, style }: PracticeItem) => [
  title,
  teacher,
  show,
  style,
]);

/** Practices of unknown length come last in both orders by length. */
export function sortPractices(items: PracticeItem[], sort: PracticeSort): PracticeItem[] {
  if (sort === 'usual') return items;
  if (sort === 'az') return items.toSorted((one, other) => one.title.localeCompare(other.title));
  const sign = sort === 'long' ? 1 : -1;
  return highestFirst(items, ({ duration_s }) => (duration_s ? sign * duration_s : Number.NEGATIVE_INFINITY));
}

/** The figure that a row shows, which is the one its list is ordered by. `now` is in seconds. */
export function timeText(t: Translate, item: PracticeItem, filter: ListFilter, now: number): string {
  if (filter === 'most' && item.plays) return t('media.plays', { n: item.plays });
  if (filter === 'recent' && item.last_played) return formatAgo(t, now - item.last_played);
  return lengthText(item) || (item.added ? formatAgo(t, now - item.added) : '');
}
