import { type KeyboardEvent, type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { capturePointer, isMainPress, slop } from '~/shell/gestures/press';
import { swallowNextClick } from '~/shell/gestures/swallowClick';
import { afterHold, useHeldKey } from '~/shell/gestures/useHeldKey';
import { isSwipeComplete, type SwipeSide, swipeShift, swipeSide } from './swipeRules';

const longPressMs = 550;
const slideMs = 180;

interface RowGestures {
  onTap: (event: MouseEvent) => void;
  onLongPress: (fromKeyboard: boolean) => void;
  /** The action of each swipe that the row offers. */
  swipes: Partial<Record<SwipeSide, () => void>>;
}

interface Press {
  x: number;
  y: number;
  side?: SwipeSide;
}

const atRest = { shift: 0, dragging: false, width: 0 };

/** Tells a tap on a row from a long press and from a swipe to either side. */
export function useRowGestures({ onTap, onLongPress, swipes }: RowGestures) {
  const [{ shift, dragging, width }, setSlide] = useState(atRest);
  const press = useRef<Press>(undefined);
  const endWait = useRef<() => void>(undefined);
  /** The press was a long press or a swipe, so the click that ends it is no tap. */
  const handled = useRef(false);
  const heldKey = useHeldKey(() => onLongPress(true));
  const stopTimer = () => endWait.current?.();
  useEffect(() => () => endWait.current?.(), []);

  function longPress() {
    stopTimer();
    press.current = undefined;
    handled.current = true;
    onLongPress(false);
  }

  function end(event: PointerEvent, released: boolean) {
    stopTimer();
    const { side, x = 0 } = press.current ?? {};
    press.current = undefined;
    if (!side) return;
    const isComplete = released && isSwipeComplete(swipeShift(side, event.clientX - x), width);
    if (isComplete && side === 'left') {
      setSlide({ shift: -width, dragging: false, width });
      setTimeout(() => {
        swipes.left?.();
        setSlide(atRest);
      }, slideMs);
      return;
    }
    setSlide(atRest);
    if (isComplete) swipes.right?.();
  }

  const handlers = {
    onPointerDown(event: PointerEvent) {
      handled.current = false;
      stopTimer();
      if (!isMainPress(event)) return;
      press.current = { x: event.clientX, y: event.clientY };
      endWait.current = afterHold(() => {
        // The menu opens under the finger, and must not get the click of its release.
        swallowNextClick();
        longPress();
      }, longPressMs);
      // A row that changes its place meanwhile doesn't hear of the release.
      window.addEventListener('pointerup', stopTimer, { capture: true, once: true });
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const now = press.current;
      if (!now) return;
      const dx = event.clientX - now.x;
      const dy = event.clientY - now.y;
      if (Math.hypot(dx, dy) > slop) stopTimer();
      const side = now.side ?? swipeSide(now.x, dx, dy);
      if (!side || !swipes[side]) return;
      if (!now.side) capturePointer(event.currentTarget, event.pointerId);
      now.side = side;
      handled.current = true;
      setSlide({ shift: swipeShift(side, dx), dragging: true, width: width || event.currentTarget.offsetWidth });
    },
    onPointerUp: (event: PointerEvent) => end(event, true),
    onPointerCancel: (event: PointerEvent) => end(event, false),
    onPointerLeave() {
      stopTimer();
      // A mouse released outside the row would otherwise start a swipe when it comes back.
      if (!press.current?.side) press.current = undefined;
    },
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      if (!handled.current) longPress();
    },
    onKeyDownCapture(event: KeyboardEvent) {
      // A press that ended without a click must not swallow Enter or the keyboard's menu key.
      handled.current = false;
      // The keys inside the row are pressed for themselves.
      if (event.target === event.currentTarget) heldKey.onKeyDown(event);
    },
    onKeyUp: heldKey.onKeyUp,
    onBlur: heldKey.onBlur,
    onClick(event: MouseEvent) {
      // A click with `detail` 0 comes from the keyboard or a screen reader.
      if (handled.current && event.detail > 0) event.preventDefault();
      else onTap(event);
      handled.current = false;
    },
  };
  return { shift, dragging, handlers, isSwipeComplete: width > 0 && isSwipeComplete(shift, width) };
}
