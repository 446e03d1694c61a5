/*
 * Draws a labelled native select and turns the picked text back into a typed value. Values enter
 * the DOM through `String`, and `pick` looks the text up among the options before it reports. The
 * choice on show follows `value`, so a pick that the caller does not take up falls back.
 */
import { useId } from 'react';
import { useWaits } from '~/shell/ui/Button';
import { type ControlRowProps, labelledBy, RowError, RowText } from './RowText';
import { Select } from './Select';

interface SelectRowProps<Value> extends ControlRowProps {
  value: Value;
  /**
   * Values must differ as text too: 1 and "1" would share a key, and `pick` would report the first
   * for both.
   */
  options: readonly { value: Value; label: string; disabled?: boolean }[];
  onChange: (value: Value) => void;
  /** The list is about to open. */
  onOpen?: () => void;
}

/** One of many values, picked from the system's own list. A value that no option has shows as it is. */
export function SelectRow<Value extends string | number | null>(props: SelectRowProps<Value>) {
  const { label, hint, value, options, onChange, onOpen, disabled, busy, error, testId } = props;
  const waits = useWaits(busy);
  const id = useId();
  // With options 0 and 10, picking the second gives "10", which finds that option and reports the
  // number 10. While the control waits, nothing is reported.
  const pick = (text: string) => {
    const option = options.find((one) => String(one.value) === text);
    if (option && !waits) onChange(option.value);
  };
  return (
    <div className="ui-row">
      <label className="ui-row-main ui-row-wraps">
        <RowText id={id} label={label} hint={hint} />
        <Select
          value={String(value)}
          disabled={disabled}
          aria-disabled={waits || undefined}
          data-testid={testId}
          onFocus={onOpen}
          onChange={(event) => pick(event.target.value)}
          {...labelledBy(id, hint)}
        >
          {!options.some((option) => option.value === value) && (
            <option value={String(value)} disabled>
              {value}
            </option>
          )}
          {options.map((option) => (
            <option key={String(option.value)} value={String(option.value)} disabled={option.disabled}>
              {option.label}
            </option>
          ))}
        </Select>
      </label>
      <RowError error={error} />
    </div>
  );
}
