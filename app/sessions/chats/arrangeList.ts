import type { SessionRow } from '~/core/model/sessionRow';
import { threadMatches } from '~/core/search/matchWords';
import { projectOf } from '~/core/sessions/projects';
import type { StateMap } from '~/core/sessions/reads/states';
import { type ChatRowTests, chatRowTests, isUnread } from '~/core/sessions/rows/rowTests';
import {
  sortByArchived,
  sortByChanges,
  sortByDraft,
  sortByHoldEnd,
  sortByIssue,
  sortByReminder,
  sortBySent,
  sortBySlot,
  sortByViewed,
} from '~/core/sessions/threadOrder';
import { translate } from '~/i18n/runtime';
import { searchWords } from '~/lib/text';
import type { ChatsShow, ChatsView } from './chatsView';
import { filterChats, type ListBuckets, showBuckets, viewTests } from './filterChats';
import { asItems, hideClosedGroups, type ListItem, orderByState, sortChats, sortRooms, sortThreads } from './listItems';
import { groupByPerson, type PersonRooms } from './people';

/** What one of the three lists shows, and in which order. A field that a list does not offer has its neutral value. */
export interface ArrangedView extends Omit<ChatsView, 'sort'> {
  mode: 'threads' | 'chats' | 'messages';
  sort: string;
  project: string | null;
}

/** The "show" options with a fixed sort order; the rest use the user's choice. */
const ownOrders: Partial<Record<ChatsShow, (rows: SessionRow[]) => SessionRow[]>> = {
  quiet: sortByHoldEnd,
  archived: sortByArchived,
  viewed: sortByViewed,
  drafts: sortByDraft,
  sent: sortBySent,
  waiting: sortBySent,
  queued: sortBySlot,
  remind: sortByReminder,
  issues: sortByIssue,
  changes: sortByChanges,
};

/** The order in force. The user's choice has no effect where the "show" option has an order of its own. */
export const sortInForce = <Sort extends string>(show: ChatsShow, sort: Sort): Sort | 'own' =>
  show in ownOrders ? 'own' : sort;

/** Here the mail that agents write to each other shows too. */
const showsMail = (show: ChatsShow) => show === 'all' || (show !== 'issues' && show in ownOrders);

// A list is ordered in two steps, because states change every few seconds and sorting thousands of rows takes a
// frame: `arrangeList` filters and sorts as if no session had a state, and `orderByState` lifts rows in one pass.

interface ListSection {
  /** Sorts on the first call, since the folded sections mostly stay closed. */
  items: () => ListItem[];
  /** The number of rows among the items. */
  count: number;
}

export interface ArrangedList {
  main: ListSection;
  /** Threads that agents began by writing to each other. */
  mail: ListSection;
  archived: ListSection;
  /** How many chats all sections have together, each of a person's counted. */
  found: number;
  /** The person behind each row that stands for several rooms, by the row's session. */
  people: ReadonlyMap<string, PersonRooms>;
  /** The unread rows; filled only for the sort that puts them first. */
  unread: ReadonlySet<SessionRow>;
}

function filterThreads(rows: SessionRow[], view: ArrangedView, query: string, tests: ChatRowTests): ListBuckets {
  const words = searchWords(query);
  const passes = viewTests(view, tests);
  const found = rows.filter(
    (row) =>
      (!view.project || projectOf(row) === view.project) &&
      passes.every((test) => test(row)) &&
      threadMatches(row, words),
  );
  return showBuckets(found, view.show, tests);
}

const noPeople: ArrangedList['people'] = new Map();

/** The states that decide which section a row is in. While they stay the same, so does `arrangeList`'s result. */
export function decidingStates(view: ArrangedView, mailRows: SessionRow[], states: StateMap): StateMap {
  if (view.states.length) return states;
  const asking = mailRows.filter(({ session }) => states[session] === 'approval');
  return Object.fromEntries(asking.map(({ session }) => [session, 'approval']));
}

/** Whether all chats with a person share a row. */
export const mergesPeople = ({ people, sort }: ArrangedView) => people && sort !== 'service';

/** Whether a view's rows, or their order, depend on what the user has seen. */
export const dependsOnSeen = ({ show, sort }: ArrangedView) =>
  ['unread', 'viewed'].includes(show) || ['needs', 'unread'].includes(sort);

/** Filters rows into sections, folds each person's rooms, and sorts. `listEntries` finishes each section. */
export function arrangeList(
  rows: SessionRow[],
  view: ArrangedView,
  query: string,
  states: StateMap,
  t = translate,
): ArrangedList {
  const { mode, show, sort } = view;
  const tests = chatRowTests(states);
  const filter = mode === 'threads' ? filterThreads : filterChats;
  const buckets = filter(rows, view, query, tests);

  // What a person's row stands for doesn't depend on the words.
  const all = mergesPeople(view) ? (query ? filter(rows, view, '', tests) : buckets) : undefined;
  const fold = (section: keyof ListBuckets) =>
    all ? groupByPerson(buckets[section], all[section]) : { rows: buckets[section], people: noPeople };
  const main = fold('main');
  const archived = fold('folded');
  const people = new Map([...main.people, ...archived.people]);
  const titleOf = (row: SessionRow) => people.get(row.session)?.name || row.title;
  const hasUnread = (row: SessionRow) => (people.get(row.session)?.rooms ?? [row]).some(isUnread);

  function sorted(rows: SessionRow[]): ListItem[] {
    const ownOrder = ownOrders[show];
    if (ownOrder) return asItems(ownOrder(rows));
    if (mode === 'threads') return sortThreads(rows, sort);
    if (mode === 'messages') return sortRooms(rows, sort, titleOf, hasUnread);
    return sortChats(rows, sort, titleOf, t('chats.kindPeople'));
  }
  function section(rows: SessionRow[]): ListSection {
    let items: ListItem[] | undefined;
    return { items: () => (items ??= sorted(rows)), count: rows.length };
  }

  const foldsMail = mode !== 'messages' && !showsMail(show);
  const isMail = (row: SessionRow) => foldsMail && row.mail_from === true && tests.stateOf(row) !== 'approval';
  return {
    main: section(main.rows.filter((row) => !isMail(row))),
    mail: section(main.rows.filter(isMail)),
    archived: section(archived.rows),
    found: buckets.main.length + buckets.folded.length,
    people,
    unread: new Set(sort === 'needs' ? [...main.rows, ...archived.rows].filter(hasUnread) : []),
  };
}

/** The sections that stand under a heading of their own, closed at first. */
export type FoldedSection = 'mail' | 'archived';

/** One line of the list on screen. */
export type ListEntry = ListItem | { kind: 'section'; name: FoldedSection; count: number };

interface Folds {
  openSections: FoldedSection[];
  closedHeads: string[];
}

/** The lines of a list from top to bottom: agent mail, the main rows, and the archived ones. */
export function listEntries(list: ArrangedList, view: ArrangedView, states: StateMap, folds: Folds): ListEntry[] {
  const closed = new Set(folds.closedHeads);
  function shown(items: ListItem[]): ListItem[] {
    const ordered = ownOrders[view.show] ? items : orderByState(items, view.sort, states, list.unread);
    return closed.size ? hideClosedGroups(ordered, closed) : ordered;
  }
  function folded(name: FoldedSection): ListEntry[] {
    const { items, count } = list[name];
    if (!count) return [];
    return [{ kind: 'section', name, count }, ...(folds.openSections.includes(name) ? shown(items()) : [])];
  }
  return folded('mail').concat(shown(list.main.items()), folded('archived'));
}
