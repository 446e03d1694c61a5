import { isPageVisible } from '~/lib/dom/visibility';

let paused = false;

/** Starts tracking the shell's "pause" and "resume" events. */
export function watchAppPause(): void {
  globalThis.document?.addEventListener('pause', () => (paused = true));
  globalThis.document?.addEventListener('resume', () => (paused = false));
}

/** Whether the app is in the background. */
export const isAppInBackground = () => paused || !isPageVisible();
