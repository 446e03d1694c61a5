import { useLayoutEffect } from 'react';

/** Joins the class names that apply: `classNames('pill', chosen && 'on')`. */
export const classNames = (...names: (string | false | null | undefined)[]): string => names.filter(Boolean).join(' ');

/** How many mounted components want each class. */
const users = new Map<string, number>();

function count(name: string, change: 1 | -1): void {
  const now = (users.get(name) ?? 0) + change;
  users.set(name, now);
  document.documentElement.classList.toggle(name, now > 0);
}

/** Keeps a class on the document's root element while `on` holds for any mounted caller. */
export function useRootClass(name: string, on: boolean): void {
  useLayoutEffect(() => {
    if (!on) return;
    count(name, 1);
    return () => count(name, -1);
  }, [name, on]);
}

/**
 * Marks an element's parent with an attribute, for its styles. Returns a function that takes the mark away. A rule with
 * `:has()` would make the browser look at the whole page again whenever anything in it changes.
 */
export function markParent(element: Element | null, attribute: `data-${string}`): (() => void) | undefined {
  const parent = element?.parentElement;
  parent?.setAttribute(attribute, '');
  return () => parent?.removeAttribute(attribute);
}
