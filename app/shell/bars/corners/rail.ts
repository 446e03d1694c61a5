import { createStore, useStore } from '~/lib/store';

/** The user has done nothing for a moment: the keys in the window's corners fade. */
export const railIdle = createStore(false);
/** The user scrolls the page: the keys give way. */
export const railScrolling = createStore(false);

/**
 * The `data-rail` of whatever floats in a corner, for its styles. A class of the root element would make the browser look
 * through the whole conversation with each typed letter.
 */
export function useRail(): string | undefined {
  const [idle, scrolling] = [useStore(railIdle), useStore(railScrolling)];
  return [idle && 'idle', scrolling && 'scrolling'].filter(Boolean).join(' ') || undefined;
}
