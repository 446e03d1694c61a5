/** What a text box has to fit into, in px. */
export interface BoxSpace {
  /** One line of text, and the padding and borders around all lines. */
  line: number;
  frame: number;
  /** The most that the box may take without pushing anything else off the screen. */
  room: number;
  viewport: number;
}

/** The share of the viewport that a box gets when its chosen height does not fit. */
const fallbackShare = 0.4;

/** However little room there is, this many lines show while the user writes. */
const leastLines = 2;
const usualLines = 3;

/** The height that the user chose, or less while there is no room for it: with the keyboard up, in landscape. */
export function heightThatFits(chosen: number, { line, frame, room, viewport }: BoxSpace): number {
  if (chosen <= room) return chosen;
  const lines = usualLines * line + frame <= room ? usualLines : leastLines;
  return Math.max(lines * line + frame, Math.min(room, Math.round(fallbackShare * viewport)));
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
export function fitBox(content: number, limits: BoxLimits, { line, frame, room }: BoxSpace): BoxFit {
  const linesHigh = (lines: number) => lines * line + frame;
  const { rows, maxRows, styleMax, fixed, micOpen } = limits;
  const most = Math.max(linesHigh(leastLines), room);
  const spoken = micOpen ? Math.min(content, most) : 0;
  const max = Math.min(
    styleMax,
    fixed === null ? Math.min(linesHigh(maxRows), most) : Math.max(linesHigh(1), fixed, spoken),
  );
  const min = Math.min(max, fixed === null ? linesHigh(Math.max(1, rows || 1)) : Math.max(linesHigh(1), fixed));
  const height = Math.ceil(Math.max(min, Math.min(content, max)));
  return { height, lines: Math.max(1, Math.round((height - frame) / line)), scrolls: content > max + 1 };
}
