import { useSyncExternalStore } from 'react';

/** The edges of something on screen. */
export type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

/** The visible height of the page, excluding the on-screen keyboard. 0 outside a browser. */
export const viewportHeight = (): number => globalThis.visualViewport?.height || globalThis.innerHeight || 0;

/** Calls back when the window changes its size or the on-screen keyboard opens or closes. Returns an unsubscribe function. */
export function onViewportResize(changed: () => void): () => void {
  const views = [globalThis.window, globalThis.visualViewport];
  for (const view of views) view?.addEventListener('resize', changed);
  return () => {
    for (const view of views) view?.removeEventListener('resize', changed);
  };
}

/** An element's box; undefined while the browser skips it because it is far away. Measuring it would lay it out. */
export function boxIfDrawn(element: Element | null | undefined): DOMRect | undefined {
  const box = element?.checkVisibility({ contentVisibilityAuto: true }) ? element.getBoundingClientRect() : undefined;
  // Before version 121, Chrome takes what it skips for drawn, without a height.
  return box?.height ? box : undefined;
}

/** Calls the listener with an element's width in px, now and on every change. Returns an unsubscribe function. */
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

/** Defers a job to the next animation frame, merging repeated calls. It never runs after an abort. */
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

/** The behaviour for programmatic scrolling: instant if the user prefers reduced motion. */
export const scrollMotion = (): ScrollBehavior =>
  matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth';

/** A ref for something that has just opened: scrolls it into view if it is outside. */
export const revealOpened = (element: Element | null) => void element?.scrollIntoView({ block: 'nearest' });

/** The focus handler of a row that scrolls sideways. A browser leaves a key where it is while any part of it shows. */
export function revealFocused({ target, currentTarget }: { target: Element; currentTarget: Element }): void {
  if (currentTarget.contains(target) && target.matches(':focus-visible')) {
    target.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }
}

/** Whether a media query matches; re-renders when that changes. */
export function useMediaQuery(query: string): boolean {
  const subscribe = (changed: () => void) => {
    const list = matchMedia(query);
    list.addEventListener('change', changed);
    return () => list.removeEventListener('change', changed);
  };
  return useSyncExternalStore(subscribe, () => matchMedia(query).matches);
}
