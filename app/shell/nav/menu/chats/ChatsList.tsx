/*
 * Lists the user's conversations in the menu as links, below the controls for spaces and tools.
 * Rows are derived on each render from the list passed in, the session states and the stored view
 * and query, so a change in any of them updates the list. Following a conversation link calls
 * `leave`, while the last button hands over to `onAll`.
 */
import { Link } from 'react-router';
import { type ChatsKind, chatsQuery, chatsView } from '~/core/sessions/chats/chatsView';
import { type MenuChatRow, menuChatRows, menuRowsOfKind } from '~/core/sessions/chats/menuRows';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import { useSessionStates } from '~/core/sessions/states/useSessionStates';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { ChatsSpaces } from './ChatsSpaces';
import { ChatsTools } from './ChatsTools';

/**
 * The order of the checks matters: `people` wins over everything else, and `state` counts only for
 * a live row. A live row without a state gets `dot live`, and one that isn't live gets `dot
 * shelved` whatever its state.
 */
function dotClass({ people, live, state }: MenuChatRow): string {
  if (people) return 'dot person';
  return live ? `dot ${state ?? 'live'}` : 'dot shelved';
}

interface ChatsListProps {
  /**
   * While this is undefined, the rows are built from an empty array, and the controls and the last
   * button still show.
   */
  list?: TargetsList;
  kind: ChatsKind;
  onAll: () => void;
  leave: () => void;
}

/** The conversations in the menu, with what narrows and orders them. The list of chats shares all of it. */
export function ChatsList({ list, kind, onAll, leave }: ChatsListProps) {
  const t = useTranslate();
  const view = useStore(chatsView);
  const query = useStore(chatsQuery);
  const states = useSessionStates();
  const rows = menuRowsOfKind(menuChatRows(list?.sessions ?? [], states, view, query, t), kind);
  // The session is encoded because it must stay a single path segment. A row with an empty title
  // shows the first eight characters of its session instead.
  return (
    <div className="menu-chats">
      <ChatsSpaces list={list} states={states} view={view} leave={leave} />
      <ChatsTools view={view} query={query} leave={leave} />
      <ul>
        {rows.map((row) => (
          <li key={row.session}>
            <Link
              className={row.unread ? 'menu-chat unread' : 'menu-chat'}
              to={`/t/${encodeURIComponent(row.session)}`}
              state={{ title: row.title }}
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
