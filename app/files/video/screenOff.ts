import { onPageVisibility } from '~/lib/dom/visibility';

declare global {
  interface Window {
    /** Called by the phone shell when the screen goes off. */
    __mivoraScreenOff?: () => void;
  }
}

const listeners = new Set<() => void>();

function notify(): void {
  for (const listener of [...listeners]) listener();
}

/**
 * Calls back when the screen goes off or the app goes to the background. One such moment may be reported up to three
 * times, by the page, the shell's pause event and its hook. Returns an unsubscribe function.
 */
export function onScreenOff(listener: () => void): () => void {
  if (!window.__mivoraScreenOff) {
    window.__mivoraScreenOff = notify;
    document.addEventListener('pause', notify);
    onPageVisibility((visible) => visible || notify());
  }
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
