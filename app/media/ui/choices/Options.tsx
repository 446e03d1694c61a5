import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '~/shell/ui/Button';
import './options.css';

interface OptionsProps {
  role?: 'radiogroup' | 'group';
  label: string;
  testId?: string;
  children: ReactNode;
}

/** A sheet's list of options. Unlike native radios they act on a press only, never on an arrow key. */
export function Options({ role = 'group', label, testId, children }: OptionsProps) {
  const named = { role, 'aria-label': label };
  return (
    <div className="media-options" data-testid={testId} {...named}>
      {children}
    </div>
  );
}

interface OptionProps {
  /** One of a radio group; otherwise it toggles. */
  radio?: boolean;
  label: string;
  hint?: string;
  chosen?: boolean;
  disabled?: boolean;
  waits?: boolean;
  onClick: () => void;
}

export function Option({ radio, label, hint, chosen = false, disabled, waits, onClick }: OptionProps) {
  const state = radio ? { role: 'radio', 'aria-checked': chosen } : { 'aria-pressed': chosen };
  return (
    <Button
      className={chosen ? 'on' : undefined}
      disabled={disabled}
      waits={waits}
      onClick={() => onClick()}
      {...state}
    >
      <span className="option-mark">{chosen && !radio && <Check size="1em" strokeWidth={3} aria-hidden />}</span>
      <span>
        {label} {hint && <small>{hint}</small>}
      </span>
    </Button>
  );
}
