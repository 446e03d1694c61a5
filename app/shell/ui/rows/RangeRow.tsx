import { type CSSProperties, useId, useRef, useState } from 'react';
import { useWaits } from '~/shell/ui/Button';
import { type ControlRowProps, labelledBy, RowError, RowText } from './RowText';

interface RangeRowProps extends ControlRowProps {
  value: number;
  min: number;
  max: number;
  step?: number;
  /** Words the value for the eye and for a screen reader: "+3 dB". */
  format?: (value: number) => string;
  /** Called on release, and only when the value differs. */
  onChange: (value: number) => void;
  /** Called for every step of a drag, for a live preview. */
  onMove?: (value: number) => void;
  /** Goes on the value's text. */
  valueTestId?: string;
}

/** A slider with its value beside the label. Dragging only shows the value; releasing reports it. */
export function RangeRow(props: RangeRowProps) {
  const { label, hint, value, min, max, step = 1, format = String, onChange, onMove, disabled, error, testId } = props;
  const id = useId();
  const [dragged, setDragged] = useState<number>();
  const pressed = useRef(false);
  const shown = dragged ?? value;
  const waits = useWaits(props.busy);

  const press = () => {
    pressed.current = true;
  };
  const move = (to: number) => {
    if (waits) return;
    onMove?.(to);
    // A screen reader moves the slider without a press, so no release will follow.
    if (pressed.current) setDragged(to);
    else onChange(to);
  };
  const endDrag = () => {
    pressed.current = false;
    setDragged(undefined);
  };
  const release = () => {
    endDrag();
    if (shown !== value) onChange(shown);
  };
  // The finger went on to scroll the page.
  const cancel = () => {
    endDrag();
    if (shown !== value) onMove?.(value);
  };

  return (
    <div className="ui-row">
      <div className="ui-row-main ui-row-wraps">
        <RowText id={id} label={label} hint={hint} />
        <span className="ui-range-value" data-testid={props.valueTestId} aria-hidden>
          {format(shown)}
        </span>
        <input
          type="range"
          className="ui-range"
          style={{ '--filled': max > min ? (shown - min) / (max - min) : 0 } as CSSProperties}
          min={min}
          max={max}
          step={step}
          value={shown}
          aria-valuetext={format(shown)}
          disabled={disabled}
          aria-disabled={waits || undefined}
          data-testid={testId}
          onChange={(event) => move(event.target.valueAsNumber)}
          onPointerDown={press}
          onKeyDown={press}
          onPointerUp={release}
          onKeyUp={release}
          onBlur={release}
          onPointerCancel={cancel}
          {...labelledBy(id, hint)}
        />
      </div>
      <RowError error={error} />
    </div>
  );
}
