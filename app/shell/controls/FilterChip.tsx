import { useTranslate } from '~/i18n/runtime';
import './listTools.css';

/** A filter that is active, with a key that removes it. */
export function FilterChip({ label, onClear }: { label: string; onClear: () => void }) {
  const remove = useTranslate()('chats.spaceRemove', { name: label });
  return (
    <span className="filter-chip space-chip">
      <span className="space-chip-name">{label}</span>
      <button type="button" className="space-chip-x" aria-label={remove} title={remove} onClick={onClear}>
        ×
      </button>
    </span>
  );
}
