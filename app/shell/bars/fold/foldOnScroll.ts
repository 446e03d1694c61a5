import { changeBars, fullScreenOnScroll, readBars, subscribeBars } from '~/shell/bars/bars';
import { keepInPlace } from '~/shell/bars/keepInPlace';
import { forgetScrollInput, isSettling, isUserScroll, moments } from '~/shell/bars/moments';
import { isPeeking } from '~/shell/bars/peek/peek';
import { isFolding, type Scrollers, scrolledContent } from '~/shell/bars/scrollers';
import { isDpad } from '~/shell/dpad/dpadMode';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { isSeekDragging } from '~/shell/gestures/seek/followSeek';
import { pageSelector } from '~/shell/pageSelectors';
import { foldActionFor, scrollRunAfter } from './foldRule';

const scrollKeys = ['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End', ' '];

/** Records the time of each scroll input by touch, wheel or keyboard. */
export function followScrollInput(signal: AbortSignal): void {
  const options = { signal, capture: true, passive: true };
  const note = ({ timeStamp }: Event) => {
    if (!isSeekDragging()) moments.scrollInput = timeStamp;
  };
  window.addEventListener('touchmove', note, options);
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
  moments.barsChange = performance.now();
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
    moments.barsChange = performance.now();
    keepInPlace(scroller, () => changeBars({ hiddenByScroll: true, tuckable: true }));
  };

  const onScroll = (event: Event) => {
    const { hiddenByScroll, pinned, lockedOut } = readBars();
    if (lockedOut || isDpad() || !fullScreenOnScroll()) return;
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
