import { useLayoutEffect } from 'react';
import { createStore, useStore } from '~/lib/store';

/** The first screen shows after this time, whatever is still missing. */
const longestCoverMs = 1_500;
/** Saved content is better than none, also if it is out of date. */
export const longestCoverOfSavedMs = 400;

const pendingScreens = createStore(0);
/** Whether the boot screen still covers the first screen. */
export const covered = createStore(true);

const frame = () => new Promise(requestAnimationFrame);

let fonts: Promise<unknown> | undefined;

/** Asks for the fonts of texts and titles while the code runs: the page itself does so only once it has been laid out. */
export function loadFonts(): void {
  const style = getComputedStyle(document.documentElement);
  const wanted = [`1em ${style.getPropertyValue('--sans')}`, `600 1em ${style.getPropertyValue('--display')}`];
  const loaded = Promise.all(wanted.map((font) => document.fonts.load(font))).catch(() => {});
  // What measures its words does so again in the first frame with them, and shows the result in the second.
  fonts = loaded.then(frame).then(frame);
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

/** For the root: `covered`, which it ends. While it redirects, it has no screen yet. */
export function useBootCover(hasScreen: boolean): boolean {
  useLayoutEffect(() => {
    if (!hasScreen || !covered.get()) return;
    const { classList } = document.documentElement;
    const uncover = () => {
      classList.remove('covered');
      covered.set(false);
    };
    if (!pendingScreens.get()) return uncover();
    // Only now, since nothing on a hidden page can take the focus.
    classList.add('covered');
    const timer = setTimeout(uncover, longestCoverMs);
    const uncoverWhenSettled = async () => {
      if (pendingScreens.get()) return;
      // The rows get their sizes, and the tips their room, once the screen has been laid out.
      await Promise.all([frame(), fonts]);
      // What a screen shows may be waiting for something in turn.
      if (!pendingScreens.get()) uncover();
    };
    const unsubscribe = pendingScreens.subscribe(uncoverWhenSettled);
    return () => {
      clearTimeout(timer);
      unsubscribe();
    };
  }, [hasScreen]);
  return useStore(covered);
}
