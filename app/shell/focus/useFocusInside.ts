import { type RefObject, useInsertionEffect, useLayoutEffect, useRef } from 'react';
import { focusOn, returnFocusFrom, trackFocus } from './trackFocus';

const controls = 'a[href], button, input, select, textarea, summary, iframe, [controls], [contenteditable], [tabindex]';

/** Tab enters a radio group at its checked button. */
const isSkippedRadio = (element: HTMLElement, all: HTMLElement[]) =>
  element instanceof HTMLInputElement &&
  element.type === 'radio' &&
  !element.checked &&
  all.some((other) => other instanceof HTMLInputElement && other.name === element.name && other.checked);

function tabStops(box: HTMLElement): HTMLElement[] {
  const usable = [...box.querySelectorAll<HTMLElement>(controls)].filter(
    (element) =>
      !element.matches(':disabled, [tabindex="-1"], [inert], [inert] *') &&
      element.checkVisibility({ visibilityProperty: true }),
  );
  return usable.filter((element) => !isSkippedRadio(element, usable));
}

/** An invisible tab stop just outside the overlay. The browser decides when Tab leaves, so every control counts. */
function focusGuard(box: HTMLElement, wrapTo: 0 | -1): HTMLElement {
  const guard = document.createElement('span');
  guard.tabIndex = 0;
  guard.style.position = 'fixed';
  guard.addEventListener('focus', () => (tabStops(box).at(wrapTo) ?? box).focus());
  return guard;
}

/** Moves the focus into an overlay when it opens, and keeps Tab inside it. Once it closes, its opener has the focus. */
export function useFocusInside(box: RefObject<HTMLElement | null>, ready = true): void {
  // Before a field with `autoFocus` takes the focus, which happens ahead of the other effects.
  useInsertionEffect(trackFocus, []);
  useLayoutEffect(() => {
    const inside = box.current;
    if (!ready || !inside) return;
    returnFocusFrom(inside);
    if (!inside.contains(document.activeElement)) focusOn(inside);
    const [before, after] = [focusGuard(inside, -1), focusGuard(inside, 0)];
    inside.before(before);
    inside.after(after);
    return () => {
      before.remove();
      after.remove();
    };
  }, [box, ready]);
}

/**
 * For what opens without taking the focus, such as a toast. If it closes with the focus inside, that goes back to where
 * it was. Returns the ref for its element.
 */
export function useFocusBack<Box extends HTMLElement>(): RefObject<Box | null> {
  const box = useRef<Box>(null);
  useLayoutEffect(() => {
    if (box.current) returnFocusFrom(box.current);
  }, []);
  return box;
}
