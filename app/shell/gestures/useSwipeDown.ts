import { type UIEvent, useRef, useState } from 'react';
import { isSwipe } from './press';
import { useDrag } from './useDrag';

/** Controls with their own drag, which must not move the sheet. */
const ownDrags = '.sheet-seek, input[type=range], [data-no-sheet-drag]';

/**
 * Props for a scrolling sheet that closes when pulled down. At its top it takes every drag and scrolls by script,
 * because the browser does not hand back a scroll once it has started.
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
    claims(direction) {
      if (direction === 'sideways' || scrolledTo.current > 0) return 'leave';
      getSelection()?.removeAllRanges();
      return 'take';
    },
    moves(direction, { dy }, sheet) {
      if (direction === 'down') setPulled(Math.max(0, dy));
      else sheet.scrollTop = scrolledTo.current - dy;
    },
    ends(direction, { dy, ms }, cancelled) {
      if (direction !== 'down') return;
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
