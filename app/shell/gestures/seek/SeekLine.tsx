import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { hapticTick } from '~/core/native/haptics';
import { observeWidth } from '~/lib/dom/layout';
import { leavesSlider } from '~/shell/dpad/dpadMode';
import { followSeek } from './followSeek';
import { fractionOf, keyTarget, timeAt, visibleMarks } from './positions';
import './seek.css';

interface SeekLineProps {
  /** In seconds. Without a duration the line is empty and disabled. */
  dur?: number | null;
  pos?: number | null;
  /** Times of sentences or chapters. */
  marks?: number[];
  /** Dragging and the arrow keys go from mark to mark. */
  snap?: boolean;
  /** Called when the line gets the focus. A key that is pressed while there are no marks waits for these. */
  loadMarks?: () => Promise<number[]>;
  disabled?: boolean;
  /** How far an arrow key goes, in seconds. */
  step?: number;
  onMove?: (pos: number) => void;
  /** Called with the position after a drag or a key press. */
  onEnd?: (pos: number) => void;
  onCancel?: () => void;
  /** A larger element on which the line can be dragged as well. Its touch action must leave sideways drags to it. */
  surface?: RefObject<HTMLElement | null>;
  /** A handle on the surface, which may lie away from the line. */
  grab?: RefObject<HTMLElement | null>;
  /** Renders the line in its own row, which is then the drag surface. */
  tap?: boolean;
  /** What the row shows before the line. */
  head?: ReactNode;
  fill?: boolean;
  label: string;
  valueText?: string;
  className?: string;
}

const leastStepSeconds = 5;
const steps = 20;
const tickMs = 8;
const noMarks: number[] = [];

/** A haptic tick for each mark that a drag passes. */
function useMarkTicks(pos: number, felt: boolean) {
  const last = useRef<number>(undefined);
  useEffect(() => {
    if (felt && last.current !== undefined && last.current !== pos) hapticTick(tickMs);
    last.current = felt ? pos : undefined;
  }, [pos, felt]);
}

/** The app's time slider. It only reports positions; its parent moves the player. */
export function SeekLine(props: SeekLineProps) {
  const { marks = noMarks, snap = false, disabled = false, surface, grab, tap = false, className = '' } = props;
  const dur = props.dur && props.dur > 0 ? props.dur : 0;
  const pos = props.pos ?? 0;
  const track = { dur, marks, snap };
  const open = !disabled && dur > 0;

  const line = useRef<HTMLDivElement>(null);
  const row = useRef<HTMLDivElement>(null);
  const [width, setWidth] = useState(0);
  const [dragging, setDragging] = useState(false);
  useMarkTicks(pos, dragging && marks.length > 0);

  const isOpen = useEffectEvent(() => open);
  const timeUnder = (x: number) => (line.current ? timeAt(x, line.current.getBoundingClientRect(), track) : 0);
  const move = useEffectEvent((x: number) => {
    setDragging(true);
    props.onMove?.(timeUnder(x));
  });
  const end = useEffectEvent((x: number) => {
    setDragging(false);
    props.onEnd?.(timeUnder(x));
  });
  const cancel = useEffectEvent(() => {
    setDragging(false);
    props.onCancel?.();
  });

  useEffect(() => (line.current ? observeWidth(line.current, setWidth) : undefined), []);

  useEffect(() => {
    const ownRow = tap ? row.current : null;
    const area = surface ? surface.current : ownRow;
    if (!area || !line.current) return;
    return followSeek(area, {
      line: line.current,
      atOnce: !surface,
      grab: () => grab?.current,
      isOpen: () => isOpen(),
      onMove: (x) => move(x),
      onEnd: (x) => end(x),
      onCancel: () => cancel(),
    });
  }, [surface, grab, tap]);

  const step = props.step ?? Math.max(leastStepSeconds, dur / steps);
  const onKeyDown = (event: KeyboardEvent) => {
    if (!open || leavesSlider(event)) return;
    const targetAmong = (known: number[]) => keyTarget(event.key, pos, step, { ...track, marks: known });
    const target = targetAmong(marks);
    if (target === undefined) return;
    event.preventDefault();
    if (marks.length || !props.loadMarks) props.onEnd?.(target);
    else void props.loadMarks().then((loaded) => props.onEnd?.(targetAmong(loaded) ?? target));
  };

  const at = `${fractionOf(pos, dur) * 100}%`;
  const names = ['seek-line', dragging && 'dragging', !tap && className];
  const slider = (
    <div
      ref={line}
      className={names.filter(Boolean).join(' ')}
      data-testid="seek-line"
      role="slider"
      tabIndex={open ? 0 : -1}
      aria-label={props.label}
      aria-valuemin={0}
      aria-valuemax={Math.round(dur)}
      aria-valuenow={Math.round(pos)}
      aria-valuetext={props.valueText}
      aria-disabled={!open || undefined}
      onFocus={props.loadMarks}
      onKeyDown={onKeyDown}
    >
      <span className="seek-done" style={{ width: at }} />
      {props.fill && <span className="seek-fill" data-testid="seek-fill" aria-hidden="true" style={{ width: at }} />}
      {visibleMarks(track, width).map((mark) => (
        <span key={mark} className="seek-mark" style={{ left: `${mark * 100}%` }} />
      ))}
      <span className="seek-thumb" style={{ left: at }} />
    </div>
  );
  if (!tap) return slider;
  return (
    <div
      ref={row}
      className={['seek-row', props.head && 'strip', className].filter(Boolean).join(' ')}
      data-testid="seek-row"
    >
      {props.head}
      {slider}
    </div>
  );
}
