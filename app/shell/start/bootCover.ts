import { useLayoutEffect } from 'react';
import { createStore, useStore } from '~/lib/store';

/** The first screen shows after this time, whatever is still missing. */
const longestCoverMs = 1_500;
/** Saved content is better than none, also if it is out of date. */
export const longestCoverOfSavedMs = 400;

const pendingScreens = createStore(0);
/** Whether the boot screen still covers the first screen. */
export const covered = createStore(true);

let textFont: Promise<unknown> | undefined;

/** Asks for the text font while the code runs: the page itself does so only once its words have been laid out. */
export function loadTextFont(): void {
  const family = getComputedStyle(document.documentElement).getPropertyValue('--sans');
  textFont = document.fonts.load(`1em ${family}`).catch(() => {});
}

export const isFirstScreenShown = () => !covered.get();

/**
 * For a screen that doesn't know yet what decides its layout, such as a question that folds its header. When the app
 * starts with it, the boot screen stays meanwhile, so that nothing moves once the screen shows.
 */
export function useLayoutPending(pending: boolean, longestMs = longestCoverMs): void {
  useLayoutEffect(() => {
    if (!pending || !covered.get()) return;
    let counts = true;
    const end = () => {
      if (counts) pendingScreens.set((count) => count - 1);
      counts = false;
    };
    pendingScreens.set((count) => count + 1);
    const timer = setTimeout(end, longestMs);
    return () => {
      clearTimeout(timer);
      end();
    };
  }, [pending, longestMs]);
}

/** For the root: `covered`, which it ends. */
export function useBootCover(): boolean {
  useLayoutEffect(() => {
    const { classList } = document.documentElement;
    const uncover = () => {
      classList.remove('covered');
      covered.set(false);
    };
    if (!pendingScreens.get()) return uncover();
    // Only now, since nothing on a hidden page can take the focus.
    classList.add('covered');
    const timer = setTimeout(uncover, longestCoverMs);
    const frame = () => new Promise(requestAnimationFrame);
    const uncoverWhenSettled = async () => {
      if (pendingScreens.get()) return;
      // The rows get their sizes, and the tips their room, once the screen has been laid out.
      await Promise.all([frame(), textFont]);
      // What a screen shows may be waiting for something in turn.
      if (!pendingScreens.get()) uncover();
    };
    const unsubscribe = pendingScreens.subscribe(uncoverWhenSettled);
    return () => {
      clearTimeout(timer);
      unsubscribe();
    };
  }, []);
  return useStore(covered);
}
