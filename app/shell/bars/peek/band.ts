/** The messages' visible area now, and its height when the peek began, in px. */
interface PeekView {
  top: number;
  foot: number;
  keptHeight: number;
  atBottom: boolean;
}

/** The part of the messages that the keyboard had covered. At the end of the list it is the upper one. */
export function bandOf({ top, foot, keptHeight, atBottom }: PeekView): { top: number; height: number } {
  const start = atBottom ? top : top + keptHeight;
  const end = atBottom ? foot - keptHeight : foot;
  return { top: Math.round(start), height: Math.max(0, Math.round(end - start)) };
}

const startDistancePx = 48;

/** Where the messages stood when the user began to scroll them while writing. */
export interface PeekStart {
  viewport: object;
  top: number;
}

/** Handles a scroll of the messages. Returns the start position to keep, or 'peek' once it has gone far enough. */
export function scrollTowardsPeek(start: PeekStart | undefined, now: PeekStart): PeekStart | 'peek' {
  if (start?.viewport !== now.viewport) return now;
  return Math.abs(now.top - start.top) > startDistancePx ? 'peek' : start;
}
