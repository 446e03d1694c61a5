import { onViewportResize, viewportHeight } from '~/lib/dom/layout';
import { isKeyboardUp } from '~/shell/gestures/keyboard';
import { pageSelector } from '~/shell/pageSelectors';

const { threadViewport, topBars, bottomBars, questionDock } = pageSelector;

/** How much of the window the page's messages or rows keep beside a tip. */
const leastShare = 1 / 4;

const boxesOf = (selector: string) =>
  [...document.querySelectorAll(selector)]
    .map((element) => element.getBoundingClientRect())
    .filter(({ height }) => height);

/** Whether a tip that is on the page may stay there. A sheet scrolls, so it has room for any tip. */
function hasRoom(tip: Element): boolean {
  if (tip.closest('[role="dialog"]')) return true;
  // The user types or is asked something, and no tip may come between.
  if (isKeyboardUp() || document.querySelector(questionDock)) return false;
  const [messages] = boxesOf(threadViewport);
  const top = messages?.top ?? Math.max(0, ...boxesOf(topBars).map((bar) => bar.bottom));
  const bottom = Math.min(messages?.bottom ?? viewportHeight(), ...boxesOf(bottomBars).map((bar) => bar.top));
  const box = tip.getBoundingClientRect();
  const covered = Math.max(0, Math.min(box.bottom, bottom) - Math.max(box.top, top));
  return bottom - top - covered >= leastShare * window.innerHeight;
}

/** Calls back once the page has no room for a tip, which may be at once. Returns an unsubscribe function. */
export function onNoRoom(tip: Element, callback: () => void): () => void {
  const check = () => hasRoom(tip) || callback();
  const sizes = new ResizeObserver(check);
  for (const part of document.querySelectorAll(`body, ${threadViewport}, ${topBars}, ${bottomBars}`))
    sizes.observe(part);
  const unsubscribe = onViewportResize(check);
  check();
  return () => {
    unsubscribe();
    sizes.disconnect();
  };
}
