import type { ReactNode } from 'react';
import { groupBy } from '~/lib/data/lists';
import { useTimedState } from '~/lib/useTimedState';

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
const keysInRow = 3;

interface ItemRow {
  group: number;
  sub?: string;
  items: ChatMenuItem[];
}

/** The rows that the keys are laid out in. */
function menuItemRows(items: ChatMenuItem[]): ItemRow[] {
  const sorted = [...items].sort((one, two) => one.group - two.group || (one.order ?? 0) - (two.order ?? 0));
  return [...groupBy(sorted, ({ group }) => String(group)).values()].flatMap((own): ItemRow[] => {
    const { group = 0, sub } = own[0] ?? {};
    if (sub) return [{ group, sub, items: own }];
    const starts = own.flatMap((_, at) => (at % keysInRow ? [] : [at]));
    return starts.map((at) => ({ group, items: own.slice(at, at + keysInRow) }));
  });
}

/** A thread's actions, and a note with the result of the last one. */
export function ChatMenuGrid({ build }: { build: (showNote: (text: string) => void) => ChatMenuItem[] }) {
  const [note, showNote] = useTimedState<string>(noteMs);
  return (
    <>
      {menuItemRows(build(showNote)).map(({ group, sub, items }) => (
        <div
          key={items[0]?.key}
          className={`menu-chat-row-items g${String(group).replace('.', '_')} ${sub ? 'sub' : ''}`.trim()}
        >
          {sub && <span className="menu-chat-sub-label">{sub}</span>}
          {items.map(({ key, node }) => (
            <span key={key} className="menu-chat-item">
              {node}
            </span>
          ))}
        </div>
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
