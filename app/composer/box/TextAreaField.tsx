import type { ReactNode } from 'react';
import { useWaits } from '~/shell/ui/Button';
import { AutoGrow, type AutoGrowProps } from './AutoGrow';

interface TextAreaFieldProps extends AutoGrowProps {
  label: ReactNode;
  hint?: ReactNode;
}

/** A labelled text box of several lines, which grows with its text. */
export function TextAreaField({ label, hint, ...rest }: TextAreaFieldProps) {
  const isWaiting = useWaits();
  return (
    <label className="field">
      <span>{label}</span>
      <AutoGrow className="input" maxRows={16} readOnly={isWaiting} {...rest} />
      {hint && <small className="hint">{hint}</small>}
    </label>
  );
}
