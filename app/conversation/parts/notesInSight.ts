import { createContext, type RefCallback, useState } from 'react';

/** Tells when none of the elements that it was given as a ref is in sight any more. */
function watchInSight(onGone: () => void): RefCallback<Element> {
  const inSight = new Map<Element, boolean>();
  // Most messages have nothing to watch, and thousands may be in the page.
  let views: IntersectionObserver | undefined;
  const look = (entries: IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting } of entries) if (inSight.has(target)) inSight.set(target, isIntersecting);
    if (![...inSight.values()].includes(true)) onGone();
  };
  return (element) => {
    if (!element) return;
    views ??= new IntersectionObserver(look);
    inSight.set(element, true);
    views.observe(element);
    return () => {
      inSight.delete(element);
      views?.unobserve(element);
    };
  };
}

/** A ref for what folds away once nobody reads it any more; undefined while the message has folded its notes. */
export const NotesInSightContext = createContext<RefCallback<Element> | undefined>(undefined);

/**
 * The notes between an agent's steps fold away once its turn is over, but not under the eyes of somebody who reads them.
 * Returns the ref for as long as they stay as they are.
 */
export function useNotesInSight(isRunning: boolean): RefCallback<Element> | undefined {
  const [isKept, keep] = useState(isRunning);
  const [watch] = useState(() => watchInSight(() => keep(false)));
  if (isRunning && !isKept) keep(true);
  return isKept ? watch : undefined;
}
