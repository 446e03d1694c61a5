import { useEffect, useEffectEvent } from 'react';

/** Whether the page is visible; true if that is unknown. */
export const isPageVisible = () => globalThis.document?.visibilityState !== 'hidden';

/** Calls the listener when the page is shown or hidden. Returns an unsubscribe function. */
export function onPageVisibility(listener: (visible: boolean) => void): () => void {
  const tell = () => listener(isPageVisible());
  globalThis.document?.addEventListener('visibilitychange', tell);
  return () => globalThis.document?.removeEventListener('visibilitychange', tell);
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
