export type ArrowKey = 'ArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';

export interface Box {
  top: number;
  bottom: number;
  left: number;
  right: number;
}

export interface Candidate {
  box: Box;
  /** A side key, which Up and Down reach last. */
  aside?: boolean;
}

/** Smaller distances are ignored, in px. */
const hair = 1;
/** Controls whose distances fall into the same band count as one row. */
const band = 8;
const bandWeight = 100_000;
const asidePenalty = 10_000;

/** A box in coordinates along and across the arrow's direction. */
function turned({ top, bottom, left, right }: Box, key: ArrowKey) {
  const directions = {
    ArrowDown: { near: top, far: bottom, low: left, high: right },
    ArrowUp: { near: -bottom, far: -top, low: left, high: right },
    ArrowRight: { near: left, far: right, low: top, high: bottom },
    ArrowLeft: { near: -right, far: -left, low: top, high: bottom },
  };
  return directions[key];
}

/** A candidate's score, lower being better; undefined if it is not in the arrow's direction. */
function scoreOf(from: Box, key: ArrowKey, { box, aside }: Candidate): { aligned: boolean; score: number } | undefined {
  const here = turned(from, key);
  const there = turned(box, key);
  if ((there.near + there.far) / 2 <= (here.near + here.far) / 2 + hair) return undefined;

  const upright = key === 'ArrowUp' || key === 'ArrowDown';
  const aligned = Math.min(here.high, there.high) - Math.max(here.low, there.low) > hair;
  if (!upright && !aligned) return undefined;

  const gap = Math.max(0, there.near - here.far);
  const sideways = Math.abs((there.low + there.high) / 2 - (here.low + here.high) / 2);
  const offset = sideways + (upright && aside ? asidePenalty : 0);
  return { aligned, score: aligned ? Math.round(gap / band) * bandWeight + offset : gap + 2 * offset };
}

/**
 * The control that an arrow key moves to: the nearest one in the nearest row aligned with the current control. Up and
 * Down fall back to unaligned controls.
 */
export function pickInDirection<C extends Candidate>(from: Box, key: ArrowKey, candidates: C[]): C | undefined {
  let best: { candidate: C; aligned: boolean; score: number } | undefined;
  for (const candidate of candidates) {
    const fit = scoreOf(from, key, candidate);
    if (!fit) continue;
    const better = !best || (fit.aligned === best.aligned ? fit.score < best.score : fit.aligned);
    if (better) best = { candidate, ...fit };
  }
  return best?.candidate;
}
