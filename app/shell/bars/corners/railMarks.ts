import { isUserScroll } from '~/shell/bars/moments';
import { isDpad, scrolledContent } from '~/shell/bars/scrollers';

const idleAfter = 600;
const scrollingFor = 500;

/** Marks on the root whether the user is idle or scrolling: the corner keys fade by them. Answers how to stop. */
export function markRail(): () => void {
  const stopped = new AbortController();
  const options = { signal: stopped.signal, capture: true, passive: true };
  const { classList } = document.documentElement;
  let idle: ReturnType<typeof setTimeout> | undefined;
  let still: ReturnType<typeof setTimeout> | undefined;

  const wake = () => {
    classList.toggle('rail-idle', false);
    clearTimeout(idle);
    idle = setTimeout(() => classList.toggle('rail-idle', true), idleAfter);
  };
  const onScroll = (event: Event) => {
    if (!isUserScroll(performance.now()) || isDpad() || !scrolledContent(event)) return;
    classList.toggle('rail-scrolling', true);
    clearTimeout(still);
    still = setTimeout(() => classList.toggle('rail-scrolling', false), scrollingFor);
  };
  for (const type of ['pointerdown', 'keydown', 'wheel', 'touchstart']) window.addEventListener(type, wake, options);
  window.addEventListener('scroll', onScroll, options);
  wake();

  return () => {
    stopped.abort();
    clearTimeout(idle);
    clearTimeout(still);
    for (const mark of ['rail-idle', 'rail-scrolling']) classList.toggle(mark, false);
  };
}
