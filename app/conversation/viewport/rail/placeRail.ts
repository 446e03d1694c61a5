export type Box = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

const marginPx = 6;
const gapPx = 8;
const maxRounds = 6;

const sharesColumn = (a: Box, b: Box) => a.left < b.right + marginPx && b.left < a.right + marginPx;

/** Whether the rail, moved up by `lift` from its resting place, covers a key. */
export const covers = (rail: Box, lift: number, key: Box) =>
  sharesColumn(rail, key) && rail.top - lift < key.bottom + marginPx && key.top < rail.bottom - lift + marginPx;

interface Surroundings {
  viewportTop: number;
  /** The keys in the top corner, which the rail stays below. */
  topKeys: Box[];
  /** The floating keys near the bottom, which the rail moves above. */
  obstacles: Box[];
}

/** How far to move the rail of jump pills up to clear the floating keys, in px; 0 when there is no room for that. */
export function railLift(rail: Box, { viewportTop, topKeys, obstacles }: Surroundings): number {
  const above = topKeys.filter((key) => sharesColumn(rail, key)).map(({ bottom }) => bottom);
  const ceiling = Math.max(viewportTop, ...above) + marginPx;
  let lift = 0;
  for (let round = 0; round < maxRounds; round += 1) {
    const tops = obstacles.filter((key) => covers(rail, lift, key)).map(({ top }) => top);
    if (!tops.length) break;
    lift = Math.round(rail.bottom - Math.min(...tops) + gapPx);
  }
  return rail.top - lift >= ceiling ? lift : 0;
}
