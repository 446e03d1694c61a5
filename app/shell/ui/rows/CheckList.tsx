import type { ReactNode } from 'react';
import { useWaits } from '~/shell/ui/Button';
import { RowText } from './RowText';

interface CheckProps {
  label: ReactNode;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
}

/** One tick box of a `CheckList`. */
export function Check({ label, checked, disabled, onChange }: CheckProps) {
  // The last tick, which has to stay, keeps the focus too.
  const isFixed = useWaits(disabled);
  return (
    <label className="ui-row-main ui-choice">
      <input
        type="checkbox"
        className="ui-check"
        checked={checked}
        aria-disabled={isFixed || undefined}
        onChange={(event) => isFixed || onChange(event.target.checked)}
      />
      <RowText label={label} />
    </label>
  );
}

interface CheckListProps {
  label: ReactNode;
  /** Leaves the label to screen readers, where a row above says the same. */
  hideLabel?: boolean;
  hint?: ReactNode;
  children: ReactNode;
}

/** A group of `Check`s, of which any number are ticked. */
export const CheckList = ({ label, hideLabel, hint, children }: CheckListProps) => (
  <fieldset className="ui-row ui-choices">
    <legend className={hideLabel ? 'visually-hidden' : undefined}>{label}</legend>
    {children}
    {hint && <p className="hint">{hint}</p>}
  </fieldset>
);
