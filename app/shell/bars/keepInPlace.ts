import { belowView, extentOf } from './extent';

const settleMs = 350;
let stopLast = () => {};

/** Applies a layout change around a scroller while keeping its content at the same screen position. */
export function keepInPlace(scroller: Element, change: () => void): void {
  stopLast();
  const isPage = scroller === document.scrollingElement || scroller === document.body;
  if (isPage || belowView(extentOf(scroller)) <= 2) {
    change();
    return;
  }

  let edge = scroller.getBoundingClientRect().top;
  const follow = () => {
    if (!scroller.isConnected) return;
    const { top } = scroller.getBoundingClientRect();
    scroller.scrollTop += top - edge;
    edge = top;
  };
  const sizes = new ResizeObserver(follow);
  const timer = setTimeout(() => stopLast(), settleMs);
  stopLast = () => {
    clearTimeout(timer);
    sizes.disconnect();
  };
  change();
  follow();
  sizes.observe(scroller);
}
