import { serversInUse } from '~/core/pairing/pairings';
import { agentLabel } from '~/core/sessions/harnesses';
import { sortByHoldEnd, sortByReminder } from '~/core/sessions/holds/holdOrder';
import { harnessOf, isRoom, rowNetworkName } from '~/core/sessions/rowKinds';
import { chatRowTests } from '~/core/sessions/rowTests';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { StateMap } from '~/core/sessions/states/states';
import {
  sortByArchived,
  sortByChanges,
  sortByDraft,
  sortByIssue,
  sortBySent,
  sortBySlot,
  sortByViewed,
} from '~/core/sessions/threadOrder';
import { translate } from '~/i18n/runtime';
import { dropHiddenAccounts } from './accounts';
import type { ChatsKind, ChatsShow, ChatsView } from './chatsView';
import { closedGroups, hideClosedGroups } from './closedGroups';
import { filterChats } from './filterChats';
import { floatTopRows, sortChats } from './listItems';
import { groupByPerson } from './people';

/** A conversation as the menu lists it. */
export interface MenuChatRow {
  session: string;
  title: string;
  /** A chat with people. */
  people: boolean;
  live: boolean;
  state?: string;
  unread: boolean;
}

const rowsOfEachKind = 20;

/** The "show" options with a fixed sort order; the rest use the user's choice. */
export const ownOrders: Partial<Record<ChatsShow, (rows: SessionRow[]) => SessionRow[]>> = {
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

/** Here the mail that agents write to each other shows too. */
export const showsMail = (show: ChatsShow) => show === 'all' || (show !== 'issues' && show in ownOrders);

/** The first rows, plus enough further ones to fill each kind's own list. */
function firstOfEachKind(rows: SessionRow[]): SessionRow[] {
  let taken = 0;
  const ofKind = { people: 0, agents: 0 };
  return rows.filter((row) => {
    const kind = isRoom(row) ? 'people' : 'agents';
    if (taken >= rowsOfEachKind && ofKind[kind] >= rowsOfEachKind) return false;
    taken += 1;
    ofKind[kind] += 1;
    return true;
  });
}

/** A filter for a server that is no longer in use is ignored. */
function knownServer(base: string | null): string | null {
  const servers = serversInUse();
  return servers.length > 1 && servers.some((server) => server.base === base) ? base : null;
}

/** The conversations in the menu: what the list of chats shows, in its order, cut short. */
export function menuChatRows(
  sessions: SessionRow[],
  states: StateMap,
  view: ChatsView,
  query: string,
  t = translate,
): MenuChatRow[] {
  const tests = chatRowTests(states);
  const { show, sort } = view;
  const listed = { ...view, kind: 'all' as const, server: knownServer(view.server) };
  const { main } = filterChats(dropHiddenAccounts(sessions), listed, query, tests);
  const folded = view.people && sort !== 'service' ? groupByPerson(main) : { rows: main, people: undefined };

  const personOf = ({ session }: SessionRow) => folded.people?.get(session);
  const titleOf = (row: SessionRow) => personOf(row)?.name || tests.titleOf(row);
  const isUnread = (row: SessionRow) => (personOf(row)?.rooms ?? [row]).some(tests.needsYou);

  const rows = showsMail(show)
    ? folded.rows
    : folded.rows.filter((row) => !row.mail_from || tests.stateOf(row) === 'approval');
  const own = ownOrders[show];
  const names = {
    rooms: t('chats.kindPeople'),
    title: titleOf,
    service: (row: SessionRow) => (isRoom(row) ? rowNetworkName(row) : agentLabel(harnessOf(row))),
  };
  const items = own
    ? own(rows).map((row) => ({ kind: 'row' as const, row }))
    : floatTopRows(sortChats(rows, sort, states, isUnread, names));
  const shown = hideClosedGroups(items, new Set(closedGroups.get()));

  return firstOfEachKind(shown.flatMap((item) => (item.kind === 'row' ? [item.row] : []))).map((row) => ({
    session: row.session,
    title: titleOf(row),
    people: isRoom(row),
    live: tests.live(row),
    state: tests.stateOf(row),
    unread: isUnread(row),
  }));
}

/** The rows that the menu shows of one kind. */
export const menuRowsOfKind = (rows: MenuChatRow[], kind: ChatsKind): MenuChatRow[] =>
  rows.filter(({ people }) => kind === 'all' || people === (kind === 'people')).slice(0, rowsOfEachKind);
