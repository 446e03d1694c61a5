/*
 * Turns window events into the two stores that tell whether the user is idle or scrolls. Input
 * sets `railIdle` to false and restarts a 600 ms countdown, while a user's scroll of the content
 * sets `railScrolling` for 500 ms. The returned function ends both.
 */
import { isUserScroll } from '~/shell/bars/moments';
import { scrolledContent } from '~/shell/bars/scrollers';
import { isDpad } from '~/shell/dpad/dpadMode';
import { railIdle, railScrolling } from './rail';

const idleAfterMs = 600;
const scrollingForMs = 500;

/** Follows whether the user is idle or scrolls, for the corner keys. Returns a cleanup function. */
export function markRail(): () => void {
  const stopped = new AbortController();
  const options = { signal: stopped.signal, capture: true, passive: true };
  let idle: ReturnType<typeof setTimeout> | undefined;
  let still: ReturnType<typeof setTimeout> | undefined;

  const wake = () => {
    railIdle.set(false);
    clearTimeout(idle);
    idle = setTimeout(() => railIdle.set(true), idleAfterMs);
  };
  const onScroll = (event: Event) => {
    if (!isUserScroll(performance.now()) || isDpad() || !scrolledContent(event)) return;
    railScrolling.set(true);
    clearTimeout(still);
    still = setTimeout(() => railScrolling.set(false), scrollingForMs);
  };
  for (const type of ['pointerdown', 'keydown', 'wheel', 'touchstart']) window.addEventListener(type, wake, options);
  window.addEventListener('scroll', onScroll, options);
  // Starts the countdown without any input, so an untouched page becomes idle too.
  wake();

  return () => {
    stopped.abort();
    clearTimeout(idle);
    clearTimeout(still);
    // Reset after the timers are cleared, so that neither store stays true.
    railIdle.set(false);
    railScrolling.set(false);
  };
}
