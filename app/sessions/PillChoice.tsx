import { useId } from 'react';
import './pillChoice.css';

interface PillChoiceProps<Value> {
  label: string;
  /** Shows the label before the choices, and not only to screen readers. */
  showLabel?: boolean;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
}

/** A few radio buttons, drawn side by side as one bar. */
export function PillChoice<Value extends string>(props: PillChoiceProps<Value>) {
  const { label, showLabel, value, options, onChange } = props;
  const name = useId();
  return (
    <div className="pill-choice" role="radiogroup" aria-label={label}>
      {showLabel && <span className="hint">{label}</span>}
      {options.map((option) => (
        <label key={option.value} className={option.value === value ? 'key on' : 'key'}>
          <input type="radio" name={name} checked={option.value === value} onChange={() => onChange(option.value)} />
          {option.label}
        </label>
      ))}
    </div>
  );
}
