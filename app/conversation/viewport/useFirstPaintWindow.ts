import { type RefObject, useEffect, useState } from 'react';
import { onResize, onUserScroll } from './distance';

/** A long conversation first paints only its newest rows; the others follow in the next frame. */
const firstRows = 20;
const mostFrames = 60;
const pinnedMs = 800;

/** Keeps the view at its end until the user scrolls: rows of unknown height settle above it. */
function pinToFoot(view: HTMLElement): () => void {
  const pin = () => {
    view.scrollTop = view.scrollHeight;
  };
  view.style.overflowAnchor = 'none';
  pin();
  const cleanups = [onResize(view, pin), onUserScroll(view, () => stop())];
  const stop = () => {
    for (const cleanup of cleanups) cleanup();
    view.style.overflowAnchor = '';
  };
  return stop;
}

/** Calls back in the frame after the first row was painted, or when none comes. */
function afterFirstRow(view: HTMLElement, painted: () => void): () => void {
  let frame = 0;
  let frames = 0;
  const check = () => {
    frames += 1;
    const ready = view.querySelector('.msg') || frames > mostFrames;
    frame = requestAnimationFrame(ready ? painted : check);
  };
  frame = requestAnimationFrame(check);
  return () => cancelAnimationFrame(frame);
}

/** The rows to render: the newest few until they have been painted, then all. With `pin` the view opens at its end. */
export function useFirstPaintWindow<Item>(
  items: Item[],
  viewport: RefObject<HTMLElement | null>,
  pin: boolean,
): Item[] {
  const [windowed, setWindowed] = useState(true);
  const empty = items.length === 0;

  useEffect(() => {
    const view = viewport.current;
    if (!view || empty || !windowed) return;
    return afterFirstRow(view, () => setWindowed(false));
  }, [viewport, empty, windowed]);

  useEffect(() => {
    const view = viewport.current;
    if (!view || empty || !pin) return;
    const unpin = pinToFoot(view);
    const timer = windowed ? undefined : setTimeout(unpin, pinnedMs);
    return () => {
      clearTimeout(timer);
      unpin();
    };
  }, [viewport, empty, windowed, pin]);

  return windowed && items.length > firstRows ? items.slice(-firstRows) : items;
}
