import { useEffect } from 'react';
import { stepTextSize } from './textSize';

/** How far the fingers spread or close for one step of the text size. */
const stepRatio = 1.25;

/** Looks past shadow roots too: a map may live inside one. */
function pinchesItself(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false;
  if (target.closest('[data-own-pinch]')) return true;
  const root = target.getRootNode();
  return root instanceof ShadowRoot && pinchesItself(root.host);
}

function fingerDistance({ touches: [one, other] }: TouchEvent): number {
  return one && other ? Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) : 0;
}

/** Watches for pinch gestures. Returns an unsubscribe function. */
export function watchPinch(): () => void {
  let startDistance = 0;

  const onStart = (event: TouchEvent) => {
    const touched = [...Array.from(event.touches, ({ target }) => target), ...event.composedPath()];
    startDistance = event.touches.length === 2 && !touched.some(pinchesItself) ? fingerDistance(event) : 0;
  };
  const onMove = (event: TouchEvent) => {
    if (!startDistance || event.touches.length !== 2) return;
    event.preventDefault();
    event.stopPropagation();
    const distance = fingerDistance(event);
    const ratio = distance / startDistance;
    if (ratio < stepRatio && ratio > 1 / stepRatio) return;
    stepTextSize(ratio > 1 ? 1 : -1);
    startDistance = distance;
  };
  const onEnd = (event: TouchEvent) => {
    if (event.touches.length !== 2) startDistance = 0;
  };
  const onGesture = (event: Event) => event.preventDefault();

  const stopped = new AbortController();
  const options = { capture: true, passive: false, signal: stopped.signal };
  window.addEventListener('touchstart', onStart, options);
  window.addEventListener('touchmove', onMove, options);
  window.addEventListener('touchend', onEnd, options);
  window.addEventListener('touchcancel', onEnd, options);
  window.addEventListener('gesturestart', onGesture, options);
  return () => stopped.abort();
}

/** Two fingers on the page change the text size instead of the zoom. */
export const usePinchTextSize = () => useEffect(watchPinch, []);
