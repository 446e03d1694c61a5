import { useEffect, useLayoutEffect, useState } from 'react';
import { holdScreenOn } from '~/core/native/screen';
import { useFollowAlongOn } from '~/core/thread/spoken/followAlong';
import { scrollMotion } from '~/lib/dom/layout';
import { blocksIn, lineOf, offsetIn } from './useReadingPlace';

/** Shares of the scroll area's height: where the line is brought to, and the edges in which it counts as out of view. */
const restingShare = 0.3;
const marginShare = 0.08;

const scrollKeys = ['PageUp', 'PageDown', 'ArrowUp', 'ArrowDown', 'Home', 'End', ' '];

/** The `data-line` of the block that holds a line. */
function markFor(area: HTMLElement, line: number): number | null {
  const starts = blocksIn(area)
    .map(lineOf)
    .filter((start) => start <= line);
  return starts.length ? Math.max(...starts) : null;
}

function bringIntoView(area: HTMLElement, mark: number | null, always: boolean): void {
  const block = blocksIn(area).find((each) => lineOf(each) === mark);
  if (!block) return;
  const { height } = area.getBoundingClientRect();
  const top = offsetIn(area, block);
  // Of a tall block, the first half screen is enough.
  const bottom = top + Math.min(block.getBoundingClientRect().height, height / 2);
  const inView = top >= height * marginShare && bottom <= height * (1 - marginShare);
  if (always || !inView) area.scrollBy({ top: top - height * restingShare, behavior: scrollMotion() });
}

function onManualScroll(area: HTMLElement, listener: () => void): () => void {
  const stopped = new AbortController();
  const options = { passive: true, signal: stopped.signal };
  area.addEventListener('wheel', listener, options);
  area.addEventListener('touchmove', listener, options);
  area.addEventListener('keydown', ({ key }) => scrollKeys.includes(key) && listener(), options);
  return () => stopped.abort();
}

/** Marks the line that is read aloud and keeps it in view, until the user scrolls away by hand. */
export function useFollowLine(area: HTMLElement | null, line: number | null, playing: boolean, reloadKey: unknown) {
  const following = useFollowAlongOn() && playing;
  const [mark, setMark] = useState<number | null>(null);
  const [detached, setDetached] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a reloaded document has other blocks
  useLayoutEffect(() => {
    // biome-ignore lint/nursery/useReactCompiler: the mark is read from the blocks, which exist only after layout
    setMark(area && line !== null ? markFor(area, line) : null);
  }, [area, line, reloadKey]);

  useEffect(() => {
    if (area && following && !detached) bringIntoView(area, mark, false);
  }, [area, mark, following, detached]);

  useEffect(() => (area && playing ? onManualScroll(area, () => setDetached(true)) : undefined), [area, playing]);

  useEffect(() => {
    if (!following) return;
    holdScreenOn(true);
    return () => holdScreenOn(false);
  }, [following]);

  const reattach = () => setDetached(false);
  const resume = () => {
    reattach();
    if (area) bringIntoView(area, mark, true);
  };
  return { mark, detached: detached && following, resume, reattach };
}
