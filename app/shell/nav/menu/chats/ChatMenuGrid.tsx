import type { ReactNode } from 'react';
import { arrangeMenuRows } from '~/core/sessions/menu/menuGroups';
import { useTimedState } from '~/lib/useTimedState';
import './chatMenuGrid.css';

/** One action in a thread's menu. */
export interface ChatMenuItem {
  key: string;
  /** Items are grouped by this number, lowest first. */
  group: number;
  order?: number;
  /** A heading; with it, the whole group is laid out in one row. */
  sub?: string;
  /** A button with the role `menuitem`. */
  node: ReactNode;
}

const noteMs = 6_000;

function ItemRow({ items }: { items: ChatMenuItem[] }) {
  const { group = 0, sub } = items[0] ?? {};
  return (
    <div className={`menu-chat-row-items g${String(group).replace('.', '_')} ${sub ? 'sub' : ''}`.trim()}>
      {sub && <span className="menu-chat-sub-label">{sub}</span>}
      {items.map(({ key, node }) => (
        <span key={key} className="menu-chat-item">
          {node}
        </span>
      ))}
    </div>
  );
}

/** A thread's actions, and a note with the result of the last one. */
export function ChatMenuGrid({ build }: { build: (showNote: (text: string) => void) => ChatMenuItem[] }) {
  const [note, showNote] = useTimedState<string>(noteMs);
  return (
    <>
      {arrangeMenuRows(build(showNote)).map((items) => (
        <ItemRow key={items[0]?.key} items={items} />
      ))}
      {note && (
        <button
          type="button"
          role="menuitem"
          className="menu-chat-note"
          data-testid="menu-chat-note"
          onClick={() => showNote()}
        >
          <span role="status">{note}</span>
        </button>
      )}
    </>
  );
}
