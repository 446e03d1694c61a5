import { useEffect, useEffectEvent } from 'react';
import { createStore } from '~/lib/store';

/** Whether the page is visible; true if that is unknown. */
export const isPageVisible = () => globalThis.document?.visibilityState !== 'hidden';

/** Calls the listener when the page is shown or hidden. Returns an unsubscribe function. */
export function onPageVisibility(listener: (visible: boolean) => void): () => void {
  const tell = () => listener(isPageVisible());
  globalThis.document?.addEventListener('visibilitychange', tell);
  return () => globalThis.document?.removeEventListener('visibilitychange', tell);
}

/** How many things on the page the user follows by ear, with the page hidden or the screen off. */
const followedByEar = createStore(0);

/** Call it when the user begins to follow something by ear. Returns a function that ends it. */
export function followByEar(): () => void {
  followedByEar.set((count) => count + 1);
  return () => followedByEar.set((count) => count - 1);
}

export const isFollowedByEar = () => followedByEar.get() > 0;

/** Whether somebody sees the page, or follows something on it by ear. */
export const isPageFollowed = () => isPageVisible() || isFollowedByEar();

/** Calls the listener when that changes. Returns an unsubscribe function. */
export function onPageFollowed(listener: (followed: boolean) => void): () => void {
  let followed = isPageFollowed();
  const look = () => {
    if (followed === isPageFollowed()) return;
    followed = !followed;
    listener(followed);
  };
  const stops = [onPageVisibility(look), followedByEar.subscribe(look)];
  return () => {
    for (const stop of stops) stop();
  };
}

/** How long the user can read why something failed, at least. */
export const failureMs = 6_000;

/** Whether the focus is on a key of a line that tells of something, such as Undo. */
const isLineFocused = () =>
  Boolean(globalThis.document?.activeElement?.matches(':is([role="status"], [role="alert"]) :is(a, button)'));

/**
 * Runs a job once the page has been visible for this long without a break, so that nothing disappears unseen, or from under
 * the focus. Returns a function that cancels it.
 */
export function afterVisible(ms: number, job: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => {
    clearTimeout(timer);
    unsubscribe();
  };
  const count = (visible: boolean) => {
    clearTimeout(timer);
    if (!visible) return;
    timer = setTimeout(() => {
      if (isLineFocused()) return count(true);
      cancel();
      job();
    }, ms);
  };
  const unsubscribe = onPageVisibility(count);
  count(isPageVisible());
  return cancel;
}

/** Calls back whenever the page becomes visible again, as when the user returns from another app. */
export function useOnReturn(listener: () => void): void {
  const returned = useEffectEvent(listener);
  useEffect(() => onPageVisibility((visible) => visible && returned()), []);
}
