import { type KeyboardEvent, type RefObject, useEffect } from 'react';

const focusable = 'a[href], button:not(:disabled), input:not(:disabled), textarea:not(:disabled), [tabindex="0"]';

/**
 * Takes the focus into an overlay when it opens, gives it back when it closes, and lets Tab go round inside. Answers
 * the overlay's key handler.
 */
export function useFocusInside(box: RefObject<HTMLElement | null>, ready = true) {
  useEffect(() => {
    const inside = box.current;
    if (!ready || !inside) return;
    const before = document.activeElement;
    if (!inside.contains(before)) inside.focus({ preventScroll: true });
    return () => {
      const lost = !document.activeElement || document.activeElement === document.body;
      if (lost && before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true });
    };
  }, [box, ready]);

  return (event: KeyboardEvent<HTMLElement>) => {
    if (event.key !== 'Tab') return;
    const stops = [...event.currentTarget.querySelectorAll<HTMLElement>(focusable)];
    if (event.shiftKey) stops.reverse();
    const focused = document.activeElement;
    const leaves = !stops.length || focused === stops.at(-1) || (event.shiftKey && focused === event.currentTarget);
    if (!leaves) return;
    event.preventDefault();
    stops[0]?.focus();
  };
}
