import { type RefObject, useLayoutEffect } from 'react';

/** Marks what must still be announced or pressed while a sheet is open: live regions, and layers above sheets. */
const neverInert = '[data-never-inert]';

/** How many open overlays keep each element inert; they may close in any order. */
const holds = new WeakMap<Element, number>();

/** The largest parts of an element that contain nothing marked as never inert. */
function inertParts(element: Element): Element[] {
  if (element.matches(neverInert)) return [];
  return element.querySelector(neverInert) ? [...element.children].flatMap(inertParts) : [element];
}

function hold(element: Element, by: 1 | -1): void {
  const count = (holds.get(element) ?? 0) + by;
  holds.set(element, count);
  element.toggleAttribute('inert', count > 0);
}

function makeInertBehind(overlay: Element): () => void {
  const behind: Element[] = [];
  for (let at = overlay.previousElementSibling; at; at = at.previousElementSibling) behind.push(...inertParts(at));
  // What is inert for a reason of its own stays so afterwards.
  const held = behind.filter((element) => holds.get(element) || !element.hasAttribute('inert'));
  for (const element of held) hold(element, 1);
  return () => {
    for (const element of held) hold(element, -1);
  };
}

/**
 * Makes everything before an overlay in the document body inert while it is mounted. Menus and sheets opened from it
 * come after it and stay usable; a modal `<dialog>` would cover and disable them, and silence the live regions.
 */
export function useInertBehind(overlay: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => (overlay.current ? makeInertBehind(overlay.current) : undefined), [overlay]);
}
