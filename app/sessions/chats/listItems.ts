import * as v from 'valibot';
import { agentLabel } from '~/core/model/harnesses';
import type { SessionRow } from '~/core/model/sessionRow';
import { holdOf } from '~/core/sessions/holds/holds';
import { groupProjects } from '~/core/sessions/projectLists';
import { otherProject, type ProjectGroups, projectGroups, projectOf } from '~/core/sessions/projects';
import type { StateMap } from '~/core/sessions/reads/states';
import { harnessOf, isRoom, rowNetworkName } from '~/core/sessions/rows/rowKinds';
import { newestThreads } from '~/core/sessions/threadOrder';
import { formatLocale } from '~/i18n/runtime';
import { validItems } from '~/lib/data/fields';
import { groupBy, highestFirst } from '~/lib/data/lists';
import { storedStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import { roomTime } from './people';

/** One entry of a sorted list: a session, or a heading with the number of sessions below it. */
export type ListItem =
  | { kind: 'row'; row: SessionRow }
  /** A project, a service or the rooms; a project may stand in a group. */
  | { kind: 'head'; name: string; count: number; group?: string }
  | { kind: 'group'; name: string; count: number };

export const asItems = (rows: SessionRow[]): ListItem[] => rows.map((row) => ({ kind: 'row', row }));

export const underHead = (name: string, rows: SessionRow[], group?: string): ListItem[] => [
  { kind: 'head', name, count: rows.length, ...(group !== undefined && { group }) },
  ...asItems(rows),
];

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

/** The list of threads in the order that the user chose. `orderByState` finishes the smart one. */
export function sortThreads(
  rows: SessionRow[],
  sort: string,
  now = nowSeconds(),
  groups = projectGroups(),
): ListItem[] {
  const newest = newestThreads(rows, now);
  if (sort === 'recent') return asItems(newest);
  if (sort !== 'smart') return byProject(newest, groups);
  return asItems(highestFirst(newest, ({ pinned }) => Number(pinned ?? false)));
}

type TitleOf = (row: SessionRow) => string;

function sortByName(rows: SessionRow[], titleOf: TitleOf): ListItem[] {
  const { compare } = new Intl.Collator(formatLocale(), { sensitivity: 'base' });
  const named = rows.map((row) => ({ row, name: titleOf(row) }));
  return asItems(named.sort((one, other) => compare(one.name, other.name)).map(({ row }) => row));
}

const byService = (rows: SessionRow[]): ListItem[] =>
  [...groupBy(rows, (row) => (isRoom(row) ? rowNetworkName(row) : agentLabel(harnessOf(row))))].flatMap(([name, own]) =>
    underHead(name, own),
  );

/**
 * The list of chats in the order that the user chose: needs, recent, name, service or project. `orderByState` finishes
 * the first. `people` is the heading of the rooms among the projects.
 */
export function sortChats(
  rows: SessionRow[],
  sort: string,
  titleOf: TitleOf,
  people: string,
  now = nowSeconds(),
): ListItem[] {
  if (sort === 'needs') return sortThreads(rows, 'smart', now);
  if (sort === 'recent') return sortThreads(rows, sort, now);
  if (sort === 'name') return sortByName(newestThreads(rows, now), titleOf);
  if (sort === 'service') return byService(newestThreads(rows, now));
  const rooms = newestThreads(rows.filter(isRoom), now);
  const threads = rows.filter((row) => !isRoom(row));
  return [...sortThreads(threads, 'project', now), ...(rooms.length ? underHead(people, rooms) : [])];
}

/** The list of messages in the order that the user chose: recent, unread, name or service. */
export function sortRooms(
  rows: SessionRow[],
  sort: string,
  titleOf: TitleOf,
  isUnread: (row: SessionRow) => boolean,
): ListItem[] {
  const newest = highestFirst(rows, roomTime);
  if (sort === 'service') return byService(newest);
  if (sort === 'unread') return asItems(highestFirst(newest, (row) => Number(isUnread(row))));
  return sort === 'name' ? sortByName(newest, titleOf) : asItems(newest);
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

/** 0 for a session that asks the user something, 1 for one at work, 2 for all others. */
function smartRank({ session, live, quiet }: SessionRow, states: StateMap, now: number): 0 | 1 | 2 {
  if (live && states[session] === 'approval') return 0;
  return live && states[session] === 'working' && !holdOf(session, quiet, now) ? 1 : 2;
}

/** Finishes a section's order: what needs the user or is at work goes up, and rows pinned to the top above that. */
export function orderByState(
  items: ListItem[],
  sort: string,
  states: StateMap,
  unread: ReadonlySet<SessionRow>,
  now = nowSeconds(),
): ListItem[] {
  if (sort !== 'smart' && sort !== 'needs') return floatTopRows(items);
  const ranks: [ListItem[], ListItem[], ListItem[]] = [[], [], []];
  for (const item of items) {
    if (item.kind !== 'row') continue;
    const rank = smartRank(item.row, states, now);
    if (sort === 'smart') ranks[rank].push(item);
    else ranks[rank === 0 || unread.has(item.row) ? 0 : 1].push(item);
  }
  return floatTopRows(ranks[0].concat(ranks[1], ranks[2]));
}

/** The headings of the list of threads that the user has closed. */
export const closedGroups = storedStore('mivora.chat.threadGroupsClosed', validItems(v.string()), []);

/** The storage key of a closed project group, distinct from a project of the same name. */
export const closedGroupKey = (group: string) => `group:${group}`;

/** Removes the items under closed headings. */
export function hideClosedGroups(items: ListItem[], closed: ReadonlySet<string>): ListItem[] {
  let isGroupClosed = false;
  let areRowsHidden = false;
  return items.filter((item) => {
    if (item.kind === 'row') return !areRowsHidden;
    if (item.kind === 'group') {
      isGroupClosed = closed.has(closedGroupKey(item.name));
      areRowsHidden = isGroupClosed;
      return true;
    }
    if (item.group === undefined) isGroupClosed = false;
    areRowsHidden = isGroupClosed || closed.has(item.name);
    return !isGroupClosed;
  });
}
