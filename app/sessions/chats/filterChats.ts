import { phoneBridgesBase } from '~/core/net/request';
import { viewedAt } from '~/core/notices/marks';
import { roomMatches, threadMatches } from '~/core/search/matchWords';
import { draftTime } from '~/core/sessions/drafts/drafts';
import { hasPendingReminder, isQuiet } from '~/core/sessions/holds/holds';
import { hasChanges, isRoom } from '~/core/sessions/rows/rowKinds';
import { type ChatRowTests, isUnread } from '~/core/sessions/rows/rowTests';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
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

/** The filter for each "show" option; `active` excludes archived rows. */
const shows = ({ live }: ChatRowTests): Record<ChatsShow, { keeps: RowTest; active?: true }> => ({
  active: { keeps: () => true, active: true },
  unread: { keeps: isUnread, active: true },
  live: { keeps: live, active: true },
  closed: { keeps: (row) => !live(row), active: true },
  quiet: { keeps: isQuiet, active: true },
  remind: { keeps: (row) => hasPendingReminder(row) },
  issues: { keeps: ({ issue }) => Boolean(issue) },
  changes: { keeps: hasChanges },
  archived: { keeps: () => true },
  viewed: { keeps: ({ session }) => viewedAt(session) !== undefined },
  drafts: { keeps: ({ session, draft_at }) => Boolean(draftTime(session, draft_at)) },
  sent: { keeps: ({ you_at }) => you_at !== undefined },
  waiting: { keeps: ({ you_at, last_from_you }) => you_at !== undefined && last_from_you === true },
  queued: { keeps: ({ slot_held }) => Boolean(slot_held) },
  all: { keeps: () => true },
});

type Filters = Omit<ChatsView, 'sort'>;

function isFrom(server: string): RowTest {
  const isSame = sameServerAs(server);
  return (row) => (row.server ? isSame(row.server.base) : server !== phoneBridgesBase);
}

/** The tests for all that a view says, except its "show" option. */
export function viewTests(view: Filters, rowTests: ChatRowTests, threadsOnly = false): RowTest[] {
  const { server, kind, spaces } = view;
  const checkouts = projectCheckouts();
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
  const threadsOnly = ['live', 'closed'].includes(view.show) || view.states.length > 0 || view.harness !== null;
  if (threadsOnly && view.net !== null) return { main: [], folded: [] };

  const words = searchWords(query);
  const has: RowTest = (row) => (isRoom(row) ? roomMatches : threadMatches)(row, row.title, words);
  const passes = [...viewTests(view, tests, threadsOnly), has];
  const found = rows.filter((row) => passes.every((test) => test(row)));
  return showBuckets(found, view.show, tests);
}

/** Splits rows by a "show" option. */
export function showBuckets(rows: SessionRow[], show: ChatsShow, tests: ChatRowTests): ListBuckets {
  const { keeps, active } = shows(tests)[show];
  if (show === 'archived') return { main: rows.filter(tests.isArchived), folded: [] };
  if (!active) return { main: rows.filter(keeps), folded: [] };
  const archived = new Set(rows.filter(tests.isArchived));
  return {
    main: rows.filter((row) => !archived.has(row) && keeps(row)),
    folded: show === 'active' ? [...archived] : [],
  };
}
