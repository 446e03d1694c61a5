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

/** The conversation above the box keeps this much. */
const stripPx = 24;
/** What a box gets of the view whose chosen height does not fit. */
const partOfView = 0.4;

/** The most that the box may take without pushing the conversation off the screen. */
const roomForBox = ({ line, frame, viewport, threadTop, restOfFooter }: BoxSpace): number =>
  Math.max(line + frame, viewport - threadTop - restOfFooter - stripPx);

/** The height that the user chose, or less while there is no room for it: with the keyboard up, in landscape. */
export function heightThatFits(chosen: number, space: BoxSpace): number {
  const room = roomForBox(space);
  if (chosen <= room) return chosen;
  const { line, frame, viewport, barBottom, restOfComposer } = space;
  const underBar = viewport - barBottom - restOfComposer;
  const leastLines = 3 * line + frame <= underBar ? 3 : 2;
  return Math.max(leastLines * line + frame, Math.min(room, Math.round(partOfView * viewport)));
}

interface BoxLimits {
  /** The fewest and the most lines of a box that follows its text. */
  rows: number;
  maxRows: number;
  /** The largest height that the style sheet allows. */
  styleMax: number;
  /** Given where the user chose a height. */
  fixed: number | null;
  /** Words are being dictated: then a box of a chosen height grows with them. */
  micOpen: boolean;
}

interface BoxFit {
  height: number;
  /** How many lines show. */
  lines: number;
  scrolls: boolean;
}

/** How high a text box stands, given the height of all its text. */
export function fitBox(content: number, limits: BoxLimits, space: BoxSpace): BoxFit {
  const { line, frame } = space;
  const linesHigh = (lines: number) => lines * line + frame;
  const { rows, maxRows, styleMax, fixed, micOpen } = limits;
  const spoken = micOpen ? Math.min(content, roomForBox(space)) : 0;
  const most = Math.min(styleMax, fixed === null ? linesHigh(maxRows) : Math.max(linesHigh(1), fixed, spoken));
  const least = Math.min(most, fixed === null ? linesHigh(Math.max(1, rows || 1)) : Math.max(linesHigh(1), fixed));
  const height = Math.ceil(Math.max(least, Math.min(content, most)));
  return { height, lines: Math.max(1, Math.round((height - frame) / line)), scrolls: content > most + 1 };
}
