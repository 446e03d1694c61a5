import { isDpad } from '~/shell/dpad/dpadMode';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { isSeekDragging } from '~/shell/gestures/seek/seekDragging';
import { pageSelector } from '~/shell/pageSelectors';
import { changeBars, fullScreenOnScroll, readBars, subscribeBars } from './bars';
import type { Extent } from './extent';
import { keepInPlace } from './keepInPlace';
import { forgetScrollInput, isSettling, isUserScroll, moments } from './moments';
import { isPeeking } from './peek';
import { isFolding, type Scrollers, scrolledContent } from './scrollers';

const foldDistancePx = 48;
/** This close to the newest message there is little left to read: the composer stays. */
const nearBottomPx = 220;

/**
 * The signed distance scrolled in one direction, including this scroll event. Undefined when the element did not move,
 * or moved only because its content grew or shrank.
 */
export function scrollRunAfter(run: number, was: Extent, is: Extent): number | undefined {
  const step = is.top - was.top;
  const growth = is.height - was.height;
  const goesAlong = step * growth > 0 && Math.abs(growth) >= Math.abs(step) - 1;
  if (!step || goesAlong) return undefined;
  return run * step > 0 ? run + step : step;
}

interface FoldContext {
  hiddenByScroll: boolean;
  /** The content below a thread's viewport, in px; infinite for a list. */
  below: number;
  /** The user is in a text field, or on a key of the bars. */
  inUse: boolean;
}

/** Whether a scrolled distance folds or unfolds the bars. */
export function foldActionFor(
  run: number,
  { hiddenByScroll, below, inUse }: FoldContext,
): 'fold' | 'unfold' | undefined {
  if (Math.abs(run) <= foldDistancePx) return undefined;
  if (run < 0) return hiddenByScroll ? 'unfold' : undefined;
  return !hiddenByScroll && below > nearBottomPx && !inUse ? 'fold' : undefined;
}

const scrollKeys = ['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End', ' '];

/** Records the time of each scroll input by touch, wheel or keyboard. */
export function followScrollInput(signal: AbortSignal): void {
  const options = { signal, capture: true, passive: true };
  const note = ({ timeStamp }: Event) => {
    if (!isSeekDragging()) moments.scrollInput = timeStamp;
  };
  const onTouch = (event: TouchEvent) => {
    const isOnGrip = event.target instanceof Element && event.target.closest(pageSelector.grip);
    if (!isOnGrip) note(event);
  };
  window.addEventListener('touchmove', onTouch, options);
  window.addEventListener('wheel', note, options);
  const onKey = (event: KeyboardEvent) => {
    // In a text field these keys write and move the caret, while new messages may scroll the page.
    if (scrollKeys.includes(event.key) && !isTextFieldFocused()) note(event);
  };
  window.addEventListener('keydown', onKey, options);
  window.addEventListener('pointerdown', forgetScrollInput, options);
}

/** Unfolds the bars after a user scroll, and announces that with a window event. */
export function unfoldByScroll(): void {
  changeBars({ hiddenByScroll: false });
  window.dispatchEvent(new Event('mivora:bars-back-by-scroll'));
}

/** Whether the user is typing, which blocks folding. Scrolling search results is an exception. */
function isTyping(scroller: Element): boolean {
  const field = document.activeElement;
  const searching = scroller.closest(pageSelector.searchResults) && field?.closest(pageSelector.searchField);
  return isTextFieldFocused() && !searching;
}

/** A keyboard user is on a key of the bars, and would lose the focus with it. */
const hasFocusInBars = () =>
  document.activeElement?.matches(':focus-visible') === true &&
  document.activeElement.closest(`${pageSelector.header}, ${pageSelector.bottomBars}`) !== null;

/** Folds the bars away while the user scrolls down through a page, and brings them back on the way up. */
export function foldOnScroll(scrollers: Scrollers, signal: AbortSignal): void {
  let run = 0;
  const resetRun = () => {
    run = 0;
  };
  signal.addEventListener('abort', subscribeBars(resetRun));

  const fold = (scroller: Element) => {
    if (isTextFieldFocused()) (document.activeElement as HTMLElement).blur();
    keepInPlace(scroller, () => changeBars({ hiddenByScroll: true, tuckable: true }));
  };

  const onScroll = (event: Event) => {
    const { hiddenByScroll, pinned } = readBars();
    if (isDpad() || !fullScreenOnScroll()) return;
    const scroller = scrolledContent(event);
    if (!scroller || !isFolding(scroller)) return;
    const now = performance.now();
    const { was, is, below } = scrollers.note(scroller, now);
    // During a peek the bars stay hidden until it ends.
    if (!was || pinned || isPeeking() || isSettling(now) || !isUserScroll(now)) return;
    const next = scrollRunAfter(run, was, is);
    if (next === undefined) return;
    run = next;
    const inUse = isTyping(scroller) || (!isTextFieldFocused() && hasFocusInBars());
    const action = foldActionFor(run, { hiddenByScroll, below, inUse });
    if (action === 'fold') fold(scroller);
    if (action === 'unfold') keepInPlace(scroller, unfoldByScroll);
  };
  window.addEventListener('scroll', onScroll, { signal, capture: true, passive: true });
}
