import { useRef, useState } from 'react';
import { useDrag } from '~/shell/gestures/useDrag';

const flickPx = 30;
const flickMs = 250;
const unknownWidthPx = 300;

/** Whether a swipe to the left that has ended takes the menu away: it went far, or it was short and quick. */
const shutsMenu = (dx: number, ms: number, width: number) =>
  -dx > (width || unknownWidthPx) / 5 || (-dx > flickPx && ms < flickMs);

/** Properties for the menu's panel, which follows a finger to the left and goes with it. */
export function useSwipeShut(shut: () => void) {
  const [offset, setOffset] = useState(0);
  const panel = useRef<HTMLElement>(null);
  const drag = useDrag({
    // What lies over the menu tells it of presses too, and a mouse selects text.
    begins: (event) => event.pointerType !== 'mouse' && event.currentTarget.contains(event.target as Node),
    claims(way, { dx }) {
      if (way !== 'sideways') return 'leave';
      return dx < 0 ? 'take' : 'wait';
    },
    moves: (_way, { dx }) => setOffset(Math.min(0, dx)),
    ends(_way, { dx, ms }, cancelled) {
      if (!cancelled && shutsMenu(dx, ms, panel.current?.offsetWidth ?? 0)) shut();
      else setOffset(0);
    },
  });
  return { panel, drag, offset };
}
