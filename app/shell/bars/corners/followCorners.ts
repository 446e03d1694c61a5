import { oncePerFrame, onViewportResize } from '~/lib/dom/layout';
import { onPageVisibility } from '~/lib/dom/visibility';
import { pageSelector } from '~/shell/pageSelectors';
import { dodgeSoon } from './dodgeWindow';
import { bottomElements, clearCorners, headerParts, measureCorners } from './measureCorners';
import { railScrolling } from './rail';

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
  const sizes = new ResizeObserver(() => measureSoon());
  const watchSizes = () => {
    const measured = [...bottomElements(), ...headerParts()];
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
    changed = pause !== undefined;
    if (changed) return;
    measureSoon();
    pause = setTimeout(() => {
      pause = undefined;
      if (changed) measureChange();
    }, changesPauseMs);
  };
  const page = new MutationObserver((changes) => {
    if (changes.some(changesPage)) measureChange();
  });
  page.observe(document.body, { childList: true, subtree: true, attributeFilter: ['data-tags'] });
  const classes = new MutationObserver(measureSoon);
  classes.observe(document.documentElement, { attributeFilter: ['class'] });
  const stopScrolling = railScrolling.subscribe(dodgeSoon);
  const stopResize = onViewportResize(measureWhileSettling);
  const stopVisibility = onPageVisibility((visible) => visible && measureWhileSettling());
  window.addEventListener('focus', measureWhileSettling, { signal });
  const onScroll = ({ target }: Event) => {
    if (target instanceof Element && target.matches(pageSelector.questionDock)) dodgeSoon();
  };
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
    clearCorners();
  };
}
