import { holdOf, quietMarks } from '~/core/sessions/holds/holds';
import {
  groupProjects,
  otherProject,
  type ProjectGroups,
  projectGroups,
  projectOf,
  projectTallies,
} from '~/core/sessions/projects';
import { isRoom } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { StateMap } from '~/core/sessions/states/states';
import { newestThreads } from '~/core/sessions/threadOrder';
import { formatLocale, type TextKey } from '~/i18n/runtime';
import { groupBy, highestFirst } from '~/lib/data/lists';
import { liveReaders, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';

/** One entry of a sorted list: a session, or a heading with the number of sessions below it. */
export type ListItem =
  | { kind: 'row'; row: SessionRow }
  /** A project, a service or the rooms; a project may stand in a group. */
  | { kind: 'head'; name: string; count: number; group?: string }
  | { kind: 'group'; name: string; count: number };

export const threadSorts = ['smart', 'recent', 'project'] as const;
export type ThreadSort = (typeof threadSorts)[number];

export const threadSortLabels: Record<ThreadSort, TextKey> = {
  smart: 'threads.sortSmart',
  recent: 'threads.sortRecent',
  project: 'threads.sortProject',
};

export const asItems = (rows: SessionRow[]): ListItem[] => rows.map((row) => ({ kind: 'row', row }));

export const underHead = (name: string, rows: SessionRow[], group?: string): ListItem[] => [
  { kind: 'head', name, count: rows.length, ...(group !== undefined && { group }) },
  ...asItems(rows),
];

/** 0 for a session that asks the user something, 1 for one at work, 2 for all others. */
export function smartRank({ session, live, quiet }: SessionRow, states: StateMap, now = nowSeconds()): 0 | 1 | 2 {
  if (live && states[session] === 'approval') return 0;
  return live && states[session] === 'working' && !holdOf(session, quiet, now) ? 1 : 2;
}

function byProject(rows: SessionRow[], groups: ProjectGroups): ListItem[] {
  const projects = groupBy(rows, projectOf);
  const names = [...projects.keys()].filter((name) => name !== otherProject);
  if (projects.has(otherProject)) names.push(otherProject);
  return groupProjects(names, groups).flatMap(({ group, names }) => {
    const heads = names.flatMap((name) => underHead(name, projects.get(name) ?? [], group));
    const count = names.reduce((sum, name) => sum + (projects.get(name)?.length ?? 0), 0);
    return group === undefined ? heads : [{ kind: 'group', name: group, count }, ...heads];
  });
}

/** The list of threads in the order that the user chose. */
export function sortThreads(
  rows: SessionRow[],
  sort: string,
  states: StateMap,
  now = nowSeconds(),
  groups = projectGroups(),
): ListItem[] {
  const newest = newestThreads(rows, now);
  if (sort === 'recent') return asItems(newest);
  if (sort !== 'smart') return byProject(newest, groups);
  return asItems(
    highestFirst(
      newest,
      (row) => -smartRank(row, states, now),
      ({ pinned }) => Number(pinned ?? false),
    ),
  );
}

type Test = (row: SessionRow) => boolean;

/** What needs the user first, then what they have pinned. */
export const sortNeeds = (rows: SessionRow[], states: StateMap, isUnread: Test, now = nowSeconds()): ListItem[] =>
  asItems(
    highestFirst(
      newestThreads(rows, now),
      (row) => Number(smartRank(row, states, now) === 0 || isUnread(row)),
      ({ pinned }) => Number(pinned ?? false),
    ),
  );

/** The labels that the chat list needs for sorting. */
interface ChatNames {
  /** The heading of the message rooms. */
  rooms: string;
  title?: (row: SessionRow) => string;
  service?: (row: SessionRow) => string;
}

/** The list of chats in the order that the user chose: needs, recent, name, service or project. */
export function sortChats(
  rows: SessionRow[],
  sort: string,
  states: StateMap,
  isUnread: Test,
  { rooms, title = (row) => row.title, service = ({ harness = '' }) => harness }: ChatNames,
  now = nowSeconds(),
): ListItem[] {
  if (sort === 'needs') return sortNeeds(rows, states, isUnread, now);
  if (sort === 'recent') return sortThreads(rows, sort, states, now);
  if (sort === 'name') {
    const { compare } = new Intl.Collator(formatLocale(), { sensitivity: 'base' });
    const named = newestThreads(rows, now).map((row) => ({ row, name: title(row) }));
    return asItems(named.sort((one, other) => compare(one.name, other.name)).map(({ row }) => row));
  }
  if (sort === 'service') {
    return [...groupBy(newestThreads(rows, now), service)].flatMap(([name, own]) => underHead(name, own));
  }
  const people = newestThreads(rows.filter(isRoom), now);
  const threads = rows.filter((row) => !isRoom(row));
  return [...sortThreads(threads, 'project', states, now), ...(people.length ? underHead(rooms, people) : [])];
}

/** Moves the rows that are pinned to the top to the start of their own part of the list. */
export function floatTopRows(items: ListItem[]): ListItem[] {
  const topOf = (item: ListItem) => (item.kind === 'row' && item.row.top) || 0;
  if (!items.some(topOf)) return items;
  const parts: ListItem[][] = [[]];
  for (const item of items) {
    if (item.kind === 'row') parts.at(-1)?.push(item);
    else parts.push([item], []);
  }
  return parts.flatMap((part) => [...highestFirst(part.filter(topOf), topOf), ...part.filter((item) => !topOf(item))]);
}

const readers = liveReaders({ sortThreads, sortNeeds, sortChats, projectOf, projectTallies }, quietMarks);

/** The sort functions for components, which re-sort when a local override or hold changes. */
export const useListSorts = () => useStore(readers);
