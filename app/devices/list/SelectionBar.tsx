/*
 * Shows how many devices are selected and offers to end the selection, select what is in view or
 * clear everything. The selection itself belongs to the parent: the bar gets it as `selected` and
 * hands back a complete new list through `onSelect`. The close button and the back handler both
 * end in `onDone`.
 */
import { X } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { mergeUnique } from '~/lib/data/lists';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { Key } from '~/shell/ui/Key';

interface SelectionBarProps {
  selected: string[];
  /** The ids of the rows in view, which "Select all" adds. */
  shown: string[];
  /**
   * Receives the whole new selection, not the ids that were added or removed.
   */
  onSelect: (ids: string[]) => void;
  onDone: () => void;
}

/** The page's header while several devices are being selected. */
export function SelectionBar({ selected, shown, onSelect, onDone }: SelectionBarProps) {
  const t = useTranslate();
  const bar = useFocusBack<HTMLDivElement>();
  useBackClose(true, onDone);
  // `every` is true for an empty list, so the length check keeps the button on "Select all" when
  // no row is in view. Selected a, b, c with a, b in view counts as all, and the button then
  // clears c too.
  const hasAll = shown.length > 0 && shown.every((id) => selected.includes(id));
  return (
    <div ref={bar} className="selection-bar">
      <Key look="icon" aria-label={t('threads.selectDone')} title={t('threads.selectDone')} onClick={onDone}>
        <X size="1em" aria-hidden />
      </Key>
      <h1 aria-live="polite">{t('threads.selectedCount', { count: selected.length })}</h1>
      <Key look="quiet" onClick={() => onSelect(hasAll ? [] : mergeUnique(selected, shown))}>
        {t(hasAll ? 'threads.selectNone' : 'threads.selectAll')}
      </Key>
    </div>
  );
}
