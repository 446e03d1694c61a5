import { oncePerFrame, onViewportResize } from '~/lib/dom/layout';
import { pageSelector } from '~/shell/pageSelectors';
import { type Edge, noticesDrag } from './noticesEdge';

const gapPx = 8;
const bars: Record<Edge, string> = { top: pageSelector.topBars, bottom: pageSelector.bottomBars };

/** The stack's distance from its edge that clears the page's bars, in px; undefined without bars. */
function placeBeside(elements: Element[], edge: Edge): number | undefined {
  const boxes = elements.map((element) => element.getBoundingClientRect()).filter(({ height }) => height > 0);
  if (edge === 'bottom') return boxes[0] && Math.max(0, Math.round(window.innerHeight - boxes[0].top + gapPx));
  // Only bars stacked without a gap from the top of the screen count.
  const lowest = boxes.reduce((end, { top, bottom }) => (top < end + 2 ? bottom : end), 0);
  return lowest ? Math.round(lowest + gapPx) : undefined;
}

/** Reports the distance now and whenever the bars move, except during a drag. Returns an unsubscribe function. */
export function followPlace(edge: Edge, onChange: (place: number | undefined) => void): () => void {
  const stopped = new AbortController();
  const watched = new WeakSet<Element>();

  const measure = () => {
    const elements = [...document.querySelectorAll(bars[edge])];
    for (const element of elements) {
      if (!watched.has(element)) sizes.observe(element);
      watched.add(element);
    }
    if (noticesDrag.get() === 0) onChange(placeBeside(elements, edge));
  };
  const measureSoon = oncePerFrame(measure, stopped.signal);
  const sizes = new ResizeObserver(measureSoon);
  const page = new MutationObserver(measureSoon);
  page.observe(document.body, { childList: true, subtree: true });
  window.addEventListener('scroll', measureSoon, { capture: true, passive: true, signal: stopped.signal });
  const unsubscribe = [onViewportResize(measureSoon), noticesDrag.subscribe(measureSoon)];
  measure();

  return () => {
    stopped.abort();
    sizes.disconnect();
    page.disconnect();
    for (const stop of unsubscribe) stop();
  };
}
