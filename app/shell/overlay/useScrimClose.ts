import { type MouseEvent, type PointerEvent, useRef } from 'react';
import { useBackClose } from './backStack';

/**
 * Closes an overlay by a press on the dimmed area around it, by Escape and by the back key. A press that began inside,
 * such as a selection drawn too far, leaves it open. With `onBack`, Escape and the back key do that instead.
 */
export function useScrimClose(onClose: () => void, onBack = onClose) {
  const beganOnScrim = useRef(false);
  useBackClose(true, onBack);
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
