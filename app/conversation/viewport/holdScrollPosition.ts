import { onResize, onUserScroll } from './distance';

const longestHoldMs = 15_000;
const releaseDelayMs = 1_200;

interface HeldPosition {
  /** Lets go at once. */
  stop(): void;
  /** Lets go when the new rows have settled. */
  release(): void;
}

/**
 * Keeps the row under the reader's eye in its place while rows are added above it. The reader's own scrolling ends the
 * hold.
 */
export function HoldScrollPosition(view: HTMLElement): HeldPosition {
  const distance = view.scrollHeight - view.scrollTop;
  view.style.overflowAnchor = 'none';
  const hold = () => {
    const top = view.scrollHeight - distance;
    if (Math.abs(view.scrollTop - top) > 1) view.scrollTop = top;
  };
  const unfollow = [onResize(view, hold), onUserScroll(view, () => stop())];
  let timer = setTimeout(() => stop(), longestHoldMs);
  const stop = () => {
    clearTimeout(timer);
    for (const end of unfollow) end();
    view.style.overflowAnchor = '';
  };
  const release = () => {
    clearTimeout(timer);
    timer = setTimeout(stop, releaseDelayMs);
  };
  return { stop, release };
}
