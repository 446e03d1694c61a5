import type { InputHTMLAttributes, ReactNode } from 'react';

interface FieldProps extends InputHTMLAttributes<HTMLInputElement> {
  label: ReactNode;
  hint?: ReactNode;
}

/** A line to write into, with its label above and, where it needs one, a hint below. */
export const Field = ({ label, hint, className = '', ...rest }: FieldProps) => (
  <label className="field">
    <span>{label}</span>
    <input className={`input ${className}`.trim()} {...rest} />
    {hint && <small className="hint">{hint}</small>}
  </label>
);

/** Attributes for a box whose text the keyboard must leave as typed: codes, keys, commands. */
export const verbatimInput = {
  autoCapitalize: 'none',
  autoComplete: 'off',
  autoCorrect: 'off',
  spellCheck: false,
} as const;
