import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import './listTools.css';

interface FilterChipProps {
  label: string;
  onClear: () => void;
  /** Shown after the label. */
  children?: ReactNode;
}

/** A filter that is active, with a key that removes it. */
export function FilterChip({ label, onClear, children }: FilterChipProps) {
  const remove = useTranslate()('chats.spaceRemove', { name: label });
  return (
    <span className="filter-chip space-chip">
      <span className="space-chip-name">{label}</span>
      {children}
      <button type="button" className="space-chip-x" aria-label={remove} title={remove} onClick={onClear}>
        ×
      </button>
    </span>
  );
}
