import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import type { ChosenHeight } from '~/composer/box/storedHeight';
import { useTranslate } from '~/i18n/runtime';
import { capturePointer } from '~/shell/gestures/press';
import './grip.css';

const slopPx = 4;
const doubleTapMs = 350;
const never = Number.NEGATIVE_INFINITY;

interface GripProps {
  testId: string;
  /** The height that the user chose for what the grip sizes. */
  chosen: ChosenHeight;
  /** The height that a drag starts from; undefined while there is nothing to size. */
  height: () => number | undefined;
  /** Where the height would be with the grip under the finger. Dragging up grows. */
  onDrag: (height: number) => void;
  onDragEnd: (height: number) => void;
  onTap?: () => void;
  onDoubleTap: () => void;
  /** An arrow key asks for a step up, or for one down with −1. */
  onStep: (direction: 1 | -1) => void;
}

/** A handle that changes the height of what is below it, and leaves the focus where it is. */
export function Grip({ testId, chosen, height, onDrag, onDragEnd, onTap, onDoubleTap, onStep }: GripProps) {
  const t = useTranslate();
  const press = useRef<{ y: number; from: number; to?: number }>(null);
  const tappedAt = useRef(never);

  const hold = (event: PointerEvent) => {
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
  const move = ({ clientY }: PointerEvent) => {
    const held = press.current;
    if (!held || (held.to === undefined && Math.abs(held.y - clientY) < slopPx)) return;
    held.to = held.from + held.y - clientY;
    onDrag(held.to);
  };
  const release = ({ timeStamp }: PointerEvent) => {
    const held = press.current;
    if (!held) return;
    press.current = null;
    tappedAt.current = held.to === undefined ? timeStamp : never;
    if (held.to === undefined) onTap?.();
    else onDragEnd(held.to);
  };
  const type = (event: KeyboardEvent) => {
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
      onPointerDown={hold}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={release}
      onKeyDown={type}
    />
  );
}
