/** Marks what must still be announced or pressed while an overlay is open: live regions, and layers above sheets. */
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

/**
 * Makes everything before an overlay in the document body inert. Menus and sheets opened from it come after it and stay
 * usable; a modal `<dialog>` would cover and disable them, and silence the live regions. Returns a function that ends it.
 */
export function makeInertBehind(overlay: Element): () => void {
  const held = new Set<Element>();
  const place = overlay.closest('body > *');
  const holdAll = () => {
    for (let at = place?.previousElementSibling; at; at = at.previousElementSibling) {
      for (const element of inertParts(at)) {
        // What is inert for a reason of its own stays so afterwards.
        if (held.has(element) || (element.hasAttribute('inert') && !holds.get(element))) continue;
        held.add(element);
        hold(element, 1);
      }
    }
  };
  holdAll();
  // Another page may open behind it.
  const observer = new MutationObserver(holdAll);
  for (const { parentElement } of held) if (parentElement) observer.observe(parentElement, { childList: true });
  return () => {
    observer.disconnect();
    for (const element of held) hold(element, -1);
  };
}
