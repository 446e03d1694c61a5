import type { ReactNode } from 'react';
import { useTimedState } from '~/lib/clock';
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

const keysInFlatRow = 3;

/** A menu's rows: one for each group if it has headings, otherwise three entries in each. */
export function arrangeMenuRows<E extends Pick<ChatMenuItem, 'group' | 'order' | 'sub'>>(entries: E[]): E[][] {
  const rows: E[][] = [];
  for (const entry of [...entries].sort(
    (one, other) => one.group - other.group || (one.order ?? 0) - (other.order ?? 0),
  )) {
    const row = rows.at(-1);
    const isFull = row?.[0]?.group !== entry.group || (!row[0].sub && row.length === keysInFlatRow);
    if (!row || isFull) rows.push([entry]);
    else row.push(entry);
  }
  return rows;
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
