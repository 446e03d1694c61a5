/*
 * Finds the controls that the floating corner keys cover and shifts the keys vertically, or marks
 * them as having no free place. A pass collects the keys with their home positions, measures the
 * controls in the column that the keys span, lets `dodgeCornerKeys` choose the offsets, and only
 * then writes to the page. A key's offset is kept in `data-dodge`, from which the next pass works
 * out its home again. One shared timer delays the passes, and none starts while `railScrolling` is
 * set.
 */
import type { Box } from '~/lib/dom/layout';
import { byClass, findAroundMessages, pageClass, pageSelector } from '~/shell/pageSelectors';
import { type CornerView, dodgeCornerKeys, type Obstacle } from './dodge';
import { railScrolling } from './rail';

const controls = [
  'button, a[href], input, textarea, select, summary',
  '[role="button"], [role="slider"], [role="tab"], [role="switch"]',
  '[contenteditable="true"], [contenteditable=""]',
].join();
/**
 * Inputs of the listed types take no typed text, so they are left out. What matches here is
 * reported as a `whole` obstacle.
 */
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

/** Caches styles and sizes, so use it for one pass only. */
const lookAround = () =>
  memoize((element) => {
    const { position, overflowX, overflowY } = getComputedStyle(element);
    return {
      isFixed: position === 'fixed',
      isSticky: position === 'sticky',
      clips: overflowX !== 'visible' || overflowY !== 'visible',
      scrolls: /auto|scroll|overlay/.test(overflowY) && element.scrollHeight > element.clientHeight + 1,
      box: element.getBoundingClientRect(),
    };
  });
type Look = ReturnType<typeof lookAround>;

/** Whether the user can scroll an element away. */
function scrollsAway(element: Element, look: Look): boolean {
  if (element.closest(pageSelector.neverCovered)) return false;
  for (let at: Element | null = element; at && at !== document.body && at !== root(); at = at.parentElement) {
    const { isFixed, isSticky, scrolls } = look(at);
    if (isFixed || isSticky) return false;
    // An element's own scrolling moves its content but not itself, so a scrollable textarea does
    // not count as its own scroller.
    if (scrolls && at !== element) return true;
  }
  return root().scrollHeight > innerHeight + 1;
}

/**
 * Boxes that do not meet give an inverted result, which `isEmpty` recognises: 0 to 40 and 60 to
 * 100 give a left of 60 and a right of 40.
 */
const intersect = (one: Box, other: Box): Box => ({
  left: Math.max(one.left, other.left),
  right: Math.min(one.right, other.right),
  top: Math.max(one.top, other.top),
  bottom: Math.min(one.bottom, other.bottom),
});
const isEmpty = ({ left, right, top, bottom }: Box) => right <= left || bottom <= top;

/** The part of an element that no box around it cuts off. */
function unclipped(element: Element, look: Look): Box {
  let box: Box = element.getBoundingClientRect();
  // The walk ends at a fixed element, which the overflow of the boxes around it normally does not
  // cut off. A fixed ancestor still clips what it contains, because its own box is applied before
  // the condition is tested again.
  for (let at = element; !look(at).isFixed && at.parentElement && at.parentElement !== document.body; ) {
    at = at.parentElement;
    if (look(at).clips) box = intersect(box, look(at).box);
  }
  return box;
}

const takesPresses = (element: Element) =>
  getComputedStyle(element).pointerEvents !== 'none' &&
  element.checkVisibility({ visibilityProperty: true }) &&
  !element.closest('[inert]');

/** The visible floating keys and their default positions. */
function findKeys(): { element: HTMLElement; home: Box }[] {
  const corners = byClass('bars-corner').filter((corner) => !corner.matches(`.${pageClass.threadKeys}`));
  const actions = byClass(pageClass.actionKey).filter((key) => key.closest(pageSelector.dock));
  return [...corners, ...byClass(pageClass.floatingMic), ...actions].flatMap((element) => {
    const { left, right, top, bottom, width, height } = element.getBoundingClientRect();
    if (!width || !height || getComputedStyle(element).position !== 'fixed') return [];
    // The measured box includes the current shift, so it is taken off: a key seen at 24 with a
    // dodge of -32 has its home at 56. Otherwise each pass would start from the result of the last
    // one.
    const offset = Number(element.dataset.dodge) || 0;
    return { element, home: { left, right, top: top - offset, bottom: bottom - offset } };
  });
}

/** The lowest bottom edge among the visible elements with these classes, if any. */
export function lowestBottom(...names: string[]): number | undefined {
  const shown = byClass(...names).filter(isShown);
  return shown.length ? Math.max(...shown.map((element) => element.getBoundingClientRect().bottom)) : undefined;
}

/**
 * The controls in the window's part that the keys could move to, including covered ones. Asking the browser what lies at
 * a point takes much longer, the more so in a long conversation.
 */
function findControls(keys: Element[], column: Box, look: Look): Map<Element, Box> {
  const found = new Map<Element, Box>();
  for (const control of findAroundMessages(controls)) {
    // The plain box is a cheap first test; only controls that pass it need the walk through their
    // ancestors.
    if (isEmpty(intersect(control.getBoundingClientRect(), column))) continue;
    // The keys contain buttons themselves, which must not become obstacles to their own key.
    if (control.closest(pageSelector.yieldsToCorners) || keys.some((key) => key.contains(control))) continue;
    const box = unclipped(control, look);
    // Clipping can take a control out of the column after all, so the visible part is tested
    // again.
    if (!isEmpty(intersect(box, column)) && takesPresses(control)) found.set(control, box);
  }
  return found;
}

/**
 * Needs at least one key, since the column's edges would otherwise be infinite; `dodge` returns
 * early without keys.
 */
function viewOf(keys: ReturnType<typeof findKeys>): CornerView<Element> {
  const look = lookAround();
  const homes = keys.map(({ home }) => home);
  const left = Math.min(...homes.map((home) => home.left));
  const right = Math.max(...homes.map((home) => home.right));
  const elements = keys.map(({ element }) => element);
  const found = findControls(elements, { left, right, top: 0, bottom: innerHeight }, look);
  return {
    height: innerHeight,
    threadKeysEnd: lowestBottom(pageClass.threadKeys),
    keys: keys.map(({ element, home }) => ({ home, stays: element.matches(`.${pageClass.floatingMic}`) })),
    // Right and bottom edges are exclusive, so a point where two controls touch belongs to only
    // one of them.
    controlsAt: (x, y) =>
      [...found].flatMap(([control, box]) =>
        box.left <= x && x < box.right && box.top <= y && y < box.bottom ? control : [],
      ),
    obstacle(control): Obstacle | undefined {
      // A control is hit by its visible part, but the obstacle reports its full box.
      const { left, right, top, bottom, width, height } = control.getBoundingClientRect();
      if (width < 1 || height < 1 || scrollsAway(control, look)) return undefined;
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

/**
 * An undefined offset means that no position is free and sets the class; 0 clears the class, the
 * shift and `data-dodge`. The shift and `data-dodge` must agree, as `findKeys` subtracts one from
 * the other.
 */
function applyOffset(key: HTMLElement, offset: number | undefined): void {
  key.classList.toggle('rail-dodged', offset === undefined);
  key.style.translate = offset ? `0 ${offset}px` : '';
  if (offset) key.dataset.dodge = String(offset);
  else delete key.dataset.dodge;
}

function dodge(): void {
  const keys = findKeys();
  if (!keys.length) return;
  const offsets = dodgeCornerKeys(viewOf(keys));
  for (const [at, { element }] of keys.entries()) applyOffset(element, offsets[at]);
}

const quietMs = 80;
let timer: ReturnType<typeof setTimeout> | undefined;

/** Moves the floating keys off the controls they cover, once the page has settled. */
export function dodgeSoon(): void {
  // Cancelled before the scrolling check, so that a call at the start of a scroll also drops a
  // pending pass. `followCorners` calls this again when the scroll ends.
  clearTimeout(timer);
  if (railScrolling.get()) return;
  timer = setTimeout(() => railScrolling.get() || dodge(), quietMs);
}

/** Moves every floating key back to its default position. */
export function stopDodging(): void {
  // A pending pass would shift the keys again after the reset.
  clearTimeout(timer);
  for (const key of document.querySelectorAll<HTMLElement>('[data-dodge], .rail-dodged')) applyOffset(key, 0);
}
