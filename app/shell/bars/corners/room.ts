const gapOver = 24;
const gapUnder = 8;
const gapBeside = 6;

/** What the corner keys must keep clear of, in px of the window. */
interface CornerRoom {
  window: number;
  /** The upper edge of the highest thing at the window's foot, if there is any. */
  footTop?: number;
  /** Where the keys at the top end, and how high those at the bottom are; 0 without. */
  topEnd: number;
  bottomHeight: number;
}

/** How far above the window's foot the bottom keys begin, and whether the keys at the top have kept them lower. */
export function liftOf({ window, footTop, topEnd, bottomHeight }: CornerRoom): { lift?: number; capped: boolean } {
  if (footTop === undefined) return { capped: false };
  const wanted = Math.max(0, Math.round(window - footTop + gapOver));
  if (topEnd <= 0 || bottomHeight <= 0) return { lift: wanted, capped: false };
  const highest = Math.max(0, Math.round(window - topEnd - gapUnder - bottomHeight));
  return { lift: Math.min(wanted, highest), capped: highest < wanted };
}

/** How much a wide element leaves free at its right end for the keys that stand there. */
export const roomBeside = (right: number, keys: { left: number }[]) =>
  Math.max(0, ...keys.map(({ left }) => Math.ceil(right - left + gapBeside)));

/** Where the keys begin under the page's header; what lies further down is no header. */
export function dropOf(window: number, headerEnds: number[]): number | undefined {
  const ends = headerEnds.filter((end) => end < window / 2);
  return ends.length ? Math.round(Math.max(...ends) + gapUnder) : undefined;
}
