/*
 * Draws a radio button for each option and reports the picked option's own value. The DOM holds
 * values only as text, but each handler keeps its option, so 2 comes back as the number 2 and null
 * as null. The caller owns the choice: a pick stays ticked only once `value` has changed to it.
 */
import { type ReactNode, useId } from 'react';
import { useWaits } from '~/shell/ui/Button';
import { type ControlRowProps, labelledBy, RowError, RowText } from './RowText';

interface Choice<Value> {
  value: Value;
  label: ReactNode;
  hint?: ReactNode;
  disabled?: boolean;
  testId?: string;
}

interface ChoiceListProps<Value> extends ControlRowProps {
  /** Leaves the label to screen readers, where a heading above says the same. */
  hideLabel?: boolean;
  /**
   * Compared by `===`, so undefined, or a value that no option has, leaves all buttons unticked.
   */
  value: Value | undefined;
  options: readonly Choice<Value>[];
  onChange: (value: Value) => void;
}

/** One of a few values, all in view as radio buttons. `testId` goes on the group. */
export function ChoiceList<Value extends string | number | boolean | null>(props: ChoiceListProps<Value>) {
  const { label, hideLabel, hint, value, options, onChange, disabled, busy, error, testId } = props;
  const waits = useWaits(busy);
  // As the shared `name` it makes the browser untick one button when another is picked; with the
  // index added it ties each button to its own text.
  const id = useId();
  return (
    <fieldset className="ui-row ui-choices" disabled={disabled} data-testid={testId}>
      <legend className={hideLabel ? 'visually-hidden' : undefined}>{label}</legend>
      {options.map((option, index) => (
        <label key={String(option.value)} className="ui-row-main ui-choice">
          <input
            type="radio"
            className="ui-radio"
            name={id}
            value={String(option.value)}
            checked={option.value === value}
            disabled={option.disabled}
            aria-disabled={waits || undefined}
            data-testid={option.testId}
            onChange={() => waits || onChange(option.value)}
            {...labelledBy(`${id}-${index}`, option.hint)}
          />
          <RowText id={`${id}-${index}`} label={option.label} hint={option.hint} />
        </label>
      ))}
      {hint && <p className="hint">{hint}</p>}
      <RowError error={error} />
    </fieldset>
  );
}
