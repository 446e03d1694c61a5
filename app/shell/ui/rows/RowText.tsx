import type { ReactNode } from 'react';
import { Note } from '~/shell/ui/Note';
import './controls.css';
import './rows.css';

/** What every row with a control takes. */
export interface ControlRowProps {
  label: ReactNode;
  hint?: ReactNode;
  disabled?: boolean;
  /** A change is being saved. It takes no other meanwhile, but unlike a disabled control it keeps the focus. */
  busy?: boolean;
  /** Shown under the row, such as the `error` of `useSaved`. */
  error?: Error | string;
  /** Goes on the native control. */
  testId?: string;
}

/** The attributes that name a control by the `RowText` with the same id: the hint describes it, and is not its name. */
export const labelledBy = (id: string, hint: ReactNode) => ({
  'aria-labelledby': `${id}-label`,
  'aria-describedby': hint ? `${id}-hint` : undefined,
});

/** A row's label with its hint below. */
export const RowText = ({ id, label, hint }: { id?: string; label: ReactNode; hint?: ReactNode }) => (
  <span className="ui-row-text">
    <span id={id && `${id}-label`}>{label}</span>
    {hint && (
      <span id={id && `${id}-hint`} className="hint">
        {hint}
      </span>
    )}
  </span>
);

/** The failure line under a row. */
export const RowError = ({ error }: Pick<ControlRowProps, 'error'>) =>
  error ? <Note failed>{typeof error === 'string' ? error : error.message}</Note> : null;
