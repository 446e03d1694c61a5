import { isOrgHeading } from '~/core/api/organiser/org';
import { baseName } from '~/core/model/sharedFiles';
import { noteHref, threadPath } from '~/core/net/links/threadLinks';
import { formatLocale, type TextKey } from '~/i18n/runtime';
import { type ListedEntry, shownTitle } from '~/organiser/agenda/orgLists';
import { type OrgConfig, orgDoneStates } from '~/organiser/note/orgConfig';

export const showLabels = { done: 'org.showDone', waiting: 'org.showWaiting', plain: 'org.showPlain' } as const;
type ShowKind = keyof typeof showLabels;
export const showKinds = Object.keys(showLabels) as ShowKind[];

export const sortLabels = {
  file: 'org.sortFile',
  date: 'org.sortDate',
  priority: 'org.sortPriority',
  title: 'org.sortTitle',
  changed: 'org.sortChanged',
} as const;
export type Sort = keyof typeof sortLabels;

export const shownAtFirst: ShowKind[] = ['waiting', 'plain'];

export const isShownAtFirst = (show: ShowKind[]) =>
  showKinds.every((kind) => show.includes(kind) === shownAtFirst.includes(kind));

const waitingStates = ['WAITING', 'SOMEDAY'];
const isSomeday = ({ path }: ListedEntry) => baseName(path) === 'someday.org';

/** Leaves out the kinds that are hidden. A file, and a heading with any other state, is of none and always shows. */
export function shownItems<Item extends ListedEntry>(items: Item[], show: ShowKind[], config: OrgConfig): Item[] {
  const doneStates = orgDoneStates(config);
  const hasOtherFiles = items.some((item) => !isSomeday(item));
  const kindOf = (item: Item): ShowKind | undefined => {
    if (!isOrgHeading(item)) return undefined;
    if (doneStates.has(item.state)) return 'done';
    if (waitingStates.includes(item.state) || (hasOtherFiles && isSomeday(item))) return 'waiting';
    return item.state ? undefined : 'plain';
  };
  return items.filter((item) => {
    const kind = kindOf(item);
    return !kind || show.includes(kind);
  });
}

/** The order of two entries by a text; those without one come last. */
const byText = (read: (item: ListedEntry) => string) => (one: ListedEntry, other: ListedEntry) => {
  const [first, second] = [read(one), read(other)];
  return first && second ? first.localeCompare(second, formatLocale()) : Number(!first) - Number(!second);
};

const orders: Record<Exclude<Sort, 'file'>, (one: ListedEntry, other: ListedEntry) => number> = {
  date: byText(({ date, time }) => date && `${date} ${time}`),
  priority: byText(({ priority }) => priority),
  title: byText(shownTitle),
  changed: (one, other) => (other.mtime ?? 0) - (one.mtime ?? 0),
};

/** The sorts that a list has something to go by. */
export const sortsFor = (items: ListedEntry[]) =>
  (Object.keys(sortLabels) as Sort[]).filter(
    (sort) =>
      (sort !== 'priority' || items.some(({ priority }) => priority)) &&
      (sort !== 'changed' || items.some(({ mtime }) => mtime)),
  );

export const sortedItems = (items: ListedEntry[], sort: Sort): ListedEntry[] =>
  sort === 'file' ? items : items.toSorted(orders[sort]);

/** How long ago a file changed, as a text with its number. */
export function fileAge(mtime: number, now: number): [TextKey, { count: number }] {
  const minutes = Math.max(1, Math.round((now - mtime) / 60));
  if (minutes < 60) return ['org.agoMinutes', { count: minutes }];
  const hours = Math.round(minutes / 60);
  return hours < 24 ? ['org.agoHours', { count: hours }] : ['org.agoDays', { count: Math.round(hours / 24) }];
}

/** Where a listed file leads: to its thread, if it has one. */
export const orgItemHref = ({ session, path, server }: ListedEntry) =>
  session ? threadPath(session) : noteHref(path, 0, server);
