import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import { slop } from './press';
import { swallowNextClick } from './swallowClick';

const holdMs = 500;
const vibrationMs = 30;

interface Held {
  x: number;
  y: number;
  timer: ReturnType<typeof setTimeout>;
}

/** Long-press handlers for an element; empty without an action. */
export function useLongPress(action?: () => void) {
  const held = useRef<Held>(undefined);
  const cancel = () => {
    clearTimeout(held.current?.timer);
    held.current = undefined;
  };
  useEffect(() => () => clearTimeout(held.current?.timer), []);
  if (!action) return {};

  const act = () => {
    held.current = undefined;
    navigator.vibrate?.(vibrationMs);
    swallowNextClick();
    action();
  };
  return {
    onPointerDown(event: PointerEvent) {
      event.stopPropagation();
      if (event.button !== 0 || !event.isPrimary) return;
      cancel();
      held.current = { x: event.clientX, y: event.clientY, timer: setTimeout(act, holdMs) };
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      const from = held.current;
      if (from && Math.hypot(clientX - from.x, clientY - from.y) > slop) cancel();
    },
    onPointerUp: cancel,
    onPointerLeave: cancel,
    onPointerCancel: cancel,
    onContextMenu: (event: MouseEvent) => event.preventDefault(),
  };
}
