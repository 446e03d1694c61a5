import type { Box } from '~/lib/dom/layout';

export type ArrowKey = 'ArrowUp' | 'ArrowDown' | 'ArrowLeft' | 'ArrowRight';

export interface Candidate {
  box: Box;
  /** A side key, which Up and Down reach last. */
  aside?: boolean;
  /** Up and Down go from line to line in a text, wherever in its line a control stands. */
  inText?: boolean;
  /** What a form, a sheet or a list's row is there for. Down leads to it first in its row. */
  isMain?: boolean;
  /** A key in the window's corner, beside no row. Left and Right reach it last, from any height. */
  inCorner?: boolean;
}

/** Smaller distances are ignored, in px. */
const hair = 1;
/** Controls whose distances fall into the same band count as one row. */
const band = 8;
/** In one row, at least this part of the lower control lies beside the higher one. Rows may overlap by a few px. */
const rowPart = 0.25;
const bandWeight = 100_000;
const asidePenalty = 10_000;

/** Whether two controls are in one row, so that Left and Right lead from one to the other. */
export function isBeside(one: Box, other: Box): boolean {
  const shorter = Math.min(one.bottom - one.top, other.bottom - other.top);
  return Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top) > shorter * rowPart;
}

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

/** How a candidate lies to the current control. */
interface Fit<C> {
  candidate: C;
  aligned: boolean;
  /** Lower is better. */
  score: number;
  /** Its edges along the arrow's direction, and its distance across it. */
  near: number;
  far: number;
  apart: number;
}

/** Undefined if a candidate is not in the arrow's direction. */
function fitOf<C extends Candidate>(from: Box, key: ArrowKey, candidate: C): Fit<C> | undefined {
  const here = turned(from, key);
  const there = turned(candidate.box, key);
  const { near, far } = there;
  if ((near + far) / 2 <= (here.near + here.far) / 2 + hair) return undefined;

  const upright = key === 'ArrowUp' || key === 'ArrowDown';
  const apart = Math.max(here.low, there.low) - Math.min(here.high, there.high);
  const aligned = upright ? candidate.inText || -apart > hair : isBeside(from, candidate.box);
  if (!upright && !aligned && !candidate.inCorner) return undefined;

  const gap = Math.max(0, near - here.far);
  const sideways = Math.abs((there.low + there.high) / 2 - (here.low + here.high) / 2);
  const isFirst = candidate.isMain && key === 'ArrowDown';
  const offset = (isFirst ? -1 : sideways) + (upright && candidate.aside ? asidePenalty : 0);
  const score = aligned ? Math.round(gap / band) * bandWeight + offset : gap + 2 * offset;
  return { candidate, aligned, score, near, far, apart };
}

const best = <C>(fits: Fit<C>[]): Fit<C> | undefined =>
  fits.reduce<Fit<C> | undefined>((lowest, fit) => (lowest && lowest.score <= fit.score ? lowest : fit), undefined);

/**
 * The control that an arrow key moves to: the nearest one in the nearest row aligned with the current control, unless
 * one that is hardly out of the way would be passed over. Up and Down fall back to unaligned controls.
 */
export function pickInDirection<C extends Candidate>(from: Box, key: ArrowKey, candidates: C[]): C | undefined {
  const fits = candidates.flatMap((candidate) => fitOf(from, key, candidate) ?? []);
  const next = best(fits.filter(({ aligned }) => aligned));
  const others = fits.filter(
    ({ candidate, aligned, far, apart }) =>
      !aligned && (!next || (apart < band && far <= next.near + hair && !isBeside(from, candidate.box))),
  );
  return (best(others) ?? next)?.candidate;
}
