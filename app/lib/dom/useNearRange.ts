import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { sameJson } from '~/lib/data/records';

/** How far beyond the screen lines are rendered, so that neither a fling nor the Tab key meets a gap. */
const marginPx = 480;

/** The lines that are rendered, and the room in px that stands in for those before and after them. */
interface NearRange {
  start: number;
  end: number;
  before: number;
  after: number;
}

/** The lines that lie between two offsets from the list's top. */
function rangeBetween(count: number, heightAt: (at: number) => number, from: number, to: number): NearRange {
  const range = { start: 0, end: 0, before: 0, after: 0 };
  let top = 0;
  for (let at = 0; at < count; at += 1) {
    const height = heightAt(at);
    // The last line always stays when the list has shrunk to above the view, which then scrolls back.
    if (top + height <= from && at < count - 1) {
      range.start = at + 1;
      range.before += height;
    } else if (top < to) range.end = at + 1;
    else range.after += height;
    top += height;
  }
  return range;
}

/** The size of the text at which heights were measured. At another one they are worth nothing. */
const measuredAt = new WeakMap<Map<string, number>, string>();
/** So many lines tell how high the others are. More of them would only move the page again and again. */
const sampleSize = 20;

function typicalHeight(heights: Map<string, number>): number | undefined {
  const sample = [...heights.values()].slice(0, sampleSize);
  return sample.length ? sample.reduce((sum, height) => sum + height, 0) / sample.length : undefined;
}

interface Lines<T> {
  lines: T[];
  keyOf: (line: T) => string;
  /** The heights measured so far, by key. The caller keeps them, so that they can outlive the list. */
  heights: Map<string, number>;
  /** The height of a line while none has been measured. */
  estimate: number;
}

/**
 * Decides which lines of a list in the scrolling page to render. `box` goes on an element that spans the whole list
 * with its empty room, `list` on the element whose children are the rendered lines.
 */
export function useNearRange<T>({ lines, keyOf, heights, estimate }: Lines<T>) {
  const box = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLUListElement>(null);
  const between = (from: number, to: number) => {
    const typical = typicalHeight(heights) ?? estimate;
    return rangeBetween(lines.length, (at) => heights.get(keyOf(lines[at] as T)) ?? typical, from, to);
  };
  /** The first frame has only the lines in view, so that it comes sooner. */
  const margin = useRef(0);
  const [range, setRange] = useState(() => between(0, window.innerHeight));

  const update = useEffectEvent(() => {
    if (!box.current || !list.current) return;
    const { fontSize } = getComputedStyle(document.documentElement);
    if (measuredAt.get(heights) !== fontSize) heights.clear();
    measuredAt.set(heights, fontSize);
    for (const [at, element] of [...list.current.children].entries()) {
      const line = lines[range.start + at];
      if (line) heights.set(keyOf(line), element.getBoundingClientRect().height);
    }
    const scrolled = Math.max(0, -box.current.getBoundingClientRect().top);
    const next = between(scrolled - margin.current, scrolled + window.innerHeight + margin.current);
    if (!sameJson(next, range)) setRange(next);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: other lines, or other heights, need another range
  useLayoutEffect(() => update(), [lines, estimate]);
  useLayoutEffect(() => {
    const listening = new AbortController();
    const updateAround = () => {
      margin.current = marginPx;
      update();
    };
    const onMove = () => flushSync(updateAround);
    for (const event of ['scroll', 'resize']) window.addEventListener(event, onMove, { signal: listening.signal });
    // A frame later, since rendering inside the observer's callback would resize what it observes.
    const sizes = new ResizeObserver(() => requestAnimationFrame(updateAround));
    if (list.current) sizes.observe(list.current);
    return () => {
      listening.abort();
      sizes.disconnect();
    };
  }, []);

  return { box, list, range };
}
