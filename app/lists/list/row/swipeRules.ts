export type SwipeSide = 'left' | 'right';

const startPx = 12;
/** How much further a swipe must go sideways than up or down. */
const sidewaysFactor = 1.5;
/** Presses this close to the left edge belong to the system's back gesture. */
const edgePx = 24;
const furthestRightPx = 160;
const commitShare = 0.35;
const longestCommitPx = 120;

/** The swipe that a press has become, if any. `fromX` is where it began. */
export function swipeSide(fromX: number, dx: number, dy: number): SwipeSide | undefined {
  if (Math.abs(dx) <= startPx || Math.abs(dx) <= sidewaysFactor * Math.abs(dy)) return undefined;
  if (dx < 0) return 'left';
  return fromX < edgePx ? undefined : 'right';
}

/** How far the row follows the finger. */
export const swipeShift = (side: SwipeSide, dx: number) =>
  side === 'left' ? Math.min(0, dx) : Math.min(furthestRightPx, Math.max(0, dx));

/** Whether letting go here runs the swipe's action. */
export const isSwipeComplete = (shift: number, rowWidth: number) =>
  Math.abs(shift) >= Math.min(longestCommitPx, commitShare * rowWidth);
