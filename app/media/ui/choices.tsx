import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from '~/lib/dom/classNames';
import { Button } from '~/shell/ui/Button';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';
import './choices.css';

interface ToggleStripProps<Value> {
  label: string;
  value: Value | undefined;
  choices: readonly { value: Value; label: string }[];
  onChoose: (value: Value) => void;
  testId?: string;
}

/** A row of pills, of which at most one is pressed. It scrolls sideways and keeps that one in view. */
export function ToggleStrip<Value extends string>({
  label,
  value,
  choices,
  onChoose,
  testId,
}: ToggleStripProps<Value>) {
  return (
    // A pill that arrives later can push the chosen one out of view.
    <ScrollStrip chosen={`${value} ${choices.length}`} className="toggle-strip">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset can't be the scrolling row */}
      <div className="pills" role="group" aria-label={label} data-testid={testId}>
        {choices.map((choice) => (
          <button
            key={choice.value}
            type="button"
            className={classNames('pill', choice.value === value && 'on')}
            aria-pressed={choice.value === value}
            onClick={() => onChoose(choice.value)}
          >
            {choice.label}
          </button>
        ))}
      </div>
    </ScrollStrip>
  );
}

interface RadioPillsProps<Value> {
  label: string;
  value: Value | undefined;
  choices: readonly { value: Value; label: string; tooltip?: string }[];
  onChoose: (value: Value) => void;
  /** The chosen one is on its way to the server. */
  busy?: boolean;
  testId?: string;
}

/** A labelled row of pills, of which one is chosen. */
export function RadioPills<Value extends string | number>(props: RadioPillsProps<Value>) {
  const { label, value, choices, onChoose, busy, testId } = props;
  return (
    <div className="radio-pills" role="radiogroup" aria-label={label} data-testid={testId}>
      <p className="media-heading" aria-hidden>
        {label}
      </p>
      {choices.map((choice) => (
        <Button
          key={choice.value}
          role="radio"
          className={classNames('pill', choice.value === value && 'on')}
          aria-checked={choice.value === value}
          aria-busy={(busy && choice.value === value) || undefined}
          title={choice.tooltip}
          waits={busy}
          onClick={() => onChoose(choice.value)}
        >
          {choice.label}
        </Button>
      ))}
    </div>
  );
}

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
