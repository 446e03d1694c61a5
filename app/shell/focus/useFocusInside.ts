import { type RefObject, useEffect, useInsertionEffect, useRef } from 'react';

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

/** Moves the focus into an overlay when it opens, keeps Tab inside it, and gives the focus back when it closes. */
export function useFocusInside(box: RefObject<HTMLElement | null>, ready = true): void {
  // Read early: a field with `autoFocus` has taken the focus by the time that other effects run.
  const focusedAtOpen = useRef<Element>(null);
  useInsertionEffect(() => {
    if (ready) focusedAtOpen.current = document.activeElement;
  }, [ready]);

  useEffect(() => {
    const inside = box.current;
    if (!ready || !inside) return;
    const hasFocus = inside.contains(document.activeElement);
    const opener = hasFocus ? focusedAtOpen.current : document.activeElement;
    if (!hasFocus) inside.focus({ preventScroll: true });
    const [before, after] = [focusGuard(inside, -1), focusGuard(inside, 0)];
    inside.before(before);
    inside.after(after);
    return () => {
      before.remove();
      after.remove();
      const lost = !document.activeElement || document.activeElement === document.body;
      if (lost && opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
    };
  }, [box, ready]);
}
