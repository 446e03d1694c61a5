import { byClass, pageClass, pageSelector } from '~/shell/pageSelectors';
import { type Box, type CornerView, dodgeCornerKeys, type Obstacle } from './dodge';

const controls = [
  'button, a[href], input, textarea, select, summary',
  '[role="button"], [role="slider"], [role="tab"], [role="switch"]',
  '[contenteditable="true"], [contenteditable=""]',
].join();
const textFields = [
  'textarea, [contenteditable="true"], [contenteditable=""]',
  `input:not(${['button', 'submit', 'reset', 'checkbox', 'radio', 'range', 'color', 'file', 'image', 'hidden']
    .map((type) => `[type="${type}"]`)
    .join()})`,
].join();

const root = () => document.documentElement;
export const isShown = (element: Element) => element.getBoundingClientRect().height > 0;

/** Caches a function's result per element. */
function memoize<T>(compute: (element: Element) => T): (element: Element) => T {
  const results = new Map<Element, T>();
  return (element) => {
    if (!results.has(element)) results.set(element, compute(element));
    return results.get(element) as T;
  };
}

/** Returns a check for whether the user can scroll an element away. It caches styles, so use it for one pass only. */
function scrollsAwayCheck() {
  const look = memoize((element) => {
    const { position, overflowY } = getComputedStyle(element);
    return {
      held: position === 'fixed' || position === 'sticky',
      scrolls: /auto|scroll|overlay/.test(overflowY) && element.scrollHeight > element.clientHeight + 1,
    };
  });
  return (element: Element): boolean => {
    if (element.closest(pageSelector.neverCovered)) return false;
    for (let at: Element | null = element; at && at !== document.body && at !== root(); at = at.parentElement) {
      const { held, scrolls } = look(at);
      if (held) return false;
      if (scrolls && at !== element) return true;
    }
    return root().scrollHeight > innerHeight + 1;
  };
}

/** The visible floating keys and their default positions. */
function findKeys(): { element: HTMLElement; home: Box }[] {
  const corners = byClass('bars-corner').filter((corner) => !corner.matches(`.${pageClass.threadKeys}`));
  const actions = byClass(pageClass.actionKey).filter((key) => key.closest(pageSelector.dock));
  return [...corners, ...byClass(pageClass.floatingMic), ...actions].flatMap((element) => {
    const { left, right, top, bottom, width, height } = element.getBoundingClientRect();
    if (!width || !height || getComputedStyle(element).position !== 'fixed') return [];
    const offset = Number(element.dataset.dodge) || 0;
    return { element, home: { left, right, top: top - offset, bottom: bottom - offset } };
  });
}

/** The lowest bottom edge among the visible elements with these classes, if any. */
export function lowestBottom(...names: string[]): number | undefined {
  const shown = byClass(...names).filter(isShown);
  return shown.length ? Math.max(...shown.map((element) => element.getBoundingClientRect().bottom)) : undefined;
}

function viewOf(keys: ReturnType<typeof findKeys>): CornerView<Element> {
  const scrollsAway = scrollsAwayCheck();
  const isInKey = (element: Element) => keys.some((key) => key.element.contains(element));
  const controlOf = memoize((element) => {
    const control = isInKey(element) ? null : element.closest(controls);
    return control && !isInKey(control) && !control.closest(pageSelector.yieldsToCorners) ? control : undefined;
  });
  return {
    height: innerHeight,
    threadKeysEnd: lowestBottom(pageClass.threadKeys),
    keys: keys.map(({ element, home }) => ({ home, stays: element.matches(`.${pageClass.floatingMic}`) })),
    controlsAt: (x, y) => document.elementsFromPoint(x, y).flatMap((element) => controlOf(element) ?? []),
    obstacle(control): Obstacle | undefined {
      const { left, right, top, bottom, width, height } = control.getBoundingClientRect();
      if (width < 1 || height < 1 || scrollsAway(control)) return undefined;
      return {
        left,
        right,
        top,
        bottom,
        whole: control.matches(textFields) || control.closest(pageSelector.neverCovered) !== null,
      };
    },
  };
}

function applyOffset(key: HTMLElement, offset: number | undefined): void {
  key.classList.toggle('rail-dodged', offset === undefined);
  key.style.translate = offset ? `0 ${offset}px` : '';
  if (offset) key.dataset.dodge = String(offset);
  else delete key.dataset.dodge;
}

function dodge(): void {
  const keys = findKeys();
  const offsets = dodgeCornerKeys(viewOf(keys));
  for (const [at, { element }] of keys.entries()) applyOffset(element, offsets[at]);
}

const quietMs = 80;
let timer: ReturnType<typeof setTimeout> | undefined;

const isScrolling = () => root().classList.contains('rail-scrolling');

/** Moves the floating keys off the controls they cover, once the page has settled. */
export function dodgeSoon(): void {
  clearTimeout(timer);
  if (isScrolling()) return;
  timer = setTimeout(() => isScrolling() || dodge(), quietMs);
}

/** Moves every floating key back to its default position. */
export function stopDodging(): void {
  clearTimeout(timer);
  for (const key of document.querySelectorAll<HTMLElement>('[data-dodge], .rail-dodged')) applyOffset(key, 0);
}
