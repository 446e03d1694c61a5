/*
 * Shows the menu's conversations as links, each with a dot and a tooltip for its state. The view
 * and the query come from shared stores, so a filter set elsewhere applies here too.
 * `menuChatRows` makes rows from the list, the states and these filters, and `menuRowsOfKind` then
 * narrows them to the given kind.
 */
import { Link } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import { useSessionStates } from '~/core/sessions/states/useSessionStates';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { chatsShowLabels, stateFilterLabels } from '~/sessions/chats/chatsLabels';
import { type ChatsKind, chatsQuery, chatsView, filterStates } from '~/sessions/chats/chatsView';
import { type MenuChatRow, menuChatRows, menuRowsOfKind } from '~/sessions/chats/menuRows';
import { ChatsSpaces } from './ChatsSpaces';
import { ChatsTools } from './ChatsTools';

/**
 * Gives undefined for a state that has no filter, so callers can fall back.
 */
const knownState = (state?: string) => filterStates.find((one) => one === state);

function dotClass({ people, live, state }: MenuChatRow): string {
  // People come first: their dot never shows a state. Other live rows with an unknown state get
  // `dot live`, and rows that are not live get `dot shelved` whatever their state.
  if (people) return 'dot person';
  return live ? `dot ${knownState(state) ?? 'live'}` : 'dot shelved';
}

/** A row's state as text. */
function statusText({ live, state, unread }: MenuChatRow, t: Translate): string {
  // A row that is not live gives no state text, but can still say that it is unread. With neither,
  // the text is empty and the link gets no tooltip.
  const known = live && knownState(state);
  return [known && t(stateFilterLabels[known]), unread && t(chatsShowLabels.unread)].filter(Boolean).join(' · ');
}

interface ChatsListProps {
  list?: TargetsList;
  kind: ChatsKind;
  onAll: () => void;
  leave: () => void;
}

/** The menu's conversation list with its filters and sorting, which it shares with the chats page. */
export function ChatsList({ list, kind, onAll, leave }: ChatsListProps) {
  const t = useTranslate();
  const view = useStore(chatsView);
  const query = useStore(chatsQuery);
  // The states already in memory are enough: opening the menu must not start a poll.
  const states = useSessionStates(false);
  // Before a list is there, the rows are built from an empty one.
  const rows = menuRowsOfKind(menuChatRows(list?.sessions ?? [], states, view, query, t), kind);
  return (
    <div className="menu-chats">
      <ChatsSpaces list={list} states={states} view={view} leave={leave} />
      <ChatsTools view={view} query={query} leave={leave} />
      <ul>
        {rows.map((row) => (
          <li key={row.session}>
            <Link
              className={row.unread ? 'menu-chat unread' : 'menu-chat'}
              to={threadPath(row.session)}
              state={{ title: row.title }}
              title={statusText(row, t) || undefined}
              onClick={leave}
            >
              <span className={dotClass(row)} />
              <span className="chat-title">{row.title || row.session.slice(0, 8)}</span>
            </Link>
          </li>
        ))}
      </ul>
      <button type="button" className="menu-chat all-chats" onClick={onAll}>
        {t('nav.allChats')}
      </button>
    </div>
  );
}
