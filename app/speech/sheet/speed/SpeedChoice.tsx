import { Fragment, type ReactNode, useId } from 'react';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';

interface SpeedChoiceProps<Value> {
  label: string;
  /** Stands in the label's place. */
  head?: ReactNode;
  value: Value | undefined;
  /** `name` is for screen readers; `before` is a word that stands before the option, for the eye only. */
  options: { value: Value; text: string; name?: string; title?: string; before?: string }[];
  onChange: (value: Value) => void;
  testId: string;
  /** Before an option's value in its test id; `testId` unless given. */
  optionTestId?: string;
}

/** A label and a few radio buttons drawn as one segmented key. */
export function SpeedChoice<Value extends string | number>(props: SpeedChoiceProps<Value>) {
  const { label, head, value, options, onChange, testId, optionTestId = testId } = props;
  const group = useId();
  return (
    <div className="speed-choice" role="radiogroup" aria-label={label} data-testid={testId}>
      {head ?? <span className="speed-label">{label}</span>}
      <div className="speed-segments" onPointerDownCapture={preventWhileKeyboardUp}>
        {options.map((option) => (
          <Fragment key={option.value}>
            {option.before && <span aria-hidden>{option.before}</span>}
            <label className={option.value === value ? 'on' : undefined} title={option.title}>
              <input
                type="radio"
                name={group}
                aria-label={option.name}
                data-testid={`${optionTestId}-${option.value}`}
                checked={option.value === value}
                onChange={() => onChange(option.value)}
              />
              {option.text}
            </label>
          </Fragment>
        ))}
      </div>
    </div>
  );
}
