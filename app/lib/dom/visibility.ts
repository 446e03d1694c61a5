/** Whether the user can see the page now; a page that cannot tell counts as seen. */
export const isPageVisible = () => globalThis.document?.visibilityState !== 'hidden';

/** Tells when the page is shown or hidden. Returns an unsubscribe function. */
export function onPageVisibility(listener: (visible: boolean) => void): () => void {
  const tell = () => listener(isPageVisible());
  globalThis.document?.addEventListener('visibilitychange', tell);
  return () => globalThis.document?.removeEventListener('visibilitychange', tell);
}
