import { oncePerFrame, onViewportResize, viewportHeight } from '~/lib/dom/layout';
import { isKeyboardUp, isTextFieldFocused } from '~/shell/gestures/keyboard';
import { pageSelector } from '~/shell/pageSelectors';

/** How much of the window the page's messages or rows keep beside a tip. */
const leastShare = 1 / 4;

const boxesOf = (selector: string) =>
  [...document.querySelectorAll(selector)]
    .map((element) => element.getBoundingClientRect())
    .filter(({ height }) => height);

/** Where messages or rows can be seen, in px of the window. */
function contentSpan(): { top: number; bottom: number } {
  const { threadViewport, topBars, bottomBars } = pageSelector;
  const [messages] = boxesOf(threadViewport);
  return {
    top: messages?.top ?? Math.max(0, ...boxesOf(topBars).map(({ bottom }) => bottom)),
    bottom: Math.min(messages?.bottom ?? viewportHeight(), ...boxesOf(bottomBars).map(({ top }) => top)),
  };
}

/** The user types or is asked something, and no tip may come between. */
const isBusy = () => isKeyboardUp() || document.querySelector(pageSelector.questionDock) !== null;

/** Whether a tip that is on the page may stay there. A sheet scrolls, so it has room for any tip. */
export function hasRoom(tip: Element): boolean {
  if (tip.closest('[role="dialog"]')) return true;
  if (isBusy()) return false;
  const content = contentSpan();
  const { top, bottom } = tip.getBoundingClientRect();
  const covered = Math.max(0, Math.min(bottom, content.bottom) - Math.max(top, content.top));
  return content.bottom - content.top - covered >= leastShare * window.innerHeight;
}

/** Calls back when a tip's room has changed since the call. Returns an unsubscribe function. */
export function watchRoom(changed: () => void): () => void {
  const wasBusy = isBusy();
  let known: string | undefined;
  const compare = () => {
    const { top, bottom } = contentSpan();
    const span = `${top} ${bottom}`;
    // The first time, the page is laid out without a tip that has just stepped back.
    known ??= span;
    if (span !== known || isBusy() !== wasBusy) changed();
  };
  const stopped = new AbortController();
  const compareSoon = oncePerFrame(compare, stopped.signal);
  const sizes = new ResizeObserver(compareSoon);
  const { threadViewport, topBars, bottomBars } = pageSelector;
  for (const part of document.querySelectorAll(`body, ${threadViewport}, ${topBars}, ${bottomBars}`))
    sizes.observe(part);
  const unsubscribe = onViewportResize(compareSoon);
  return () => {
    stopped.abort();
    unsubscribe();
    sizes.disconnect();
  };
}

const keyboardMs = 500;

/** Calls back when a keyboard that is on its way would be up. Returns a function that cancels this. */
export function afterKeyboard(callback: () => void): () => void {
  if (!isTextFieldFocused() || !matchMedia('(pointer: coarse)').matches) {
    callback();
    return () => {};
  }
  const timer = setTimeout(callback, keyboardMs);
  return () => clearTimeout(timer);
}
