import { belowView, extentOf } from './extent';

const settleMs = 350;
let stopLast = () => {};

/** Changes the layout around a scrolling element, and keeps what the user reads in it where it is on the screen. */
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
