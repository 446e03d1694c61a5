import { useLayoutEffect } from 'react';
import { placeIn, type ReadingPlace, restorePlace, savePlace } from './readingPlaces';

const saveDelayMs = 400;

function keepPlace(area: HTMLElement, key: string): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let unsaved: ReadingPlace | null | undefined;
  const save = () => {
    clearTimeout(timer);
    if (unsaved !== undefined) savePlace(key, unsaved);
    unsaved = undefined;
  };
  // Measured while scrolling: by the time the page is left, the blocks may already be another document's.
  const onScroll = () => {
    unsaved = placeIn(area);
    clearTimeout(timer);
    timer = setTimeout(save, saveDelayMs);
  };
  restorePlace(area, key);
  area.addEventListener('scroll', onScroll, { passive: true });
  return () => {
    area.removeEventListener('scroll', onScroll);
    save();
  };
}

/** Brings the user back to where they stopped in a document, once it is loaded, and remembers where they go. */
export function useReadingPlace(area: HTMLElement | null, key: string, loadedDocument: unknown): void {
  const ready = Boolean(key && loadedDocument);
  useLayoutEffect(() => (area && ready ? keepPlace(area, key) : undefined), [area, key, ready]);
}
