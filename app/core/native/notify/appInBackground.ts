import { isPageVisible } from '~/lib/dom/visibility';

let paused = false;

const follow = (event: string, nowPaused: boolean) =>
  globalThis.document?.addEventListener(event, () => {
    paused = nowPaused;
  });

// The shell tells both on the document.
follow('pause', true);
follow('resume', false);

/** Whether the user has the app out of sight. */
export const isAppInBackground = () => paused || !isPageVisible();
