/*
 * Turns a vertical flick that starts on the bar into a call of `onUp` or `onDown`. The press
 * handler sets up window listeners for that one pointer, and a single abort signal removes them
 * all on release, on cancel, on a sideways move, on a new press or on unmount. The callbacks are
 * read from a ref only when the flick ends.
 */
import { type PointerEvent as ReactPointerEvent, useEffect, useRef } from 'react';
import { directionOf, isMainPress, isSwipe, travelOf } from './press';
import { swallowClick } from './swallowClick';

/** Controls with their own drag, which must not move the bar. */
const ownDrags =
  '.speech-progress, .sheet-seek, input[type=range], .composer-grip-wrap, .composer-tools, [data-no-sheet-drag]';

const clickAfterDragMs = 300;

interface SwipeUpDownOptions {
  /** Whether a press belongs to something other than the bar. */
  theirs?: (target: Element) => boolean;
}

/** Props for a bar that reacts to a flick up or down. */
export function useSwipeUpDown(onUp: () => void, onDown: () => void, { theirs }: SwipeUpDownOptions = {}) {
  // The window listeners outlive the render that added them, so a release must find the callbacks
  // of the latest render here.
  const latest = useRef({ onUp, onDown });
  const following = useRef<AbortController>(undefined);
  useEffect(() => {
    latest.current = { onUp, onDown };
  });
  useEffect(() => () => following.current?.abort(), []);

  const onPointerDown = ({ nativeEvent: start, target }: ReactPointerEvent) => {
    if (!isMainPress(start) || !(target instanceof Element) || target.closest(ownDrags) || theirs?.(target)) return;
    following.current?.abort();
    const follow = new AbortController();
    following.current = follow;
    let moved = false;

    // Listening on the window in the capture phase keeps the drag going when the pointer leaves
    // the bar.
    const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', heard: (event: PointerEvent) => void) =>
      window.addEventListener(type, (event) => event.pointerId === start.pointerId && heard(event), {
        capture: true,
        signal: follow.signal,
      });
    const end = () => {
      follow.abort();
      if (moved) swallowClick(clickAfterDragMs);
    };
    // The first clear direction decides. Sideways drops the press with no callback and no
    // swallowed click; once `moved` is set, a later sideways turn no longer matters.
    on('pointermove', (event) => {
      const direction = moved ? undefined : directionOf(travelOf(start, event));
      if (direction === 'sideways') follow.abort();
      else if (direction) moved = true;
    });
    on('pointerup', (event) => {
      end();
      const { dy, ms } = travelOf(start, event);
      if (moved && isSwipe(dy, ms)) latest.current[dy < 0 ? 'onUp' : 'onDown']();
    });
    on('pointercancel', end);
    window.addEventListener('dragstart', (event) => event.preventDefault(), { capture: true, signal: follow.signal });
  };

  return {
    'data-swipe-up-down': '',
    style: { touchAction: 'none' },
    onPointerDown,
  };
}
