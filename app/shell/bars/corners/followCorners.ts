/*
 * Decides when the corner keys are measured and placed anew, and keeps track of whether the user
 * is idle or scrolls. `followCorners` turns mutations, size changes, viewport changes and focus
 * into calls of `measureCorners`, while scrolling leads only to `dodgeSoon`. `markRail` writes the
 * stores `railIdle` and `railScrolling`, and `followCorners` subscribes to the latter. Both
 * functions start at once and run until the function they return is called.
 */
import { oncePerFrame, onViewportResize } from '~/lib/dom/layout';
import { onPageVisibility } from '~/lib/dom/visibility';
import { isUserScroll } from '~/shell/bars/moments';
import { scrolledContent } from '~/shell/bars/scrollers';
import { isDpad } from '~/shell/dpad/dpadMode';
import { pageSelector } from '~/shell/pageSelectors';
import { dodgeSoon } from './dodgeWindow';
import { bottomElements, clearCorners, headerParts, measureCorners } from './measureCorners';
import { railIdle, railScrolling } from './rail';

const settledAfterMs = 500;
const changesPauseMs = 100;

/** Whether a mutation changes elements rather than just text, and not only inside a message, such as a reply that streams. */
const changesPage = ({ type, target, addedNodes, removedNodes }: MutationRecord) =>
  type === 'attributes' ||
  ([...addedNodes, ...removedNodes].some((node) => node instanceof Element) &&
    !(target instanceof Element && target.closest(pageSelector.message)));

/** Keeps the corner keys clear of the page for as long as they show. Returns an unsubscribe function. */
export function followCorners(): () => void {
  const stopped = new AbortController();
  const { signal } = stopped;
  let timer: ReturnType<typeof setTimeout> | undefined;

  let watched: Element[] = [];
  // The arrow function delays the lookup, because `measureSoon` is declared further down.
  const sizes = new ResizeObserver(() => measureSoon());
  const watchSizes = () => {
    const measured = [...bottomElements(), ...headerParts()];
    // A ResizeObserver reports each newly observed element once. Observing the same elements again
    // with every measurement would therefore trigger the next measurement without end.
    if (measured.length === watched.length && measured.every((element, at) => element === watched[at])) return;
    sizes.disconnect();
    watched = measured;
    for (const element of measured) sizes.observe(element);
  };
  const measure = () => {
    watchSizes();
    measureCorners();
  };
  const measureSoon = oncePerFrame(measure, signal);
  /** The window settles in steps: the keyboard, the system's bars, and then the page. */
  const measureWhileSettling = () => {
    measureSoon();
    requestAnimationFrame(() => requestAnimationFrame(measureSoon));
    clearTimeout(timer);
    timer = setTimeout(measureSoon, settledAfterMs);
  };

  let pause: ReturnType<typeof setTimeout> | undefined;
  let changed = false;
  /** Measures at once, so that no key covers a new page's header, and throttles further changes. */
  const measureChange = () => {
    // During a pause a change is only noted. With changes at 0, 30 and 60 ms, the first is
    // measured at once and the other two together at 100 ms.
    changed = pause !== undefined;
    if (changed) return;
    measureSoon();
    // `pause` is reset before the repeated call, which would otherwise only note another change
    // and never measure.
    pause = setTimeout(() => {
      pause = undefined;
      if (changed) measureChange();
    }, changesPauseMs);
  };
  const page = new MutationObserver((changes) => {
    if (changes.some(changesPage)) measureChange();
  });
  // The filter leaves out `style`, `class` and `data-dodge`, so shifting a key does not cause a
  // new measurement.
  page.observe(document.body, { childList: true, subtree: true, attributeFilter: ['data-tags'] });
  const classes = new MutationObserver(measureSoon);
  // `measureCorners` toggles classes on this element itself. A toggle that changes nothing records
  // no mutation, so this comes to rest once the classes are stable.
  classes.observe(document.documentElement, { attributeFilter: ['class'] });
  const stopScrolling = railScrolling.subscribe(dodgeSoon);
  const stopResize = onViewportResize(measureWhileSettling);
  const stopVisibility = onPageVisibility((visible) => visible && measureWhileSettling());
  window.addEventListener('focus', measureWhileSettling, { signal });
  const onScroll = ({ target }: Event) => {
    if (target instanceof Element && target.matches(pageSelector.questionDock)) dodgeSoon();
  };
  // Scroll events of elements do not bubble; only capturing brings them to the window.
  window.addEventListener('scroll', onScroll, { signal, capture: true, passive: true });
  measure();

  return () => {
    stopped.abort();
    clearTimeout(timer);
    clearTimeout(pause);
    for (const observer of [sizes, page, classes]) observer.disconnect();
    stopScrolling();
    stopResize();
    stopVisibility();
    // Comes after the timers and observers have stopped, as a later measurement would set the
    // variables and classes again.
    clearCorners();
  };
}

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
    // Restarted by each scroll event that counts, so the store turns false 500 ms after the last
    // one.
    still = setTimeout(() => railScrolling.set(false), scrollingForMs);
  };
  for (const type of ['pointerdown', 'keydown', 'wheel', 'touchstart']) window.addEventListener(type, wake, options);
  window.addEventListener('scroll', onScroll, options);
  wake();

  return () => {
    stopped.abort();
    clearTimeout(idle);
    clearTimeout(still);
    railIdle.set(false);
    railScrolling.set(false);
  };
}
