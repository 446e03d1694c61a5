import { byClass } from '~/shell/bars/byClass';
import { type Box, type CornerView, dodgeCornerKeys, type Obstacle } from './dodge';

const controls = [
  'button, a[href], input, textarea, select, summary',
  '[role="button"], [role="slider"], [role="tab"], [role="switch"]',
  '[contenteditable="true"], [contenteditable=""]',
].join();
/** Controls that float as well, and make room for the keys by themselves. */
const yielding = '.bars-tip, .hands-free-tip, .jump-pills, .rail-yield';
const staying = '[data-rail-stays], .reply-chips-row';
const textFields = [
  'textarea, [contenteditable="true"], [contenteditable=""]',
  `input:not(${['button', 'submit', 'reset', 'checkbox', 'radio', 'range', 'color', 'file', 'image', 'hidden']
    .map((type) => `[type="${type}"]`)
    .join()})`,
].join();

const root = () => document.documentElement;
export const isShown = (element: Element) => element.getBoundingClientRect().height > 0;

/** Answers a question about an element once. */
function remember<T>(ask: (element: Element) => T): (element: Element) => T {
  const answers = new Map<Element, T>();
  return (element) => {
    if (!answers.has(element)) answers.set(element, ask(element));
    return answers.get(element) as T;
  };
}

/** How an element bears on whether the user can scroll away what it holds; the answer holds for one pass. */
function askScrolling() {
  const look = remember((element) => {
    const { position, overflowY } = getComputedStyle(element);
    return {
      held: position === 'fixed' || position === 'sticky',
      scrolls: /auto|scroll|overlay/.test(overflowY) && element.scrollHeight > element.clientHeight + 1,
    };
  });
  return (element: Element): boolean => {
    if (element.closest(staying)) return false;
    for (let at: Element | null = element; at && at !== document.body && at !== root(); at = at.parentElement) {
      const { held, scrolls } = look(at);
      if (held) return false;
      if (scrolls && at !== element) return true;
    }
    return root().scrollHeight > innerHeight + 1;
  };
}

/** The keys that float over the page now, without those that show nothing. */
function findKeys(): { element: HTMLElement; home: Box }[] {
  const corners = byClass('bars-corner').filter((corner) => !corner.matches('.thread-keys'));
  const actions = byClass('fab').filter((key) => key.matches('.page > .dock .fab'));
  return [...corners, ...byClass('floating-mic'), ...actions].flatMap((element) => {
    const { left, right, top, bottom, width, height } = element.getBoundingClientRect();
    if (!width || !height || getComputedStyle(element).position !== 'fixed') return [];
    const offset = Number(element.dataset.dodge) || 0;
    return { element, home: { left, right, top: top - offset, bottom: bottom - offset } };
  });
}

/** Where the last of some elements that show ends; nothing without any. */
export function lowestEnd(...names: string[]): number | undefined {
  const shown = byClass(...names).filter(isShown);
  return shown.length ? Math.max(...shown.map((element) => element.getBoundingClientRect().bottom)) : undefined;
}

function viewOf(keys: ReturnType<typeof findKeys>): CornerView<Element> {
  const scrollsAway = askScrolling();
  const isInKey = (element: Element) => keys.some((key) => key.element.contains(element));
  const controlOf = remember((element) => {
    const control = isInKey(element) ? null : element.closest(controls);
    return control && !isInKey(control) && !control.closest(yielding) ? control : undefined;
  });
  return {
    height: innerHeight,
    threadKeysEnd: lowestEnd('thread-keys'),
    keys: keys.map(({ element, home }) => ({ home, stays: element.matches('.floating-mic') })),
    controlsAt: (x, y) => document.elementsFromPoint(x, y).flatMap((element) => controlOf(element) ?? []),
    obstacle(control): Obstacle | undefined {
      const { left, right, top, bottom, width, height } = control.getBoundingClientRect();
      if (width < 1 || height < 1 || scrollsAway(control)) return undefined;
      return { left, right, top, bottom, whole: control.matches(textFields) || control.closest(staying) !== null };
    },
  };
}

function put(key: HTMLElement, offset: number | undefined): void {
  key.classList.toggle('rail-dodged', offset === undefined);
  key.style.translate = offset ? `0 ${offset}px` : '';
  if (offset) key.dataset.dodge = String(offset);
  else delete key.dataset.dodge;
}

function dodge(): void {
  const keys = findKeys();
  const offsets = dodgeCornerKeys(viewOf(keys));
  for (const [at, { element }] of keys.entries()) put(element, offsets[at]);
}

const quietMs = 80;
let timer: ReturnType<typeof setTimeout> | undefined;

const isScrolling = () => root().classList.contains('rail-scrolling');

/** Lets the floating keys make way for what they cover, once the page has come to rest. */
export function dodgeSoon(): void {
  clearTimeout(timer);
  if (isScrolling()) return;
  timer = setTimeout(() => isScrolling() || dodge(), quietMs);
}

/** Puts every floating key back in its place. */
export function stopDodging(): void {
  clearTimeout(timer);
  for (const key of document.querySelectorAll<HTMLElement>('[data-dodge], .rail-dodged')) put(key, 0);
}
