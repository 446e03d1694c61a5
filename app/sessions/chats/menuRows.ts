import type { SessionRow } from '~/core/model/sessionRow';
import type { StateMap } from '~/core/sessions/reads/states';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { chatRowTests, longestUnread } from '~/core/sessions/rows/rowTests';
import { translate } from '~/i18n/runtime';
import { dropHiddenAccounts } from './accounts';
import { type ArrangedView, arrangeList, type FoldedSection, listEntries, sortInForce } from './arrangeList';
import type { ChatsView } from './chatsView';
import { countHidden } from './leftOut';

/** A conversation as the menu lists it. */
export interface MenuChatRow {
  /** The chat that a tap opens. */
  session: string;
  title: string;
  /** A chat with people. */
  people: boolean;
  live: boolean;
  state?: string;
  unread: boolean;
}

const shownRows = 20;

/**
 * The conversations in the menu: what the list of chats finds, in its order, cut short. What the menu has no keys for, such
 * as the server and the folded projects, doesn't narrow it. `hidden`: how many more there are without its filters.
 */
export function menuChats(
  sessions: SessionRow[],
  hiddenAccounts: ReadonlySet<string>,
  states: StateMap,
  view: ChatsView,
  query: string,
  t = translate,
): { rows: MenuChatRow[]; hidden: number } {
  const sort = sortInForce(view.show, view.sort);
  const listed: ArrangedView = { ...view, sort, mode: 'chats', project: null, server: null };
  const visible = dropHiddenAccounts(sessions, hiddenAccounts);
  const list = arrangeList(visible, listed, query, states, t);
  // The folded sections have no headings here.
  const isOnlyThere = query.trim() !== '' && !list.main.count;
  const openSections: FoldedSection[] = isOnlyThere ? ['mail', 'archived'] : [];
  const entries = listEntries(list, listed, states, { openSections, closedHeads: [] });
  const tests = chatRowTests(states);
  const found = entries.flatMap((entry) => (entry.kind === 'row' ? [entry.row] : []));
  const rows = found.slice(0, shownRows).map((row) => {
    const person = list.people.get(row.session);
    const unread = longestUnread(row, person?.rooms ?? [row]);
    return {
      session: (unread ?? row).session,
      title: person?.name || row.title,
      people: isRoom(row),
      live: tests.live(row),
      state: tests.stateOf(row),
      unread: unread !== undefined,
    };
  });
  return { rows, hidden: countHidden(list, { allRows: sessions, rows: visible }, listed, query) };
}
