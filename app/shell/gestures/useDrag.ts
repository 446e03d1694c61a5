import { type DragEvent, type MouseEvent, type PointerEvent, useRef } from 'react';
import {
  capturePointer,
  type Direction,
  directionOf,
  isMainPress,
  type PointerAt,
  type Travel,
  travelOf,
} from './press';

interface DragRules {
  /** Whether a press may become a drag at all. */
  begins?: (event: PointerEvent<HTMLElement>) => boolean;
  /** Decides from the direction whether to take the drag, leave it to the page, or keep waiting. */
  claims: (direction: Direction, travel: Travel) => 'take' | 'leave' | 'wait';
  moves: (direction: Direction, travel: Travel, element: HTMLElement) => void;
  ends: (direction: Direction, travel: Travel, cancelled: boolean) => void;
}

/** Tracks one pointer on an element from press to release. The click after a drag is swallowed. */
export function useDrag({ begins = () => true, claims, moves, ends }: DragRules) {
  const press = useRef<PointerAt & { direction?: Direction }>(undefined);
  const dragged = useRef(false);

  const end = (event: PointerEvent, cancelled: boolean) => {
    const ended = press.current;
    if (ended?.pointerId !== event.pointerId) return;
    press.current = undefined;
    if (ended.direction) ends(ended.direction, travelOf(ended, event), cancelled);
  };

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      // A touch drag ends without a click, so the flag must be cleared for the next press.
      dragged.current = false;
      if (!isMainPress(event) || !begins(event)) return;
      const { pointerId, clientX, clientY, timeStamp } = event;
      press.current = { pointerId, clientX, clientY, timeStamp };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const now = press.current;
      if (now?.pointerId !== event.pointerId) return;
      const travel = travelOf(now, event);
      if (!now.direction) {
        const direction = directionOf(travel);
        const claim = direction && claims(direction, travel);
        if (claim === 'leave') press.current = undefined;
        if (claim !== 'take') return;
        now.direction = direction;
        dragged.current = true;
        capturePointer(event.currentTarget, event.pointerId);
      }
      if (now.direction) moves(now.direction, travel, event.currentTarget);
    },
    onPointerUp: (event: PointerEvent) => end(event, false),
    onPointerCancel: (event: PointerEvent) => end(event, true),
    /** A link or picture under the pointer would otherwise be dragged out of the page. */
    onDragStart(event: DragEvent) {
      if (press.current) event.preventDefault();
    },
    onClickCapture(event: MouseEvent) {
      // A click with `detail` 0 comes from the keyboard, not from a drag.
      if (!dragged.current || event.detail === 0) return;
      dragged.current = false;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
