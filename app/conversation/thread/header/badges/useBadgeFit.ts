import { type RefObject, useLayoutEffect, useState } from 'react';
import { overflows } from '~/conversation/thread/header/useFittedTitle';

const titleGapPx = 12;
const badgeGapPx = 6;

/** How many badges, from the first on, fit into the room. */
function countFitting(room: number, widths: number[]): number {
  let left = room;
  const firstTooWide = widths.findIndex((width) => {
    left -= width + badgeGapPx;
    return left < 0;
  });
  return firstTooWide < 0 ? widths.length : firstTooWide;
}

/** The free width after the title's last line. */
function roomAfter(title: HTMLElement): number {
  const range = document.createRange();
  range.selectNodeContents(title.firstElementChild ?? title);
  const lastLine = [...range.getClientRects()].at(-1);
  if (!lastLine || !title.parentElement || overflows(title)) return 0;
  return title.parentElement.getBoundingClientRect().right - lastLine.right - titleGapPx;
}

const badgeWidths = (bar: HTMLElement) =>
  [...bar.querySelectorAll<HTMLElement>('[data-place]')]
    .sort((one, other) => Number(one.dataset.place) - Number(other.dataset.place))
    .map((badge) => badge.offsetWidth);

/** How many of a bar's badges show on the title's line. Each badge carries its index as `data-place`. */
export function useBadgeFit(bar: RefObject<HTMLElement | null>, title: RefObject<HTMLElement | null>): number {
  const [count, setCount] = useState(0);
  // After every render, since any of them may have changed a badge's width.
  useLayoutEffect(() => {
    const measure = () => {
      // A hidden bar keeps its last arrangement, and so its height for when it returns.
      if (bar.current?.offsetWidth && title.current)
        setCount(countFitting(roomAfter(title.current), badgeWidths(bar.current)));
    };
    measure();
    const sizes = new ResizeObserver(measure);
    for (const element of [bar.current, title.current]) if (element) sizes.observe(element);
    return () => sizes.disconnect();
  });
  return count;
}
