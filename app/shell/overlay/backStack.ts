import { useEffectEvent, useLayoutEffect } from 'react';
import { isNative } from '~/core/device/bridge';

interface BackEntry {
  close: () => void;
}

/** The open overlays, the one opened last at the end: it is the first that Escape and the back key close. */
const backStack: BackEntry[] = [];
let backHandler: (() => boolean) | undefined;

declare global {
  interface Window {
    /** The phone shell asks whether the page used its back key. */
    __mivoraBack?: () => boolean;
  }
}

/** Closes the overlay opened last; false when none is open. The entry leaves the stack when the overlay unmounts. */
export function closeTopOverlay(): boolean {
  const top = backStack.at(-1);
  top?.close();
  return top !== undefined;
}

function closeOnEscape(event: KeyboardEvent): void {
  // While an input method composes, Escape takes back its suggestion.
  if (event.key !== 'Escape' || event.isComposing || !closeTopOverlay()) return;
  event.preventDefault();
  event.stopPropagation();
}

/**
 * Takes a phone browser's Back while something is open. One for the whole stack, since the browser may close several
 * watchers at once.
 */
let watcher: CloseWatcher | undefined;
/** Escape asks the watcher to close as well, though the page has heard the key. */
let isEscape = false;

function noteEscape({ key }: KeyboardEvent): void {
  if (key !== 'Escape') return;
  isEscape = true;
  setTimeout(() => {
    isEscape = false;
  });
}

function watchBack(): void {
  const isNeeded = backStack.length > 0 && !isNative() && 'CloseWatcher' in window;
  if (isNeeded && !watcher) {
    watcher = new CloseWatcher();
    watcher.onclose = () => {
      watcher = undefined;
      if (!isEscape) closeTopOverlay();
      watchBack();
    };
  } else if (!isNeeded) {
    watcher?.destroy();
    watcher = undefined;
  }
}

/** Connects Escape and the phone's back key for the life of the page. Calling it again changes nothing. */
function listenForBack(): void {
  window.__mivoraBack = () => closeTopOverlay() || Boolean(backHandler?.());
  window.addEventListener('keydown', noteEscape, true);
  window.addEventListener('keydown', closeOnEscape);
}

/** Sets what the back key does while no overlay is open. Returns a function that removes the handler. */
export function setBackHandler(handler: () => boolean): () => void {
  listenForBack();
  backHandler = handler;
  return () => {
    if (backHandler === handler) backHandler = undefined;
  };
}

function push(close: () => void): () => void {
  listenForBack();
  const entry = { close };
  backStack.push(entry);
  watchBack();
  return () => {
    const at = backStack.indexOf(entry);
    if (at >= 0) backStack.splice(at, 1);
    watchBack();
  };
}

/** Keeps an overlay on the back stack while it is open. */
export function useBackClose(active: boolean, close: () => void): void {
  const closeNow = useEffectEvent(close);
  // It leaves the stack together with what shows, or the next Back would still be taken for it.
  useLayoutEffect(() => (active ? push(() => closeNow()) : undefined), [active]);
}
