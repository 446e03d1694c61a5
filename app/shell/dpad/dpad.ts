import type { ArrowKey } from './direction';
import { dpadFirstTarget, dpadLayer, dpadTargetInDirection, keepsArrowKeys } from './targets';

const arrows: string[] = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'] satisfies ArrowKey[];
const isArrow = (key: string): key is ArrowKey => arrows.includes(key);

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
  target.scrollIntoView({ block: 'nearest', inline: 'nearest' });
}

/** Moves the focus in an arrow key's direction. Enter focuses the first control when nothing has the focus. */
export function dpadKeyHandler(event: KeyboardEvent): void {
  const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
  if (event.defaultPrevented || altKey || ctrlKey || metaKey || shiftKey) return;
  const focused = focusedControl();

  if (key === 'Enter' && !focused) {
    const target = dpadFirstTarget();
    if (!target) return;
    event.preventDefault();
    showFocus(true);
    focusOn(target);
  }
  if (!isArrow(key) || (focused && keepsArrowKeys(focused, key))) return;

  const target = focused ? dpadTargetInDirection(focused, key) : dpadFirstTarget();
  showFocus(true);
  // With no control left, Up and Down scroll the page; Left and Right must not.
  if (target || key === 'ArrowLeft' || key === 'ArrowRight') event.preventDefault();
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
