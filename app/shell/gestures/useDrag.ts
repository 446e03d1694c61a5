import { type DragEvent, type MouseEvent, type PointerEvent, useRef } from 'react';
import { capturePointer, isMainPress, type PointerAt, type Travel, travelOf, type Way, wayOf } from './press';

interface DragRules {
  /** Whether a press may become a drag at all. */
  begins?: (event: PointerEvent<HTMLElement>) => boolean;
  /** What to make of the way a press has taken: follow it, leave it to the page, or wait whether it turns. */
  claims: (way: Way, travel: Travel) => 'take' | 'leave' | 'wait';
  moves: (way: Way, travel: Travel, element: HTMLElement) => void;
  ends: (way: Way, travel: Travel, cancelled: boolean) => void;
}

/** Follows one pointer over an element, from its press to its release. The click that ends a drag presses nothing. */
export function useDrag({ begins = () => true, claims, moves, ends }: DragRules) {
  const press = useRef<PointerAt & { way?: Way }>(undefined);
  const dragged = useRef(false);

  const end = (event: PointerEvent, cancelled: boolean) => {
    const ended = press.current;
    if (ended?.pointerId !== event.pointerId) return;
    press.current = undefined;
    if (ended.way) ends(ended.way, travelOf(ended, event), cancelled);
  };

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      // After a drag by touch there is no click: the next press must not be taken for it, wherever it begins.
      dragged.current = false;
      if (!isMainPress(event) || !begins(event)) return;
      const { pointerId, clientX, clientY, timeStamp } = event;
      press.current = { pointerId, clientX, clientY, timeStamp };
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const now = press.current;
      if (now?.pointerId !== event.pointerId) return;
      const travel = travelOf(now, event);
      if (!now.way) {
        const way = wayOf(travel);
        const claim = way && claims(way, travel);
        if (claim === 'leave') press.current = undefined;
        if (claim !== 'take') return;
        now.way = way;
        dragged.current = true;
        capturePointer(event.currentTarget, event.pointerId);
      }
      if (now.way) moves(now.way, travel, event.currentTarget);
    },
    onPointerUp: (event: PointerEvent) => end(event, false),
    onPointerCancel: (event: PointerEvent) => end(event, true),
    /** A link or picture under the pointer would otherwise be dragged out of the page. */
    onDragStart(event: DragEvent) {
      if (press.current) event.preventDefault();
    },
    onClickCapture(event: MouseEvent) {
      // A click without a count comes from the keyboard and ends no drag.
      if (!dragged.current || event.detail === 0) return;
      dragged.current = false;
      event.preventDefault();
      event.stopPropagation();
    },
  };
}
