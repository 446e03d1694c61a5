const gapOver = 24;
const gapUnder = 8;
const gapBeside = 6;

/** What the corner keys must keep clear of, in px of the window. */
interface CornerRoom {
  window: number;
  /** The top edge of the highest element at the bottom of the window, if any. */
  bottomEdge?: number;
  /** The bottom edge of the top keys and the height of the bottom keys; 0 if absent. */
  topEnd: number;
  bottomHeight: number;
}

/** The bottom keys' distance from the window's bottom, and whether the top keys limited it. */
export function liftOf({ window, bottomEdge, topEnd, bottomHeight }: CornerRoom): { lift?: number; capped: boolean } {
  if (bottomEdge === undefined) return { capped: false };
  const wanted = Math.max(0, Math.round(window - bottomEdge + gapOver));
  if (topEnd <= 0 || bottomHeight <= 0) return { lift: wanted, capped: false };
  const highest = Math.max(0, Math.round(window - topEnd - gapUnder - bottomHeight));
  return { lift: Math.min(wanted, highest), capped: highest < wanted };
}

/** The right margin that a wide element needs to clear the keys. */
export const roomBeside = (right: number, keys: { left: number }[]) =>
  Math.max(0, ...keys.map(({ left }) => Math.ceil(right - left + gapBeside)));

/** The top keys' position below the header. Elements in the window's lower half do not count as header. */
export function dropOf(window: number, headerEnds: number[]): number | undefined {
  const ends = headerEnds.filter((end) => end < window / 2);
  return ends.length ? Math.round(Math.max(...ends) + gapUnder) : undefined;
}
