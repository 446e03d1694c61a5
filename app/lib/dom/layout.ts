/** The height in which the user sees the page: without the on-screen keyboard. 0 outside a page. */
export const viewportHeight = (): number => globalThis.visualViewport?.height || globalThis.innerHeight || 0;

/** Calls back when the window changes its size or the on-screen keyboard opens or closes. Returns an unsubscribe function. */
export function onViewportResize(changed: () => void): () => void {
  const views = [globalThis.window, globalThis.visualViewport];
  for (const view of views) view?.addEventListener('resize', changed);
  return () => {
    for (const view of views) view?.removeEventListener('resize', changed);
  };
}

/** Tells an element's width in px, now and whenever it changes. Returns an unsubscribe function. */
export function observeWidth(element: Element, tell: (width: number) => void): () => void {
  let last = -1;
  const sizes = new ResizeObserver(() => {
    const { width } = element.getBoundingClientRect();
    if (width === last) return;
    last = width;
    tell(width);
  });
  sizes.observe(element);
  return () => sizes.disconnect();
}

/** Puts a job off until the page is drawn next, however often it is asked for before then. After an abort it never runs. */
export function oncePerFrame(job: () => void, signal: AbortSignal): () => void {
  let frame = 0;
  signal.addEventListener('abort', () => cancelAnimationFrame(frame));
  return () => {
    if (signal.aborted) return;
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      job();
    });
  };
}

/** How the page scrolls by itself: at once for those who have asked their device for less motion. */
export const scrollMotion = (): ScrollBehavior =>
  matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth';
