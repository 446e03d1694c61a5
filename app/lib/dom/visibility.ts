/** Whether the page is visible; true if that is unknown. */
export const isPageVisible = () => globalThis.document?.visibilityState !== 'hidden';

/** Calls the listener when the page is shown or hidden. Returns an unsubscribe function. */
export function onPageVisibility(listener: (visible: boolean) => void): () => void {
  const tell = () => listener(isPageVisible());
  globalThis.document?.addEventListener('visibilitychange', tell);
  return () => globalThis.document?.removeEventListener('visibilitychange', tell);
}
