import { type MouseEvent, type PointerEvent, useRef } from 'react';
import { useBackClose } from './backStack';

/**
 * Closes an overlay by a press on the dimmed area around it, by Escape and by the back key. A press that began inside,
 * such as a selection drawn too far, leaves it open.
 */
export function useScrimClose(onClose: () => void) {
  const beganOnScrim = useRef(false);
  useBackClose(true, onClose);
  return {
    onPointerDown(event: PointerEvent) {
      beganOnScrim.current = event.target === event.currentTarget;
    },
    onClick(event: MouseEvent) {
      if (event.target !== event.currentTarget) return;
      event.preventDefault();
      event.stopPropagation();
      if (beganOnScrim.current) onClose();
      beganOnScrim.current = false;
    },
  };
}
