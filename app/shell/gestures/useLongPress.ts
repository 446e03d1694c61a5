import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import { slop } from './press';
import { swallowClickNear, swallowNextClick } from './swallowClick';
import { afterHold, longPressMs, useHeldKey } from './useHeldKey';

interface LongPressOptions {
  ms?: number;
  vibrationMs?: number;
  /** A press on such a target starts nothing. */
  ignores?: (target: Element) => boolean;
  /** Leaves the press to the gestures of outer elements too, and keeps the context menu. */
  shared?: boolean;
  /** A right click or the keyboard's menu key runs the action too. */
  onMenu?: boolean;
  /** Called when the wait begins, and when it ends for any reason. */
  onHolding?: (holding: boolean) => void;
  /** Called on a release before the time is up. The click that follows is swallowed. */
  onTap?: () => void;
}

interface Held {
  x: number;
  y: number;
  endWait: () => void;
}

/** Long-press handlers for an element, for a finger and for Enter; empty without an action. */
export function useLongPress(action?: () => void, options: LongPressOptions = {}) {
  const { ms = longPressMs, vibrationMs = 30, ignores, shared, onMenu, onHolding, onTap } = options;
  const held = useRef<Held>(undefined);
  const cancel = () => {
    held.current?.endWait();
    held.current = undefined;
    onHolding?.(false);
  };
  useEffect(() => () => held.current?.endWait(), []);
  // Without its handlers nothing would notice the release, and a tap would run the old action.
  useEffect(() => {
    if (!action && held.current) cancel();
  });
  // What shares its press with others is text, which no key presses.
  const { onKeyDown, onKeyUp, onBlur } = useHeldKey(shared ? undefined : action, { ms, onHolding });
  if (!action) return {};

  const act = () => {
    cancel();
    navigator.vibrate?.(vibrationMs);
    swallowNextClick();
    action();
  };
  const replaceMenu = (event: MouseEvent) => {
    event.preventDefault();
    if (!onMenu) return;
    // A phone asks for the menu while the finger is still down, and its release must not click.
    if (held.current) act();
    else action();
  };
  return {
    onKeyDown,
    onKeyUp,
    onBlur,
    onPointerDown(event: PointerEvent) {
      if (!shared) event.stopPropagation();
      if (event.button !== 0 || !event.isPrimary) return;
      if (event.target instanceof Element && ignores?.(event.target)) return;
      cancel();
      held.current = { x: event.clientX, y: event.clientY, endWait: afterHold(act, ms) };
      onHolding?.(true);
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      const from = held.current;
      if (from && Math.hypot(clientX - from.x, clientY - from.y) > slop) cancel();
    },
    onPointerUp({ clientX, clientY }: PointerEvent) {
      const isTap = held.current !== undefined;
      cancel();
      if (!isTap || !onTap) return;
      swallowClickNear(clientX, clientY);
      onTap();
    },
    onPointerLeave: cancel,
    onPointerCancel: cancel,
    onContextMenu: shared ? undefined : replaceMenu,
  };
}
