import { useRef, useState } from 'react';
import { useDrag } from '~/shell/gestures/useDrag';

const flickPx = 30;
const flickMs = 250;
const unknownWidthPx = 300;

/** Whether a finished left swipe closes the menu: it was long, or short and fast. */
const closesMenu = (dx: number, ms: number, width: number) =>
  -dx > (width || unknownWidthPx) / 5 || (-dx > flickPx && ms < flickMs);

/** Props for the menu's panel, which follows a left swipe and closes with it. */
export function useSwipeToClose(shut: () => void) {
  const [offset, setOffset] = useState(0);
  const panel = useRef<HTMLElement>(null);
  const drag = useDrag({
    // Events also bubble from portals above the menu, and a mouse drag selects text.
    begins: (event) => event.pointerType !== 'mouse' && event.currentTarget.contains(event.target as Node),
    claims(direction, { dx }) {
      if (direction !== 'sideways') return 'leave';
      return dx < 0 ? 'take' : 'wait';
    },
    moves: (_way, { dx }) => setOffset(Math.min(0, dx)),
    ends(_way, { dx, ms }, cancelled) {
      if (!cancelled && closesMenu(dx, ms, panel.current?.offsetWidth ?? 0)) shut();
      else setOffset(0);
    },
  });
  return { panel, drag, offset };
}
