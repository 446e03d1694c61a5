/*
 * An icon key whose label names the style; the label is both tooltip and accessible name, since
 * the chevron is hidden from screen readers.
 */
import { ChevronRight } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

/** Leads one level down, into a style. */
export function OpenStyleKey({ name, onClick }: { name: string; onClick: () => void }) {
  const label = useTranslate()('media.practiceStyleOpen', { name });
  return (
    <Key look="icon" aria-label={label} title={label} onClick={() => onClick()}>
      <ChevronRight size="1em" aria-hidden />
    </Key>
  );
}
