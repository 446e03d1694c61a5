/*
 * Draws a set of choices as buttons that act as one radio group. It keeps no state: the caller
 * passes the chosen value in, hears of a press through `onChoose`, and must pass the new value
 * back for the mark to move.
 */
import { classNames } from '~/lib/dom/classNames';
import { Button } from '~/shell/ui/Button';
import './radioPills.css';

interface RadioPillsProps<Value> {
  label: string;
  /**
   * When undefined or not among the choices, no pill is checked.
   */
  value: Value | undefined;
  /**
   * Each value is also its pill's React key, so it must be unique.
   */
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
