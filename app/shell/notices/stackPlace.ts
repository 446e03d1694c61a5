import { oncePerFrame, onViewportResize } from '~/lib/dom/layout';
import { type Edge, noticesDrag } from './noticesEdge';

const gapPx = 8;
const bars: Record<Edge, string> = { top: '.demo-bar, header.bar', bottom: '.footer, .page > .dock' };

/** How far from its edge the stack of notices keeps clear of the page's bars, in px; undefined without any. */
function placeBeside(elements: Element[], edge: Edge): number | undefined {
  const boxes = elements.map((element) => element.getBoundingClientRect()).filter(({ height }) => height > 0);
  if (edge === 'bottom') return boxes[0] && Math.max(0, Math.round(window.innerHeight - boxes[0].top + gapPx));
  // Only those count that stand one under the other from the top of the screen.
  const lowest = boxes.reduce((end, { top, bottom }) => (top < end + 2 ? bottom : end), 0);
  return lowest ? Math.round(lowest + gapPx) : undefined;
}

/** Tells the place at once and whenever the page's bars have moved, but never under a drag. Returns an unsubscribe function. */
export function followPlace(edge: Edge, tell: (place: number | undefined) => void): () => void {
  const stopped = new AbortController();
  const watched = new WeakSet<Element>();

  const measure = () => {
    const elements = [...document.querySelectorAll(bars[edge])];
    for (const element of elements) {
      if (!watched.has(element)) sizes.observe(element);
      watched.add(element);
    }
    if (noticesDrag.get() === 0) tell(placeBeside(elements, edge));
  };
  const measureSoon = oncePerFrame(measure, stopped.signal);
  const sizes = new ResizeObserver(measureSoon);
  const page = new MutationObserver(measureSoon);
  page.observe(document.body, { childList: true, subtree: true });
  window.addEventListener('scroll', measureSoon, { capture: true, passive: true, signal: stopped.signal });
  const unfollow = [onViewportResize(measureSoon), noticesDrag.subscribe(measureSoon)];
  measure();

  return () => {
    stopped.abort();
    sizes.disconnect();
    page.disconnect();
    for (const stop of unfollow) stop();
  };
}
