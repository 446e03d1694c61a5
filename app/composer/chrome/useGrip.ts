import { type PointerEvent, useRef } from 'react';

const slopPx = 4;
const doubleTapMs = 350;

interface GripMoves {
  /** The height that a drag starts from; undefined while there is nothing to drag. */
  height: () => number | undefined;
  /** The grip stands where this height would be. Dragging up grows. */
  onDrag: (height: number) => void;
  onDragEnd: () => void;
  onTap?: () => void;
  onDoubleTap: () => void;
}

/** The pointer handlers of a grip that changes a height. They leave the focus where it is. */
export function useGrip({ height, onDrag, onDragEnd, onTap, onDoubleTap }: GripMoves) {
  const press = useRef<{ y: number; height: number; moved: boolean }>(null);
  const tappedAt = useRef(Number.NEGATIVE_INFINITY);

  const release = ({ timeStamp }: PointerEvent) => {
    const ended = press.current;
    if (!ended) return;
    press.current = null;
    tappedAt.current = ended.moved ? Number.NEGATIVE_INFINITY : timeStamp;
    if (ended.moved) onDragEnd();
    else onTap?.();
  };
  return {
    onPointerDown(event: PointerEvent) {
      event.preventDefault();
      const start = height();
      if (start === undefined) return;
      if (event.timeStamp - tappedAt.current < doubleTapMs) {
        tappedAt.current = Number.NEGATIVE_INFINITY;
        onDoubleTap();
        return;
      }
      event.currentTarget.setPointerCapture(event.pointerId);
      press.current = { y: event.clientY, height: start, moved: false };
    },
    onPointerMove({ clientY }: PointerEvent) {
      const held = press.current;
      if (!held || (!held.moved && Math.abs(held.y - clientY) < slopPx)) return;
      held.moved = true;
      onDrag(held.height + held.y - clientY);
    },
    onPointerUp: release,
    onPointerCancel: release,
  };
}
