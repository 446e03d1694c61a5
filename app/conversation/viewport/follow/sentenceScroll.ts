/** A vertical range on the screen, in px. */
export interface Span {
  top: number;
  bottom: number;
}

const smallestBandPx = 40;
/** Fractions of the band: the margin at both ends, and where a sentence is brought to. */
const margin = 0.06;
const target = 0.38;

/**
 * How far to scroll so that the spoken sentence is easy to read in the visible band. Returns 0 for a sentence that is
 * well placed, unless `forced`.
 */
export function sentenceScroll(sentence: Span, band: Span, forced: boolean): number {
  const height = band.bottom - band.top;
  if (height < smallestBandPx) return 0;
  const top = sentence.top - band.top;
  const size = sentence.bottom - sentence.top;
  const isTall = size > height * (1 - 2 * margin);
  const isWellPlaced = isTall
    ? top >= 0 && top <= height * target
    : top >= height * margin && top + size <= height * (1 - margin);
  if (isWellPlaced && !forced) return 0;
  return top - Math.max(height * margin, Math.min(height * target, height * (1 - margin) - size));
}
