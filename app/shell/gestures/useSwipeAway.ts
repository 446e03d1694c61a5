import { useState } from 'react';
import { isSwipe, speedOf } from './press';
import { useDrag } from './useDrag';

/** Told of a drag up or down: how far it is, whether it has ended and, then, how fast it was in px per ms. */
export type OnVertical = (dy: number, ended: boolean, speed?: number) => void;

const fadesOverPx = 240;
const faintest = 0.3;

/**
 * Properties for a card that a sideways swipe takes away. It follows the finger; up and down the page scrolls, unless
 * `onVertical` takes those drags.
 */
export function useSwipeAway(onDismiss: () => void, onVertical?: OnVertical) {
  const [shift, setShift] = useState(0);
  const drag = useDrag({
    claims: (way) => (way === 'sideways' || onVertical ? 'take' : 'wait'),
    moves(way, { dx, dy }) {
      if (way === 'sideways') setShift(dx);
      else onVertical?.(dy, false);
    },
    ends(way, { dx, dy, ms }, cancelled) {
      if (way !== 'sideways') {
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
