/** What lies along a seek line; times in seconds. */
interface Track {
  dur: number;
  /** Times worth stopping at, in any order: sentences, chapters. */
  marks: number[];
  /** Whether positions snap to the marks. */
  snap: boolean;
}

const markGapPx = 5;
const firstMark = 0.002;
const markReachSeconds = 1;

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

/** How far along the line a time is, from 0 to 1. */
export const fractionOf = (pos: number, dur: number) => (dur > 0 ? clamp(pos / dur, 0, 1) : 0);

const nearest = (marks: number[], time: number) =>
  marks.reduce((best, mark) => (Math.abs(mark - time) < Math.abs(best - time) ? mark : best));

/** The time under a pointer. */
export function timeAt(x: number, line: { left: number; width: number }, { dur, marks, snap }: Track): number {
  if (!(line.width > 0 && dur > 0)) return 0;
  const time = fractionOf(x - line.left, line.width) * dur;
  return snap && marks.length ? clamp(nearest(marks, time), 0, dur) : time;
}

/** The marks' positions from 0 to 1, leaving out those that would touch the previous one. */
export function visibleMarks({ dur, marks }: Track, width: number): number[] {
  if (!(width > 0 && dur > 0)) return [];
  let last = Number.NEGATIVE_INFINITY;
  return marks
    .map((mark) => mark / dur)
    .filter((at) => {
      const free = at > firstMark && at <= 1 && (at - last) * width >= markGapPx;
      if (free) last = at;
      return free;
    });
}

/** The position after a key press; undefined for keys that the line does not handle. */
export function keyTarget(key: string, pos: number, step: number, { dur, marks, snap }: Track): number | undefined {
  const toMarks = snap && marks.length > 0;
  const back = () => (toMarks ? Math.max(0, ...marks.filter((mark) => mark < pos - markReachSeconds)) : pos - step);
  const on = () => (toMarks ? Math.min(dur, ...marks.filter((mark) => mark > pos + markReachSeconds)) : pos + step);
  const targets: Record<string, () => number> = {
    ArrowLeft: back,
    ArrowDown: back,
    ArrowRight: on,
    ArrowUp: on,
    Home: () => 0,
    End: () => dur,
  };
  const target = targets[key]?.();
  return target === undefined ? undefined : clamp(target, 0, dur);
}
