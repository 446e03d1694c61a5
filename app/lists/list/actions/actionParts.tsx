/*
 * Holds the parts that a list screen puts around ListActions: the header while selecting, the open
 * sheet, and the toast. Each reads what it shows from the stores of actions or from props and
 * changes it only through actions. The header turns ticks into targets for the bulk menu, the
 * sheets run an action on them, and the toast tells how it went.
 */
import { X } from 'lucide-react';
import { useEffect } from 'react';
import { goneSessions } from '~/core/sessions/cachedLists';
import { rowStore } from '~/core/sessions/rows/rowStore';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { afterVisible } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import type { ArrangedList, ListEntry } from '~/sessions/chats/arrangeList';
import { groupByPerson } from '~/sessions/chats/people';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useFollow } from '~/shell/notices/useFollow';
import { useBackClose } from '~/shell/overlay/backStack';
import { useIdlePreload } from '~/shell/start/firstContent';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';
import { isTicked, type ListActions } from './ListActions';

interface SelectBarProps {
  actions: ListActions;
  /**
   * Chats, not rows: a person with 3 chats can fill 3 places here, so the title counts targets and
   * not this set.
   */
  ticked: ReadonlySet<string>;
  /** The lines that the list shows now. */
  entries: ListEntry[];
  people: ArrangedList['people'];
  /** A person's chats are one row. */
  merged: boolean;
}

/** The page's header while rows are being selected. */
export function SelectBar({ actions, ticked, entries, people, merged }: SelectBarProps) {
  const t = useTranslate();
  const bar = useFocusBack<HTMLElement>();
  useBackClose(true, actions.stopSelecting);
  // A search or a filter may have hidden rows since they were ticked.
  const known = useStore(rowStore);
  // Sessions in this set are left out below, even if rowStore still has their row.
  const gone = useStore(goneSessions);
  // Looks the ticks up in the store of known rows, not in the lines on show. With 4 ticked, 1 gone
  // and 1 unknown to the store, 2 chats remain; the ticks themselves aren't changed.
  const chats = [...ticked].flatMap((session) => (gone.has(session) ? [] : (known.get(session) ?? [])));
  // Grouped anew from the ticked chats, because people describes the list on show and may lack
  // those that a filter hides.
  const chosen = merged ? groupByPerson(chats) : { rows: chats, people: undefined };
  const targets = chosen.rows.map((row) => ({ row, rooms: chosen.people?.get(row.session)?.rooms ?? [row] }));
  // Each row is spread into all its chats, since these go to actions.select and are compared with
  // ticks, which are both by chat.
  const shown = entries.flatMap((entry) =>
    entry.kind === 'row' ? (people.get(entry.row.session)?.rooms ?? [entry.row]).map(({ session }) => session) : [],
  );
  const inSight = new Set(shown);
  // A target is hidden only if none of its chats is in sight. One with the chats noor and noor1
  // isn't counted while noor1 shows.
  const hidden = targets.filter(({ rooms }) => !isTicked(inSight, rooms)).length;
  // Only lines on show matter: hidden ticks neither help nor hinder. The length check keeps an
  // empty list from counting as fully ticked.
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
      <h1 aria-live="polite">
        {t('threads.selectedCount', { count: targets.length })}{' '}
        {hidden > 0 && <small>{t('threads.selectedHidden', { count: hidden })}</small>}
      </h1>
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

const LazyRowSheet = lazyPart(async () => (await import('./RowSheet')).RowSheet);
const LazyBulkSheet = lazyPart(async () => (await import('./BulkSheet')).BulkSheet);
/**
 * Comes from the same module as the bulk sheet, so after the bulk menu has been loaded the import
 * finds it ready.
 */
const LazyStopSheet = lazyPart(async () => (await import('./BulkSheet')).StopSheet);
const LazyBubbleBlockedSheet = lazyPart(
  async () => (await import('~/sessions/menu/BubbleBlockedSheet')).BubbleBlockedSheet,
);

/** The one sheet that is open over a list. */
export function ListSheets({ actions }: { actions: ListActions }) {
  const sheet = useStore(actions.sheet);
  // Taken here and not in the row sheet, because this component stays when that sheet closes.
  const follow = useFollow();
  // The menu of a row is fetched while the page is idle, so that its first opening need not wait.
  useIdlePreload(LazyRowSheet.load);
  return (
    <>
      {sheet?.kind === 'row' && (
        <LazyRowSheet name={sheet.name} target={sheet.target} actions={actions} follow={follow} />
      )}
      {sheet?.kind === 'bulk' && <LazyBulkSheet name={sheet.name} targets={sheet.targets} actions={actions} />}
      {sheet?.kind === 'stop' && <LazyStopSheet {...sheet} actions={actions} />}
      {sheet?.kind === 'bubble-blocked' && <LazyBubbleBlockedSheet onClose={actions.closeSheet} />}
    </>
  );
}

/**
 * In milliseconds, so six seconds.
 */
const undoMs = 6_000;

/** How the last action went, in the dock, where it shows however far the list is scrolled. One that offers Undo goes away by itself. */
export function ListToast({ actions }: { actions: ListActions }) {
  const toast = useStore(actions.toast);
  // Runs after a toast has been rendered here, once for each new toast object, and calls its
  // report if it has one.
  useEffect(() => toast?.report?.worked(), [toast]);
  useEffect(() => {
    // A failure stays until it is dismissed or another action begins, even if it offers Undo, so
    // there is time to read it and try again.
    if (!toast?.undo || toast.failed) return;
    // What this returns serves as the effect's cleanup, which React runs when the toast changes or
    // the component goes.
    return afterVisible(undoMs, actions.clearToast);
  }, [toast, actions]);
  // Must come after both effects, since hooks can't follow a return that only some renders take.
  if (!toast) return null;
  return (
    <Toast failed={toast.failed} onUndo={toast.undo} onDismiss={actions.clearToast} testId="list-toast">
      {toast.text}
    </Toast>
  );
}
