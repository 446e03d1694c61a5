import { isUserScroll } from '~/shell/bars/moments';
import { scrolledContent } from '~/shell/bars/scrollers';
import { isDpad } from '~/shell/dpad/dpadMode';

const idleAfterMs = 600;
const scrollingForMs = 500;

/** Sets the root's idle and scrolling classes, which fade the corner keys. Returns a cleanup function. */
export function markRail(): () => void {
  const stopped = new AbortController();
  const options = { signal: stopped.signal, capture: true, passive: true };
  const { classList } = document.documentElement;
  let idle: ReturnType<typeof setTimeout> | undefined;
  let still: ReturnType<typeof setTimeout> | undefined;

  const wake = () => {
    // `toggle`, unlike `remove`, triggers mutation observers only on a real change.
    classList.toggle('rail-idle', false);
    clearTimeout(idle);
    idle = setTimeout(() => classList.toggle('rail-idle', true), idleAfterMs);
  };
  const onScroll = (event: Event) => {
    if (!isUserScroll(performance.now()) || isDpad() || !scrolledContent(event)) return;
    classList.toggle('rail-scrolling', true);
    clearTimeout(still);
    still = setTimeout(() => classList.toggle('rail-scrolling', false), scrollingForMs);
  };
  for (const type of ['pointerdown', 'keydown', 'wheel', 'touchstart']) window.addEventListener(type, wake, options);
  window.addEventListener('scroll', onScroll, options);
  wake();

  return () => {
    stopped.abort();
    clearTimeout(idle);
    clearTimeout(still);
    classList.remove('rail-idle', 'rail-scrolling');
  };
}
