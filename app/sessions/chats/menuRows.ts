import { serversInUse } from '~/core/pairing/pairings';
import type { StateMap } from '~/core/sessions/reads/states';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { chatRowTests, isUnread } from '~/core/sessions/rows/rowTests';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { translate } from '~/i18n/runtime';
import { dropHiddenAccounts } from './accounts';
import { type ArrangedView, arrangeList, listEntries } from './arrangeList';
import type { ChatsKind, ChatsView } from './chatsView';
import { chosenServer } from './chosenServer';
import { closedGroups } from './listItems';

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

/** The conversations in the menu: what the list of chats shows, in its order, cut short. */
export function menuChatRows(
  sessions: SessionRow[],
  states: StateMap,
  view: ChatsView,
  query: string,
  t = translate,
): MenuChatRow[] {
  const listed: ArrangedView = {
    ...view,
    mode: 'chats',
    kind: 'all',
    project: null,
    server: chosenServer(serversInUse(), view.server),
  };
  const list = arrangeList(dropHiddenAccounts(sessions), listed, query, states, t);
  const entries = listEntries(list, listed, states, { openSections: [], closedHeads: closedGroups.get() });
  const tests = chatRowTests(states);
  return firstOfEachKind(entries.flatMap((entry) => (entry.kind === 'row' ? [entry.row] : []))).map((row) => {
    const person = list.people.get(row.session);
    return {
      session: row.session,
      title: person?.name || row.title,
      people: isRoom(row),
      live: tests.live(row),
      state: tests.stateOf(row),
      unread: (person?.rooms ?? [row]).some(isUnread),
    };
  });
}

/** The rows that the menu shows of one kind. */
export const menuRowsOfKind = (rows: MenuChatRow[], kind: ChatsKind): MenuChatRow[] =>
  rows.filter(({ people }) => kind === 'all' || people === (kind === 'people')).slice(0, rowsOfEachKind);
