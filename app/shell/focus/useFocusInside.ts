import { type RefObject, useInsertionEffect, useLayoutEffect, useRef } from 'react';
import { makeInertBehind } from '~/shell/overlay/inertBehind';
import { focusOn } from './focusOn';
import { isFocusLost, returnFocusFrom, trackFocus } from './trackFocus';

/**
 * Moves the focus into an overlay when it opens, and makes the page behind it inert. Once it closes, its opener has the
 * focus. The overlay must be a portal to the document body.
 */
export function useFocusInside(box: RefObject<HTMLElement | null>, ready = true): void {
  // Before a field with `autoFocus` takes the focus, which happens ahead of the other effects.
  useInsertionEffect(trackFocus, []);
  useLayoutEffect(() => {
    const inside = box.current;
    if (!ready || !inside) return;
    returnFocusFrom(inside);
    if (!inside.contains(document.activeElement)) focusOn(inside);
    const endInert = makeInertBehind(inside);
    return () => {
      endInert();
      // A press beside it, or Tab past its end, took the focus off everything.
      if (isFocusLost()) focusOn(inside);
    };
  }, [box, ready]);
}

/**
 * For what opens without taking the focus, such as a toast. If it closes with the focus inside, that goes back to where
 * it was. Returns the ref for its element.
 */
export function useFocusBack<Box extends HTMLElement>(): RefObject<Box | null> {
  const box = useRef<Box>(null);
  useLayoutEffect(() => {
    if (box.current) returnFocusFrom(box.current);
  }, []);
  return box;
}
