import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { capturePointer } from '~/shell/gestures/press';
import { swallowClickNear } from '~/shell/gestures/swallowClick';
import type { ChosenHeight } from './composerHeight';
import './grip.css';

const slopPx = 4;
const doubleTapMs = 350;
const never = Number.NEGATIVE_INFINITY;

interface GripProps {
  testId: string;
  /** The height that the user has chosen, for screen readers. */
  chosen: ChosenHeight;
  /** The height that a drag starts from; undefined while there is nothing to size. */
  height: () => number | undefined;
  /** Called with the new height during a drag. Dragging up makes it larger. */
  onDrag: (height: number) => void;
  onDragEnd: (height: number) => void;
  onTap?: () => void;
  onDoubleTap: () => void;
  /** Called for Arrow Up (1) and Arrow Down (−1). */
  onStep: (direction: 1 | -1) => void;
}

/** A handle that resizes the element below it, without taking the focus. */
export function Grip({ testId, chosen, height, onDrag, onDragEnd, onTap, onDoubleTap, onStep }: GripProps) {
  const t = useTranslate();
  const press = useRef<{ y: number; from: number; to?: number }>(null);
  const tappedAt = useRef(never);

  const onPointerDown = (event: PointerEvent) => {
    event.preventDefault();
    const from = height();
    if (from === undefined) return;
    if (event.timeStamp - tappedAt.current < doubleTapMs) {
      tappedAt.current = never;
      onDoubleTap();
      return;
    }
    capturePointer(event.currentTarget, event.pointerId);
    press.current = { y: event.clientY, from };
  };
  const onPointerMove = ({ clientY }: PointerEvent) => {
    const drag = press.current;
    if (!drag || (drag.to === undefined && Math.abs(drag.y - clientY) < slopPx)) return;
    drag.to = drag.from + drag.y - clientY;
    onDrag(drag.to);
  };
  const onPointerEnd = ({ timeStamp, clientX, clientY }: PointerEvent) => {
    const drag = press.current;
    if (!drag) return;
    press.current = null;
    tappedAt.current = drag.to === undefined ? timeStamp : never;
    if (drag.to !== undefined) return onDragEnd(drag.to);
    // Its click must not hit the menu that it opens.
    swallowClickNear(clientX, clientY);
    onTap?.();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'ArrowUp') onStep(1);
    else if (event.key === 'ArrowDown') onStep(-1);
    else if (onTap && (event.key === 'Enter' || event.key === ' ')) onTap();
    else return;
    event.preventDefault();
  };

  const label = t('composer.resize');
  return (
    <hr
      className="grip"
      tabIndex={0}
      aria-orientation="horizontal"
      aria-label={label}
      aria-valuenow={chosen ?? 0}
      aria-valuetext={chosen === null ? t('composer.sizeAuto') : undefined}
      title={label}
      data-testid={testId}
      data-dpad-skip
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerEnd}
      onPointerCancel={onPointerEnd}
      onKeyDown={onKeyDown}
    />
  );
}
