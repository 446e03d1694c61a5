/** How much of the window the messages have, and how much they had when the peek began, in px. */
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

const startWayPx = 48;

/** Where the messages stood when the user began to scroll them while writing. */
export interface PeekStart {
  viewport: object;
  top: number;
}

/** Takes one more scroll of the messages. Answers the start to go on with, or that the peek begins. */
export function scrollTowardsPeek(start: PeekStart | undefined, now: PeekStart): PeekStart | 'peek' {
  if (start?.viewport !== now.viewport) return now;
  return Math.abs(now.top - start.top) > startWayPx ? 'peek' : start;
}
