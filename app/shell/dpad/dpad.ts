import { pageSelector } from '~/shell/pageSelectors';
import type { ArrowKey } from './direction';
import { areaOf, dpadFirstTarget, dpadLayer, dpadTargetInDirection, keepsArrowKeys } from './targets';

const arrows: string[] = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'] satisfies ArrowKey[];
const isArrow = (key: string): key is ArrowKey => arrows.includes(key);

const changedByArrows = 'select, [type="radio"], [type="range"]';

/** Arrow keys control the whole app, not only its menus. */
let drivesApp = false;

/** Shows the focus ring while the user navigates by keys. */
const showFocus = (on: boolean) => document.documentElement.classList.toggle('dpad', on && drivesApp);

/** The focused control; undefined if the focus is on nothing, on a container, or behind an overlay. */
function focusedControl(): Element | undefined {
  const focused = document.activeElement;
  const layer = dpadLayer();
  const isPlace = !focused || focused === layer || focused.matches('body, main, h1, section');
  return isPlace || !layer.contains(focused) ? undefined : focused;
}

function focusOn(target: HTMLElement): void {
  target.focus({ preventScroll: true });
  for (const shown of [areaOf(target), target]) shown.scrollIntoView({ block: 'nearest', inline: 'nearest' });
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
  focusOn(target);
}

/** Moves the focus in an arrow key's direction, and handles Enter. */
export function dpadKeyHandler(event: KeyboardEvent): void {
  const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
  if (event.defaultPrevented || altKey || ctrlKey || metaKey || shiftKey) return;
  const focused = focusedControl();

  if (key === 'Enter') onEnter(event, focused);
  if (!isArrow(key) || (focused && keepsArrowKeys(focused, key))) return;

  const target = focused ? dpadTargetInDirection(focused, key) : dpadFirstTarget();
  showFocus(true);
  // With no control left, Up and Down scroll the page. They must not change a value instead, nor Left and Right scroll.
  const isSideways = key === 'ArrowLeft' || key === 'ArrowRight';
  if (target || isSideways || focused?.matches(changedByArrows)) event.preventDefault();
  if (target) focusOn(target);
}

/** Lets a remote control or a keyboard without a pointer drive the app. Returns an unsubscribe function. */
export function installDpad(): () => void {
  const stopped = new AbortController();
  drivesApp = true;
  window.addEventListener('keydown', dpadKeyHandler, { signal: stopped.signal });
  window.addEventListener('pointerdown', () => showFocus(false), { capture: true, signal: stopped.signal });
  return () => {
    drivesApp = false;
    stopped.abort();
  };
}
