import { classNames } from '~/lib/dom/classNames';
import { ScrollStrip } from '~/shell/ui/tabs/ScrollStrip';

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
