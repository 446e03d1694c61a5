import type { ReactNode } from 'react';
import { groupBy } from '~/lib/data/lists';
import { useTimedState } from '~/lib/useTimedState';

/** One key in the menu of a thread. */
export interface ChatMenuItem {
  key: string;
  /** Keys of one group stand together, the lowest group first. */
  group: number;
  order?: number;
  /** Heads the row that the whole group then stands in. */
  sub?: string;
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

/** The keys of a thread, and a line that tells how the last one went. */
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
        <button type="button" className="menu-chat-note" data-testid="menu-chat-note" onClick={() => showNote()}>
          <span role="status">{note}</span>
        </button>
      )}
    </>
  );
}
