import { type RefObject, useEffect } from 'react';
import { createStore, useStore } from '~/lib/store';

const boxesOnScreen = createStore<Element[]>([]);

/** Reports for `useOtherBoxVisible` whether a question's box for the user's own words is on screen. */
export function useReportOtherBox(box: RefObject<Element | null>): void {
  useEffect(() => {
    const element = box.current;
    if (!element) return;
    const report = (onScreen?: boolean) =>
      boxesOnScreen.set((boxes) => [...boxes.filter((other) => other !== element), ...(onScreen ? [element] : [])]);
    const observer = new IntersectionObserver((entries) => report(entries.at(-1)?.isIntersecting));
    observer.observe(element);
    return () => {
      observer.disconnect();
      report(false);
    };
  }, [box]);
}

/** Whether such a box, which has a mic key of its own, is on screen. */
export const useOtherBoxVisible = (enabled: boolean): boolean =>
  useStore(boxesOnScreen, (boxes) => enabled && boxes.length > 0);
