/** The height in which the user sees the page: without the on-screen keyboard. 0 outside a page. */
export const viewportHeight = (): number => globalThis.visualViewport?.height || globalThis.innerHeight || 0;

/** Calls back when the window changes its size or the on-screen keyboard opens or closes. Answers how to stop. */
export function onViewportResize(changed: () => void): () => void {
  const views = [globalThis.window, globalThis.visualViewport];
  for (const view of views) view?.addEventListener('resize', changed);
  return () => {
    for (const view of views) view?.removeEventListener('resize', changed);
  };
}
