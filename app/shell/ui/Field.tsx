import type { ComponentProps, ReactNode } from 'react';
import { useWaits } from './Button';

interface WaitProps {
  /** A request is under way. The text can be read and copied meanwhile, but not changed. */
  waits?: boolean;
}

/** A line to write into, whose label stands elsewhere. */
export function Input({ waits, readOnly, className = '', ...rest }: ComponentProps<'input'> & WaitProps) {
  const isWaiting = useWaits(waits);
  return <input className={`input ${className}`.trim()} readOnly={readOnly || isWaiting} {...rest} />;
}

interface LabelProps {
  label: ReactNode;
  hint?: ReactNode;
}

/** A line to write into, with its label above and, where it needs one, a hint below. */
export const Field = ({ label, hint, ...rest }: ComponentProps<typeof Input> & LabelProps) => (
  <label className="field">
    <span>{label}</span>
    <Input {...rest} />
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
