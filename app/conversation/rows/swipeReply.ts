import type { PointerEvent as PressEvent } from 'react';
import { hapticTick } from '~/core/native/haptics';
import { swallowClick } from '~/shell/gestures/swallowClick';
import { maySwipe, readDirection, rowShift, swipeArmPx } from './swipeRule';

const returnMs = 200;
const clickGuardMs = 300;
const untouched = 'pre, table, .code-block, input, textarea, select, [contenteditable], .seek-line, [data-no-swipe]';

/** Follows one finger from its press on a row. Answers how to give the gesture up. */
function trackSwipe(row: HTMLElement, press: PointerEvent, reply: () => void): () => void {
  let swiping = false;
  let armed = false;
  const followed = new AbortController();

  const end = (released: boolean) => {
    followed.abort();
    if (!swiping) return;
    swiping = false;
    row.classList.remove('swiping', 'swipe-armed');
    row.style.transition = 'transform 160ms ease-out';
    row.style.transform = '';
    setTimeout(() => {
      row.style.transition = '';
    }, returnMs);
    // The click that ends a swipe presses none of the row's links and keys.
    swallowClick(clickGuardMs, ({ target }) => target instanceof Node && row.contains(target));
    if (released && armed && row.isConnected) reply();
  };

  const follow = (event: PointerEvent) => {
    const dx = event.clientX - press.clientX;
    if (!swiping) {
      const direction = readDirection(dx, event.clientY - press.clientY);
      if (direction === 'other') end(false);
      if (direction !== 'swipe') return;
      swiping = true;
      row.classList.add('swiping');
      getSelection()?.removeAllRanges();
    }
    const travel = Math.max(0, dx);
    row.style.transition = 'none';
    row.style.transform = `translateX(${rowShift(travel)}px)`;
    if (armed === travel >= swipeArmPx) return;
    armed = !armed;
    row.classList.toggle('swipe-armed', armed);
    if (armed) hapticTick(16);
  };

  const listen = (name: 'pointermove' | 'pointerup' | 'pointercancel', act: (event: PointerEvent) => void) =>
    window.addEventListener(name, (event) => event.pointerId === press.pointerId && act(event), {
      capture: true,
      signal: followed.signal,
    });
  listen('pointermove', follow);
  listen('pointerup', () => end(true));
  listen('pointercancel', () => end(false));
  return () => end(false);
}

/** The one gesture that is followed. */
let giveUp = () => {};

/** What a row wears to be answered by drawing it to the right; nothing without a handler. */
export const swipeReply = (reply: (() => void) | undefined) =>
  reply && {
    'data-swipe-reply': '',
    onPointerDown(event: PressEvent<HTMLElement>) {
      if (!maySwipe(event.nativeEvent) || (event.target as Element).closest(untouched)) return;
      giveUp();
      giveUp = trackSwipe(event.currentTarget, event.nativeEvent, reply);
    },
  };
