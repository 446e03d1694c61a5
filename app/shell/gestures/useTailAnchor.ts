import { type RefObject, useLayoutEffect } from 'react';
import './tail.css';
import { type Anchors, type Axis, pointTail } from './tail';

/** Points a popover's tail at its anchors for as long as both are on the page. The style sheet draws the tail. */
export function useTailAnchor(
  popover: RefObject<HTMLElement | null>,
  anchors: (popover: HTMLElement) => Anchors,
  enabled = true,
  axis: Axis = 'x',
): void {
  useLayoutEffect(() => {
    if (enabled && popover.current) return pointTail(popover.current, anchors, axis);
  }, [popover, anchors, enabled, axis]);
}
