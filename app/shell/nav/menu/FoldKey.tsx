/*
 * Renders the chevron button that folds and unfolds a part of the menu. It keeps no state of its
 * own: the caller passes `unfolded` in and changes it in `onToggle`.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';

interface FoldKeyProps {
  /** The name of the section that it folds. */
  name: string;
  unfolded: boolean;
  onToggle: () => void;
  testId?: string;
}

export function FoldKey({ name, unfolded, onToggle, testId }: FoldKeyProps) {
  const t = useTranslate();
  // The label names what a press will do, so an unfolded section gets the `nav.fold` text.
  const label = t(unfolded ? 'nav.fold' : 'nav.unfold', { name });
  return (
    <button
      type="button"
      className="icon-key menu-fold"
      data-testid={testId}
      title={label}
      aria-label={label}
      aria-expanded={unfolded}
      onClick={onToggle}
    >
      {unfolded ? <ChevronDown size="1em" aria-hidden /> : <ChevronRight size="1em" aria-hidden />}
    </button>
  );
}
