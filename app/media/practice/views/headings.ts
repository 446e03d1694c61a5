import type { PracticeItem } from '~/core/api/media/practice';
import { formatLocale, type TextKey, type Translate } from '~/i18n/runtime';
import { groupBy, highestFirst } from '~/lib/data/lists';
import { dotted } from '~/lib/text';
import { textFilter } from '~/media/ui/lists/search';
import { minutesText } from '~/media/ui/times';
import type { StyleGroup } from './styleTree';

/** A teacher, a style or a body area, with its practices. */
export type Heading = Pick<StyleGroup, 'name' | 'practices' | 'total' | 'last'>;

export const headingSortLabels = {
  tree: 'media.practiceSortTree',
  count: 'media.practiceSortCount',
  az: 'media.practiceSortAz',
  recent: 'media.listRecent',
} satisfies Record<string, TextKey>;
export type HeadingSort = keyof typeof headingSortLabels;

/** The headings that practices name, in the order in which they first appear. */
function headingsBy(items: PracticeItem[], namesOf: (item: PracticeItem) => string[]): Heading[] {
  const pairs = items.flatMap((item) => [...new Set(namesOf(item))].filter(Boolean).map((name) => ({ name, item })));
  return [...groupBy(pairs, ({ name }) => name)].map(([name, found]) => {
    const practices = found.map(({ item }) => item);
    const total = practices.reduce((sum, { duration_s = 0 }) => sum + duration_s, 0);
    const last = practices.reduce((latest, { last_played = 0 }) => Math.max(latest, last_played), 0);
    return { name, practices, total, last };
  });
}

/** "Tree" keeps the given order, and so do the ties of the other sorts. */
export function sortHeadings<H extends Heading>(headings: H[], sort: HeadingSort): H[] {
  const count = ({ practices }: H) => practices.length;
  if (sort === 'az') return headings.toSorted((one, other) => one.name.localeCompare(other.name, formatLocale()));
  if (sort === 'recent') return highestFirst(headings, ({ last }) => last, count);
  return sort === 'count' ? highestFirst(headings, count) : headings;
}

/** The teachers, by name. */
export const teacherHeadings = (items: PracticeItem[]) =>
  sortHeadings(
    headingsBy(items, ({ teacher }) => [teacher.trim()]),
    'az',
  );

export function bodyHeadings(items: PracticeItem[], headToToe: string[], sort: HeadingSort): Heading[] {
  const areas = headingsBy(items, ({ body }) => body);
  const placeOf = ({ name }: Heading) => (headToToe.includes(name) ? headToToe.indexOf(name) : headToToe.length);
  return sort === 'tree' ? areas.sort((one, other) => placeOf(one) - placeOf(other)) : sortHeadings(areas, sort);
}

const named = textFilter(({ name }: Heading) => [name]);
export const nameMatches = (heading: Heading, query: string) => named([heading], query).length > 0;

const styleMatches = (group: StyleGroup, query: string): boolean =>
  group.practices.length > 0 &&
  (nameMatches(group, query) || [...group.kids.values()].some((kid) => styleMatches(kid, query)));

/** The styles of one level that have practices, and whose name or one below it holds the text. */
export const shownStyles = (level: Map<string, StyleGroup>, query: string, sort: HeadingSort) =>
  sortHeadings(
    [...level.values()].filter((group) => styleMatches(group, query)),
    sort,
  );

export const styleKey = ({ path }: StyleGroup) => JSON.stringify(path);

interface TreeOptions {
  query: string;
  sort: HeadingSort;
  /** The `styleKey`s of the groups that the user has unfolded. A search unfolds all. */
  unfolded: string[];
}

/** The rows of the style tree, each followed by those unfolded under it. */
export function styleRows(
  groups: StyleGroup[],
  options: TreeOptions,
): { group: StyleGroup; kids: number; open: boolean }[] {
  const { query, sort, unfolded } = options;
  return groups.flatMap((group) => {
    const kids = shownStyles(group.kids, query, sort);
    const open = query.trim() !== '' || unfolded.includes(styleKey(group));
    return [{ group, kids: kids.length, open }, ...(open ? styleRows(kids, options) : [])];
  });
}

/** "3 saved · 1 h 5 min". */
export const savedText = (t: Translate, { practices, total }: Heading) =>
  dotted(t('media.practiceTeacherSaved', { n: practices.length }), minutesText(t, total));

/** The five commonest values, each with its count. Nearly every practice is "Guided", so that says nothing. */
export function commonestChips(values: string[]): string[] {
  const counted = groupBy(
    values.filter((value) => value && value !== 'Guided'),
    String,
  );
  return highestFirst([...counted], ([, all]) => all.length)
    .slice(0, 5)
    .map(([value, all]) => `${value} ${all.length}`);
}

export const latestFirst = (practices: PracticeItem[]) =>
  highestFirst(
    practices,
    ({ last_played = 0 }) => last_played,
    ({ added = 0 }) => added,
  );
