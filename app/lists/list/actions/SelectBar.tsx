/*
 * Stands in for the page header while rows are selected: it counts the ticks, selects all or none,
 * and opens the bulk menu. The ticks live in actions and come in as a prop, so a press changes the
 * store and the bar follows. The targets are worked out on each render and handed to the menu as
 * they are at the press.
 */
import { X } from 'lucide-react';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import type { ArrangedList } from '~/lists/model/arrangeList';
import type { ListEntry } from '~/lists/model/listEntries';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { Key } from '~/shell/ui/Key';
import type { ListActions } from './ListActions';

interface SelectBarProps {
  actions: ListActions;
  /**
   * Session names of chats.
   */
  ticked: ReadonlySet<string>;
  /** All rows of the list, before any filter. */
  rows: SessionRow[];
  /** The lines that the list shows now. */
  entries: ListEntry[];
  people: ArrangedList['people'];
}

/** The page's header while rows are being selected. */
export function SelectBar({ actions, ticked, rows, entries, people }: SelectBarProps) {
  const t = useTranslate();
  const bar = useFocusBack<HTMLElement>();
  // Going back ends the selection instead of leaving the page.
  useBackClose(true, actions.stopSelecting);
  // Taken from the unfiltered rows, so a ticked row that a search hides is still acted on. A row
  // without an entry in people stands for itself alone.
  const targets = rows
    .filter(({ session }) => ticked.has(session))
    .map((row) => ({ row, rooms: people.get(row.session)?.rooms ?? [row] }));
  // Lines that aren't rows give an empty array, which flatMap drops.
  const shown = entries.flatMap((entry) => (entry.kind === 'row' ? entry.row.session : []));
  // every is true for an empty array, so without the length check an empty list would offer to
  // select none.
  const allTicked = shown.length > 0 && shown.every((session) => ticked.has(session));
  return (
    <header ref={bar} className="bar select-bar">
      <Key
        look="icon"
        title={t('threads.selectDone')}
        aria-label={t('threads.selectDone')}
        onClick={actions.stopSelecting}
      >
        <X size="1.1em" aria-hidden />
      </Key>
      <h1 aria-live="polite">{t('threads.selectedCount', { count: ticked.size })}</h1>
      <Key look="quiet" onClick={() => (allTicked ? actions.stopSelecting() : actions.select(shown))}>
        {t(allTicked ? 'threads.selectNone' : 'threads.selectAll')}
      </Key>
      <Key
        look="primary"
        aria-haspopup="dialog"
        disabled={!targets.length}
        onClick={() => actions.sheet.set({ kind: 'bulk', name: 'menu', targets })}
      >
        {t('threads.selectActions')}
      </Key>
    </header>
  );
}
