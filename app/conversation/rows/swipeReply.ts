import type { PointerEvent as PressEvent } from 'react';
import { hapticTick } from '~/core/native/haptics';
import { swallowClick } from '~/shell/gestures/swallowClick';
import { pageSelector } from '~/shell/pageSelectors';

/** From this distance on, releasing a swipe starts a reply. */
const swipeArmPx = 64;
const farthestPx = 96;
const resistance = 0.35;
const deadPx = 10;
/** How much more sideways than up or down a swipe goes. */
const directness = 1.5;
/** The screen's left edge belongs to the system's own gestures. */
const edgePx = 24;

/** Whether a press may become a swipe: a mouse scrolls and selects, a second finger zooms. */
export const maySwipe = ({ pointerType, isPrimary, clientX }: PointerEvent) =>
  pointerType !== 'mouse' && isPrimary && clientX >= edgePx;

/** Classifies a drag: not decided yet, a swipe to the right, or something else. */
export function readDirection(dx: number, dy: number): 'open' | 'swipe' | 'other' {
  if (Math.abs(dx) < deadPx && Math.abs(dy) < deadPx) return 'open';
  return dx > 0 && dx >= directness * Math.abs(dy) ? 'swipe' : 'other';
}

/** How far a row follows the finger: slower from where it is armed, and never off the page. */
export const rowShift = (travel: number) =>
  Math.min(farthestPx, travel <= swipeArmPx ? travel : swipeArmPx + (travel - swipeArmPx) * resistance);

const returnMs = 200;
const clickGuardMs = 300;
const excludedTargets = `pre, table, .code-block, input, textarea, select, [contenteditable], [data-no-swipe],
  ${pageSelector.seekLine}`;

/** Tracks one finger from its press on a row. Returns a function that cancels the gesture. */
function trackSwipe(row: HTMLElement, press: PointerEvent, reply: () => void): () => void {
  let swiping = false;
  let armed = false;
  const listeners = new AbortController();

  const end = (released: boolean) => {
    listeners.abort();
    if (!swiping) return;
    swiping = false;
    row.classList.remove('swiping', 'swipe-armed');
    row.style.transition = 'transform 160ms ease-out';
    row.style.transform = '';
    setTimeout(() => {
      row.style.transition = '';
    }, returnMs);
    // The click that ends a swipe must not press the row's links and keys.
    swallowClick(clickGuardMs, ({ target }) => target instanceof Node && row.contains(target));
    if (released && armed && row.isConnected) reply();
  };

  const onMove = (event: PointerEvent) => {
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
      signal: listeners.signal,
    });
  listen('pointermove', onMove);
  listen('pointerup', () => end(true));
  listen('pointercancel', () => end(false));
  return () => end(false);
}

/** Only one swipe runs at a time. */
let cancelSwipe = () => {};

/** Props for a row that is replied to by swiping it to the right; none without a handler. */
export const swipeReply = (reply: (() => void) | undefined) =>
  reply && {
    'data-swipe-reply': '',
    onPointerDown(event: PressEvent<HTMLElement>) {
      const target = event.target as Element;
      // Presses in a sheet or menu that the row has opened arrive here too, through their portal.
      if (!maySwipe(event.nativeEvent) || !event.currentTarget.contains(target) || target.closest(excludedTargets))
        return;
      cancelSwipe();
      cancelSwipe = trackSwipe(event.currentTarget, event.nativeEvent, reply);
    },
  };
