/*
 * Draws a checkbox that is announced as a switch, and reports the state the user asks for without
 * storing it. The switch moves for good only when the caller passes the new `checked` back.
 */
import { useId } from 'react';
import { useWaits } from '~/shell/ui/Button';
import { type ControlRowProps, labelledBy, RowError, RowText } from './RowText';

interface SwitchRowProps extends ControlRowProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
}

/** A setting that is on or off. The whole row toggles it. */
export function SwitchRow({ label, hint, checked, onChange, disabled, busy, error, testId }: SwitchRowProps) {
  // Also true when a surrounding `WaitingContext` waits. The input stays enabled then, so the
  // handler itself has to drop the change.
  const waits = useWaits(busy);
  const id = useId();
  return (
    <div className="ui-row">
      <label className="ui-row-main">
        <RowText id={id} label={label} hint={hint} />
        <input
          type="checkbox"
          role="switch"
          className="ui-switch"
          checked={checked}
          aria-checked={checked}
          disabled={disabled}
          aria-disabled={waits || undefined}
          data-testid={testId}
          onChange={(event) => waits || onChange(event.target.checked)}
          {...labelledBy(id, hint)}
        />
      </label>
      <RowError error={error} />
    </div>
  );
}
