import type { Extent } from '~/shell/bars/extent';

const foldDistancePx = 48;
/** This close to the newest message there is little left to read: the composer stays. */
const nearBottomPx = 220;

/**
 * The signed distance scrolled in one direction, including this scroll event. Undefined when the element did not move,
 * or moved only because its content grew or shrank.
 */
export function scrollRunAfter(run: number, was: Extent, is: Extent): number | undefined {
  const step = is.top - was.top;
  const growth = is.height - was.height;
  const goesAlong = step * growth > 0 && Math.abs(growth) >= Math.abs(step) - 1;
  if (!step || goesAlong) return undefined;
  return run * step > 0 ? run + step : step;
}

interface FoldContext {
  hiddenByScroll: boolean;
  /** The content below a thread's viewport, in px; infinite for a list. */
  below: number;
  /** The user is in a text field, or on a key of the bars. */
  inUse: boolean;
}

/** Whether a scrolled distance folds or unfolds the bars. */
export function foldActionFor(
  run: number,
  { hiddenByScroll, below, inUse }: FoldContext,
): 'fold' | 'unfold' | undefined {
  if (Math.abs(run) <= foldDistancePx) return undefined;
  if (run < 0) return hiddenByScroll ? 'unfold' : undefined;
  return !hiddenByScroll && below > nearBottomPx && !inUse ? 'fold' : undefined;
}
