import { useLayoutEffect } from 'react';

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
