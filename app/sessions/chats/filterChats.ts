/*
 * Narrows the rows of a list to what a view and a search ask for, and divides them into shown and
 * folded ones. `filterChats` joins the tests of `viewTests` with one for the search words, keeps
 * the rows that pass them all, and hands these to `showBuckets`, which applies the "show" option
 * last. Nothing here sorts, so rows keep the order they came in.
 */
import type { SessionRow } from '~/core/model/sessionRow';
import { phoneBridgesBase } from '~/core/net/request';
import { roomMatches, threadMatches } from '~/core/search/matchWords';
import { hasPendingReminder, isQuiet } from '~/core/sessions/holds/holds';
import { hasChanges, isRoom } from '~/core/sessions/rows/rowKinds';
import { type ChatRowTests, isUnread } from '~/core/sessions/rows/rowTests';
import { viewedAt } from '~/core/sessions/seen/marks';
import { unsentTime } from '~/core/sessions/sends/sends';
import { searchWords } from '~/lib/text';
import { spacesOf } from '~/sessions/spaces/spaces';
import { filterTests, type RowTest } from './chatsFilters';
import type { ChatsShow, ChatsView } from './chatsView';
import { projectCheckouts } from './checkouts';
import { sameServerAs } from './chosenServer';

/** The rows that a list shows, and those that it keeps folded below them. */
export interface ListBuckets {
  main: SessionRow[];
  folded: SessionRow[];
}

/** The test of each "show" option. */
const shows = ({ live, isArchived }: ChatRowTests): Record<ChatsShow, RowTest> => ({
  // `showBuckets` has already set archived rows aside, so nothing is left to test.
  active: () => true,
  unread: isUnread,
  live,
  closed: (row) => !live(row),
  quiet: isQuiet,
  remind: (row) => hasPendingReminder(row),
  issues: ({ issue }) => Boolean(issue),
  changes: hasChanges,
  archived: isArchived,
  viewed: ({ session }) => viewedAt(session) !== undefined,
  drafts: ({ session, draft_at }) => Boolean(unsentTime(session, draft_at)),
  sent: ({ you_at }) => you_at !== undefined,
  waiting: ({ you_at, last_from_you }) => you_at !== undefined && last_from_you === true,
  queued: ({ slot_held }) => Boolean(slot_held),
  all: () => true,
});

/** These leave archived rows out. */
const activeShows: ChatsShow[] = ['active', 'unread', 'live', 'closed', 'quiet'];

type Filters = Omit<ChatsView, 'sort'>;

/** Whether rows come from a server. */
export function isFrom(server: string): RowTest {
  const isSame = sameServerAs(server);
  // A row without a server passes for every choice except `phoneBridgesBase`.
  return (row) => (row.server ? isSame(row.server.base) : server !== phoneBridgesBase);
}

/** The tests for all that a view says, except its "show" option. */
export function viewTests(view: Filters, rowTests: ChatRowTests, threadsOnly = false): RowTest[] {
  const { server, kind, spaces } = view;
  const checkouts = projectCheckouts();
  // A choice that isn't set leaves `false` here, which is dropped before the tests run.
  const tests: (RowTest | false)[] = [
    server !== null && isFrom(server),
    kind === 'people' && isRoom,
    (kind === 'agents' || threadsOnly) && ((row) => !isRoom(row)),
    spaces.length > 0 && ((row) => spacesOf(row, checkouts).some((id) => spaces.includes(id))),
  ];
  return [...tests.filter((test) => test !== false), ...filterTests(view, rowTests)];
}

/** The rows of the list of chats, in the order given. */
export function filterChats(rows: SessionRow[], view: Filters, query: string, tests: ChatRowTests): ListBuckets {
  // States, a harness and these two options ask for threads, so rooms are left out; if `kind` is
  // "people" as well, nothing matches.
  const threadsOnly = ['live', 'closed'].includes(view.show) || view.states.length > 0 || view.harness !== null;
  // A network belongs to rooms, so no thread can match one. The empty text counts as a network
  // here, since only null means no choice.
  if (threadsOnly && view.net !== null) return { main: [], folded: [] };

  const words = searchWords(query);
  const has: RowTest = (row) => (isRoom(row) ? roomMatches : threadMatches)(row, words);
  const passes = [...viewTests(view, tests, threadsOnly), has];
  const found = rows.filter((row) => passes.every((test) => test(row)));
  return showBuckets(found, view.show, tests);
}

/** Splits rows by a "show" option. */
export function showBuckets(rows: SessionRow[], show: ChatsShow, tests: ChatRowTests): ListBuckets {
  const keeps = shows(tests)[show];
  // Options such as "drafts" or "viewed" keep archived rows in `main` beside the others.
  if (!activeShows.includes(show)) return { main: rows.filter(keeps), folded: [] };
  const archived = new Set(rows.filter(tests.isArchived));
  // With A and an archived B, both unread, "active" gives A in `main` and B in `folded`, while
  // "unread" gives A and drops B.
  return {
    main: rows.filter((row) => !archived.has(row) && keeps(row)),
    folded: show === 'active' ? [...archived] : [],
  };
}
