import { pageSelector } from '~/shell/pageSelectors';
import { belowView, extentOf } from './extent';

const settleMs = 350;
let stopLast = () => {};

/** Where a scroller's content starts on screen. Its padding makes room for the corner keys while the bars are hidden. */
const edgeOf = (scroller: Element) =>
  scroller.getBoundingClientRect().top + Number.parseFloat(getComputedStyle(scroller).paddingTop);

/** The browser's own scroll anchoring is not enough: it gives up on some lists. */
function keepPageInPlace(change: () => void): void {
  const anchor = document.elementFromPoint(innerWidth / 2, innerHeight / 2);
  const topOf = () => (anchor?.checkVisibility() ? anchor.getBoundingClientRect().top : Number.NaN);
  const before = topOf();
  change();
  const moved = topOf() - before;
  if (moved) scrollBy(0, moved);
}

/** Applies a layout change around a scroller while keeping its content at the same screen position. */
export function keepInPlace(scroller: Element, change: () => void): void {
  stopLast();
  // A conversation holds its text itself.
  if (scroller.matches(pageSelector.threadViewport) || belowView(extentOf(scroller)) <= 2) {
    change();
    return;
  }
  if (scroller === document.scrollingElement) {
    keepPageInPlace(change);
    return;
  }

  let edge = edgeOf(scroller);
  const follow = (from = scroller.scrollTop) => {
    if (!scroller.isConnected) return;
    const top = edgeOf(scroller);
    scroller.scrollTop = from + top - edge;
    edge = top;
  };
  const sizes = new ResizeObserver(() => follow());
  const timer = setTimeout(() => stopLast(), settleMs);
  stopLast = () => {
    clearTimeout(timer);
    sizes.disconnect();
  };
  // Near its end, the browser moves the content itself as that gets shorter.
  const before = scroller.scrollTop;
  change();
  follow(before);
  sizes.observe(scroller);
}
