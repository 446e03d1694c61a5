import { type UIEvent, useRef, useState } from 'react';
import { isSwipe } from './press';
import { useDrag } from './useDrag';

/** What is dragged itself, and so drags no sheet. */
const ownDrags = '.sheet-seek, input[type=range], [data-no-sheet-drag]';

/**
 * Properties for a scrolling sheet that closes when it is pulled down. At its top it takes every drag and scrolls by
 * itself: the browser would not give a scroll back once it has begun one.
 */
export function useSwipeDown(onClose: () => void) {
  const [atTop, setAtTop] = useState(true);
  const [pulled, setPulled] = useState(0);
  const scrolledTo = useRef(0);

  const drag = useDrag({
    begins({ target, currentTarget }) {
      scrolledTo.current = currentTarget.scrollTop;
      return !(target as Element).closest(ownDrags);
    },
    claims(way) {
      if (way === 'sideways' || scrolledTo.current > 0) return 'leave';
      getSelection()?.removeAllRanges();
      return 'take';
    },
    moves(way, { dy }, sheet) {
      if (way === 'down') setPulled(Math.max(0, dy));
      else sheet.scrollTop = scrolledTo.current - dy;
    },
    ends(way, { dy, ms }, cancelled) {
      if (way !== 'down') return;
      setPulled(0);
      if (!cancelled && dy > 0 && isSwipe(dy, ms)) onClose();
    },
  });

  const followed = { transform: `translateY(${pulled}px)`, transition: 'none' };
  return {
    ...drag,
    'data-swipe-down': '',
    onScroll: (event: UIEvent) => setAtTop(event.currentTarget.scrollTop <= 0),
    style: { touchAction: atTop ? 'none' : 'auto', ...(pulled ? followed : undefined) },
  };
}
