import { searchWords, threadMatches } from '~/core/search/matchWords';
import { agentLabel } from '~/core/sessions/harnesses';
import { projectOf } from '~/core/sessions/projects';
import { harnessOf, isRoom, rowNetworkName } from '~/core/sessions/rowKinds';
import { type ChatRowTests, chatRowTests } from '~/core/sessions/rowTests';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { StateMap } from '~/core/sessions/states/states';
import { translate } from '~/i18n/runtime';
import { nowSeconds } from '~/lib/time';
import { filterChats, type ListBuckets, showBuckets, viewTests } from '~/sessions/chats/filterChats';
import { asItems, floatTopRows, type ListItem, smartRank, sortChats, sortThreads } from '~/sessions/chats/listItems';
import { ownOrders, showsMail } from '~/sessions/chats/menuRows';
import { groupByPerson, type PersonRooms } from '~/sessions/chats/people';
import type { ListView } from './listView';
import { sortRooms } from './sortRooms';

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
  /** The person behind each row that stands for several rooms, by the row's session. */
  people: ReadonlyMap<string, PersonRooms>;
  /** The unread rows; filled only for the sort that puts them first. */
  unread: ReadonlySet<SessionRow>;
}

function filterThreads(rows: SessionRow[], view: ListView, query: string, tests: ChatRowTests): ListBuckets {
  const words = searchWords(query);
  const passes = viewTests(view, tests);
  const found = rows.filter(
    (row) =>
      (!view.project || projectOf(row) === view.project) &&
      passes.every((test) => test(row)) &&
      threadMatches(row, tests.titleOf(row), words),
  );
  return showBuckets(found, view.show, tests);
}

const serviceOf = (row: SessionRow) => (isRoom(row) ? rowNetworkName(row) : agentLabel(harnessOf(row)));

const noPeople: ArrangedList['people'] = new Map();

/** The states that decide which section a row is in. While they stay the same, so does `arrangeList`'s result. */
export function decidingStates(view: ListView, mailRows: SessionRow[], states: StateMap): StateMap {
  if (view.states.length) return states;
  const asking = mailRows.filter(({ session }) => states[session] === 'approval');
  return Object.fromEntries(asking.map(({ session }) => [session, 'approval']));
}

/** Filters rows into sections, folds each person's rooms, and sorts. Pass each section through `orderByState`. */
export function arrangeList(
  rows: SessionRow[],
  view: ListView,
  query: string,
  states: StateMap,
  t = translate,
): ArrangedList {
  const { mode, show, sort } = view;
  const tests = chatRowTests(states);
  const buckets = (mode === 'threads' ? filterThreads : filterChats)(rows, view, query, tests);

  const fold = (rows: SessionRow[]) =>
    view.people && sort !== 'service' ? groupByPerson(rows) : { rows, people: noPeople };
  const main = fold(buckets.main);
  const archived = fold(buckets.folded);
  const people = new Map([...main.people, ...archived.people]);
  const titleOf = (row: SessionRow) => people.get(row.session)?.name || tests.titleOf(row);
  const isUnread = (row: SessionRow) => people.get(row.session)?.rooms.some(tests.needsYou) ?? tests.needsYou(row);

  function sorted(rows: SessionRow[]): ListItem[] {
    const ownOrder = ownOrders[show];
    if (ownOrder) return asItems(ownOrder(rows));
    if (mode === 'threads') return sortThreads(rows, sort, {});
    if (mode === 'messages') return sortRooms(rows, sort, titleOf, isUnread);
    return sortChats(rows, sort, {}, () => false, { rooms: t('chats.kindPeople'), title: titleOf, service: serviceOf });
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
    people,
    unread: new Set(sort === 'needs' ? [...main.rows, ...archived.rows].filter(isUnread) : []),
  };
}

/** Finishes a section's order: what needs the user or is at work goes up, and rows pinned to the top above that. */
export function orderByState(
  items: ListItem[],
  { show, sort }: ListView,
  states: StateMap,
  unread: ArrangedList['unread'],
): ListItem[] {
  if (ownOrders[show]) return items;
  if (sort !== 'smart' && sort !== 'needs') return floatTopRows(items);
  const now = nowSeconds();
  const ranks: [ListItem[], ListItem[], ListItem[]] = [[], [], []];
  for (const item of items) {
    if (item.kind !== 'row') continue;
    const rank = smartRank(item.row, states, now);
    if (sort === 'smart') ranks[rank].push(item);
    else ranks[rank === 0 || unread.has(item.row) ? 0 : 1].push(item);
  }
  return floatTopRows(ranks[0].concat(ranks[1], ranks[2]));
}
