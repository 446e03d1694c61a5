/** From this distance on, releasing a swipe starts a reply. */
export const swipeArmPx = 64;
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
