/**
 * Marks an element's parent with an attribute, for its styles. Returns a function that takes the mark away. A rule with
 * `:has()` would make the browser look at the whole page again whenever anything in it changes.
 */
export function markParent(element: Element | null, attribute: `data-${string}`): (() => void) | undefined {
  const parent = element?.parentElement;
  parent?.setAttribute(attribute, '');
  return () => parent?.removeAttribute(attribute);
}
