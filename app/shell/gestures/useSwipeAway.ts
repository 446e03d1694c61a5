import { useState } from 'react';
import { isSwipe, speedOf } from './press';
import { useDrag } from './useDrag';

/** Called during a vertical drag with its distance, whether it has ended and, if so, its speed in px per ms. */
export type OnVertical = (dy: number, ended: boolean, speed?: number) => void;

const fadesOverPx = 240;
const faintest = 0.3;

/** Props for a card that a sideways swipe dismisses. Vertical drags scroll the page, unless `onVertical` takes them. */
export function useSwipeAway(onDismiss: () => void, onVertical?: OnVertical) {
  const [shift, setShift] = useState(0);
  const drag = useDrag({
    claims: (direction) => (direction === 'sideways' || onVertical ? 'take' : 'wait'),
    moves(direction, { dx, dy }) {
      if (direction === 'sideways') setShift(dx);
      else onVertical?.(dy, false);
    },
    ends(direction, { dx, dy, ms }, cancelled) {
      if (direction !== 'sideways') {
        if (cancelled) onVertical?.(0, true, 0);
        else onVertical?.(dy, true, speedOf(dy, ms));
        return;
      }
      setShift(0);
      if (!cancelled && isSwipe(dx, ms)) onDismiss();
    },
  });
  const followed = {
    transform: `translateX(${shift}px)`,
    opacity: Math.max(faintest, 1 - Math.abs(shift) / fadesOverPx),
    transition: 'none',
  };
  return {
    ...drag,
    'data-swipe-away': '',
    style: { touchAction: onVertical ? 'none' : 'pan-y', ...(shift ? followed : undefined) },
  };
}
