import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { isSeekDragging } from '~/shell/gestures/seek/followSeek';
import { changeBars, fullScreenOnScroll, readBars, subscribeBars } from './bars';
import { turnOf, wayAfter } from './foldRule';
import { keepInPlace } from './keepInPlace';
import { forgetScrollInput, isSettling, isUserScroll, moments } from './moments';
import { isPeeking } from './peek/peek';
import { isDpad, isFolding, type Scrollers, scrolledContent } from './scrollers';

const scrollKeys = ['ArrowDown', 'ArrowUp', 'PageDown', 'PageUp', 'Home', 'End', ' '];

/** Notes whenever the user scrolls by hand, wheel or keys. */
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

/** Brings the bars back by the user's scrolling, and lets the page know that this was the reason. */
export function unfoldByScroll(): void {
  moments.barsChange = performance.now();
  changeBars({ hiddenByScroll: false });
  window.dispatchEvent(new Event('mivora:bars-back-by-scroll'));
}

/** Whether the user writes something that a scroll must not disturb. The results of a search may push its field away. */
function isTyping(scroller: Element): boolean {
  const field = document.activeElement;
  const searching = scroller.closest('.search-page .search-results') && field?.closest('.search-page .search-field');
  return isTextFieldFocused() && !searching;
}

/** Folds the bars away while the user scrolls down through a page, and brings them back on the way up. */
export function foldOnScroll(scrollers: Scrollers, signal: AbortSignal): void {
  let way = 0;
  const startAnew = () => {
    way = 0;
  };
  signal.addEventListener('abort', subscribeBars(startAnew));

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
    // Reading back in the middle of writing keeps the bars away until it ends.
    if (!was || pinned || isPeeking() || isSettling(now) || !isUserScroll(now)) return;
    const next = wayAfter(way, was, is);
    if (next === undefined) return;
    way = next;
    const turn = turnOf(way, { hiddenByScroll, below, typing: isTyping(scroller) });
    if (turn === 'fold') fold(scroller);
    if (turn === 'unfold') keepInPlace(scroller, unfoldByScroll);
  };
  window.addEventListener('scroll', onScroll, { signal, capture: true, passive: true });
}
