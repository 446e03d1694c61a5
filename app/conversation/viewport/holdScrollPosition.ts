import { onResize, onUserScroll } from './distance';

const longestHoldMs = 15_000;
const releaseDelayMs = 1_200;

interface HeldPosition {
  /** Ends the hold at once. */
  stop(): void;
  /** Ends the hold once the new rows have their final heights. */
  release(): void;
}

/**
 * Keeps the visible rows in place while rows are added above them. Scrolling by the user ends the hold.
 */
export function HoldScrollPosition(view: HTMLElement): HeldPosition {
  const distance = view.scrollHeight - view.scrollTop;
  view.style.overflowAnchor = 'none';
  const hold = () => {
    const top = view.scrollHeight - distance;
    if (Math.abs(view.scrollTop - top) > 1) view.scrollTop = top;
  };
  const cleanups = [onResize(view, hold), onUserScroll(view, () => stop())];
  let timer = setTimeout(() => stop(), longestHoldMs);
  const stop = () => {
    clearTimeout(timer);
    for (const cleanup of cleanups) cleanup();
    view.style.overflowAnchor = '';
  };
  const release = () => {
    clearTimeout(timer);
    timer = setTimeout(stop, releaseDelayMs);
  };
  return { stop, release };
}
