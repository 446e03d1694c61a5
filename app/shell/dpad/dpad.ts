import { pageSelector } from '~/shell/pageSelectors';
import type { ArrowKey } from './direction';
import { isDpad } from './dpadMode';
import { driveFilm, leaveFilmLater } from './film';
import { finishScroll, scrollByKey, showControl } from './scrolling';
import { dpadStep } from './steps';
import { dpadFirstTarget, dpadLayer, isControl, keepsArrowKeys } from './targets';

const arrows: string[] = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'] satisfies ArrowKey[];
const isArrow = (key: string): key is ArrowKey => arrows.includes(key);

/** Fields use an arrow key themselves, even where it neither moves a caret nor should change a value. */
const field = 'input, select, textarea';

/** Arrow keys control the whole app, not only its menus. */
let drivesApp = false;

/** Shows the focus ring while the user navigates by keys. */
const showFocus = (on: boolean) => document.documentElement.classList.toggle('dpad', on && drivesApp);

/** The control, or the place of the page, with the focus; undefined if that is on nothing, or behind an overlay. */
function focusedElement(): Element | undefined {
  const focused = document.activeElement;
  const layer = dpadLayer();
  return focused && ![document.body, layer].includes(focused) && layer.contains(focused) ? focused : undefined;
}

/** A question can open over the control with the focus. */
function isUnderQuestion(control: Element): boolean {
  const { x, y, width, height } = control.getBoundingClientRect();
  const question = document.elementFromPoint(x + width / 2, y + height / 2)?.closest(pageSelector.questionDock);
  return question ? !question.contains(control) : false;
}

/** Where the arrow keys begin: inside a place that has the focus. The title has it on a page that has just opened. */
function firstTarget(focused: Element | undefined): HTMLElement | undefined {
  if (focused && isControl(focused)) return isUnderQuestion(focused) ? dpadFirstTarget() : undefined;
  // A document has the focus once a key has scrolled it, though it may have nothing to press.
  if (focused?.matches(pageSelector.documentText)) return dpadFirstTarget(focused) ?? dpadFirstTarget();
  return dpadFirstTarget(focused?.matches('h1') ? undefined : focused);
}

function focusOn(target: HTMLElement, press: KeyboardEvent): void {
  target.focus({ preventScroll: true });
  showControl(target, press);
}

/** Enter focuses the first control when nothing has the focus. It also ticks a box: a remote control has no Space. */
function onEnter(event: KeyboardEvent, focused: Element | undefined): void {
  if (focused instanceof HTMLInputElement && ['checkbox', 'radio'].includes(focused.type)) {
    event.preventDefault();
    focused.click();
  }
  const target = focused ? undefined : dpadFirstTarget();
  // The next Enter would answer what the user may not have read. The arrows lead there.
  if (!target || target.closest(pageSelector.grantKeys)) return;
  event.preventDefault();
  showFocus(true);
  focusOn(target, event);
  if (target instanceof HTMLVideoElement) driveFilm(target, event);
}

/** Moves the focus in an arrow key's direction, and handles Enter. */
function onKey(event: KeyboardEvent): void {
  const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
  if (key === 'Tab') showFocus(false);
  if (event.defaultPrevented || altKey || ctrlKey || metaKey || shiftKey) return;
  const focused = focusedElement();

  if (key === 'Enter') onEnter(event, focused);
  if (!isArrow(key) || (focused && keepsArrowKeys(focused, key))) return;

  finishScroll();
  const first = firstTarget(focused);
  const { target, scroller } = first || !focused ? { target: first } : dpadStep(focused, key);
  showFocus(true);
  // Neither must a field take the key to change its value, nor what lies behind a dialog scroll.
  const isHeld = focused && (focused.matches(field) || dpadLayer() !== document.documentElement);
  if (target || scroller || isHeld || key === 'ArrowLeft' || key === 'ArrowRight') {
    event.preventDefault();
  }
  if (target) focusOn(target, event);
  else if (scroller) scrollByKey(scroller, event);
}

const menu = '[role="menu"], [data-dpad-layer]';

/** Whether the focus is in a menu, or in a sheet that has one. */
function isInMenu({ target }: KeyboardEvent): boolean {
  const box = target instanceof Element ? target.closest(`${menu}, [role="dialog"]`) : null;
  return box !== null && (box.matches(menu) || box.querySelector(menu) !== null);
}

/**
 * Lets the arrow keys lead through every menu, or through the whole app, for a remote control or a keyboard without a
 * pointer. Returns an unsubscribe function.
 */
export function installDpad(wholeApp: boolean): () => void {
  const stopped = new AbortController();
  drivesApp = wholeApp;
  const onKeyDown = (event: KeyboardEvent) => {
    if (wholeApp || isInMenu(event)) onKey(event);
  };
  // The browser's controls of a video take the arrow keys before the page hears of them.
  const onMediaKey = (event: KeyboardEvent) => {
    const { key, target } = event;
    if (!wholeApp || !(target instanceof HTMLMediaElement)) return;
    if (key === 'ArrowUp' || key === 'ArrowDown') onKey(event);
    // Tab leads to the browser's own controls, which then need these keys.
    else if (isDpad() && target instanceof HTMLVideoElement && (key === 'Enter' || isArrow(key)))
      driveFilm(target, event);
    else return;
    event.preventDefault();
  };
  if (wholeApp) window.addEventListener('keydown', leaveFilmLater, { capture: true, signal: stopped.signal });
  window.addEventListener('keydown', onMediaKey, { capture: true, signal: stopped.signal });
  window.addEventListener('keydown', onKeyDown, { signal: stopped.signal });
  window.addEventListener('pointerdown', () => showFocus(false), { capture: true, signal: stopped.signal });
  return () => {
    drivesApp = false;
    stopped.abort();
  };
}
