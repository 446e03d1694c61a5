import type { Extent } from './extent';

const foldWayPx = 48;
/** This close to the newest message there is little left to read: the composer stays. */
const nearFootPx = 220;

/**
 * How far the user has scrolled in one direction, after one more step. Nothing when the element did not move, or only
 * went along with content that grew or shrank.
 */
export function wayAfter(way: number, was: Extent, is: Extent): number | undefined {
  const step = is.top - was.top;
  const growth = is.height - was.height;
  const goesAlong = step * growth > 0 && Math.abs(growth) >= Math.abs(step) - 1;
  if (!step || goesAlong) return undefined;
  return way * step > 0 ? way + step : step;
}

interface FoldScene {
  hiddenByScroll: boolean;
  /** What lies below the view of a thread, in px; a list has no foot to come near to. */
  below: number;
  /** The user is in a text field. */
  typing: boolean;
}

/** What a way of scrolling does to the bars. */
export function turnOf(way: number, { hiddenByScroll, below, typing }: FoldScene): 'fold' | 'unfold' | undefined {
  if (Math.abs(way) <= foldWayPx) return undefined;
  if (way < 0) return hiddenByScroll ? 'unfold' : undefined;
  return !hiddenByScroll && below > nearFootPx && !typing ? 'fold' : undefined;
}
