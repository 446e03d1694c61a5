import { type RefObject, useEffect, useState } from 'react';

/** A long conversation first paints only its newest rows; the others follow in the next frame. */
const firstRows = 20;
const mostFrames = 60;

/** Calls back in the frame after the first row was painted, or when none comes. */
function afterFirstRow(view: HTMLElement, isCovered: () => boolean, painted: () => void): () => void {
  let frame = 0;
  let frames = 0;
  const check = () => {
    const isSeen = !isCovered();
    if (isSeen) frames += 1;
    const ready = isSeen && (view.querySelector('.msg') || frames > mostFrames);
    frame = requestAnimationFrame(ready ? painted : check);
  };
  frame = requestAnimationFrame(check);
  return () => cancelAnimationFrame(frame);
}

/**
 * The rows to render: the newest few until the user has seen them, then all. With `jumps`, one of the others is awaited,
 * also by the boot screen.
 */
export function useFirstPaintWindow<Item>(items: Item[], viewport: RefObject<HTMLElement | null>, jumps: boolean) {
  const [windowed, setWindowed] = useState(true);
  const empty = items.length === 0;
  useEffect(() => {
    const view = viewport.current;
    if (!view || empty || !windowed) return;
    const { classList } = document.documentElement;
    const isCovered = () => !jumps && classList.contains('covered');
    return afterFirstRow(view, isCovered, () => setWindowed(false));
  }, [viewport, empty, windowed, jumps]);
  return windowed && items.length > firstRows ? items.slice(-firstRows) : items;
}
