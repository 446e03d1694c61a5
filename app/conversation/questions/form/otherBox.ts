import { type RefObject, useEffect } from 'react';
import { createStore, useStore } from '~/lib/store';

const holdEvent = 'mivora:hands-free-hold';

/** Asks the thread view to turn hands-free on or off, as a hold on its mic key does. */
export const requestHandsFreeHold = () => void dispatchEvent(new Event(holdEvent));

/** Returns an unsubscribe function. */
export function onHandsFreeHold(listener: () => void): () => void {
  addEventListener(holdEvent, listener);
  return () => removeEventListener(holdEvent, listener);
}

const boxesOnScreen = createStore<Element[]>([]);

/** Reports for `useOtherBoxVisible` whether a question's box for the user's own words is on screen with its mic key. */
export function useReportOtherBox(box: RefObject<Element | null>, hasKey: boolean): void {
  useEffect(() => {
    const element = box.current;
    if (!element || !hasKey) return;
    const report = (onScreen?: boolean) =>
      boxesOnScreen.set((boxes) => [...boxes.filter((other) => other !== element), ...(onScreen ? [element] : [])]);
    const observer = new IntersectionObserver((entries) => report(entries.at(-1)?.isIntersecting));
    observer.observe(element);
    return () => {
      observer.disconnect();
      report(false);
    };
  }, [box, hasKey]);
}

/** Whether such a box is on screen. */
export const useOtherBoxVisible = (enabled: boolean): boolean =>
  useStore(boxesOnScreen, (boxes) => enabled && boxes.length > 0);
