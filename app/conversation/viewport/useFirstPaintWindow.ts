import { type RefObject, useEffect, useState } from 'react';

/** A long conversation first paints only its newest rows; the others follow in the next frame. */
const firstRows = 20;
const mostFrames = 60;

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

/** The rows to render: the newest few until they have been painted, then all. */
export function useFirstPaintWindow<Item>(items: Item[], viewport: RefObject<HTMLElement | null>): Item[] {
  const [windowed, setWindowed] = useState(true);
  const empty = items.length === 0;
  useEffect(() => {
    const view = viewport.current;
    if (!view || empty || !windowed) return;
    return afterFirstRow(view, () => setWindowed(false));
  }, [viewport, empty, windowed]);
  return windowed && items.length > firstRows ? items.slice(-firstRows) : items;
}
