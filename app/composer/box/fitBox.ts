/** What surrounds a text box, in px. */
export interface BoxSpace {
  /** One line of text, and the padding and borders around all lines. */
  line: number;
  frame: number;
  viewport: number;
  /** Where the conversation begins, and where the bar above it ends. */
  threadTop: number;
  barBottom: number;
  /** The height of everything in the footer and in the composer except the box. */
  restOfFooter: number;
  restOfComposer: number;
}

/** This much of the conversation stays visible above the box. */
const minThreadPx = 24;
/** The share of the viewport that a box gets when its chosen height does not fit. */
const fallbackShare = 0.4;

/** The most that the box may take without pushing the conversation off the screen. */
const roomForBox = ({ line, frame, viewport, threadTop, restOfFooter }: BoxSpace): number =>
  Math.max(line + frame, viewport - threadTop - restOfFooter - minThreadPx);

/** The height that the user chose, or less while there is no room for it: with the keyboard up, in landscape. */
export function heightThatFits(chosen: number, space: BoxSpace): number {
  const room = roomForBox(space);
  if (chosen <= room) return chosen;
  const { line, frame, viewport, barBottom, restOfComposer } = space;
  const underBar = viewport - barBottom - restOfComposer;
  const minLines = 3 * line + frame <= underBar ? 3 : 2;
  return Math.max(minLines * line + frame, Math.min(room, Math.round(fallbackShare * viewport)));
}

interface BoxLimits {
  /** The minimum and maximum number of lines while the height is automatic. */
  rows: number;
  maxRows: number;
  /** The largest height that the style sheet allows. */
  styleMax: number;
  /** The user's height, if any. */
  fixed: number | null;
  /** During dictation even a box with a fixed height grows with its text. */
  micOpen: boolean;
}

interface BoxFit {
  height: number;
  /** How many lines show. */
  lines: number;
  scrolls: boolean;
}

/** The height of a text box, given the height of its content. */
export function fitBox(content: number, limits: BoxLimits, space: BoxSpace): BoxFit {
  const { line, frame } = space;
  const linesHigh = (lines: number) => lines * line + frame;
  const { rows, maxRows, styleMax, fixed, micOpen } = limits;
  const spoken = micOpen ? Math.min(content, roomForBox(space)) : 0;
  const max = Math.min(styleMax, fixed === null ? linesHigh(maxRows) : Math.max(linesHigh(1), fixed, spoken));
  const min = Math.min(max, fixed === null ? linesHigh(Math.max(1, rows || 1)) : Math.max(linesHigh(1), fixed));
  const height = Math.ceil(Math.max(min, Math.min(content, max)));
  return { height, lines: Math.max(1, Math.round((height - frame) / line)), scrolls: content > max + 1 };
}
