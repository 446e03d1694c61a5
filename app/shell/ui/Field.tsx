import type { InputHTMLAttributes, ReactNode } from 'react';
import { useWaits } from './Button';

interface FieldProps extends InputHTMLAttributes<HTMLInputElement> {
  label: ReactNode;
  hint?: ReactNode;
  /** A request is under way. The text can be read and copied meanwhile, but not changed. */
  waits?: boolean;
}

/** A line to write into, with its label above and, where it needs one, a hint below. */
export function Field({ label, hint, waits, readOnly, className = '', ...rest }: FieldProps) {
  const isWaiting = useWaits(waits);
  return (
    <label className="field">
      <span>{label}</span>
      <input className={`input ${className}`.trim()} readOnly={readOnly || isWaiting} {...rest} />
      {hint && <small className="hint">{hint}</small>}
    </label>
  );
}

/** Attributes for a box whose text the keyboard must leave as typed: codes, keys, commands. */
export const verbatimInput = {
  autoCapitalize: 'none',
  autoComplete: 'off',
  autoCorrect: 'off',
  spellCheck: false,
} as const;
