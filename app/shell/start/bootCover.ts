import { useLayoutEffect } from 'react';
import { createStore, useStore } from '~/lib/store';

/** The first screen shows after this time, whatever is still missing. */
const longestCoverMs = 1_500;
/** Saved content is better than none, also if it is out of date. */
export const longestCoverOfSavedMs = 400;

const pendingScreens = createStore(0);
const covered = createStore(true);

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

/** For the root: whether the boot screen still covers the first screen. */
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
      // The rows get their sizes, the tips their room and the text its fonts once the screen has been laid out.
      await frame();
      await frame();
      await document.fonts.ready;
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
