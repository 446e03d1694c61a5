import { useEffect, useLayoutEffect, useRef } from 'react';
import { dpadLayer } from '~/shell/dpad/targets';
import { pageSelector } from '~/shell/pageSelectors';

/** The card of an open question, which can have the focus without being a control. */
const card = 'section[tabindex="-1"]';
const textField = 'textarea, input:not([type="checkbox"], [type="radio"])';
/** Without the text fields, which would bring up the keyboard, and without what the next press must not grant unread. */
const pressed = `:is(a[href], button:enabled):not([inert] *, [aria-hidden="true"] *, ${pageSelector.grantKeys} *)`;
/** Skips off-screen content, which the browser would otherwise have to lay out. */
const near = { contentVisibilityAuto: true, visibilityProperty: true };

const isLost = () => !document.activeElement || document.activeElement === document.body;
const isShown = (element: Element) => element.checkVisibility();

function focusOn(element: HTMLElement | undefined): void {
  // A title or a page as a whole takes the focus only once it has a tab index.
  if (element && element.tabIndex < 0) element.tabIndex = -1;
  element?.focus({ preventScroll: true });
}

/** What to focus on a new page: the link to the page just left, or else the title. */
function initialFocusTarget(left: string): HTMLElement | undefined {
  const places = [`main a[href="${CSS.escape(left)}"]:not(.back)`, 'h1', 'main'].map((place) =>
    document.querySelectorAll<HTMLElement>(place),
  );
  return places.flatMap((found) => [...found]).find(isShown);
}

/** The distance between two boxes; ties are broken by the distance between their centres. */
function distance(one: DOMRect, other: DOMRect): number {
  const across = Math.max(0, one.left - other.right, other.left - one.right);
  const along = Math.max(0, one.top - other.bottom, other.top - one.bottom);
  const middles = Math.hypot(
    one.left + one.right - other.left - other.right,
    one.top + one.bottom - other.top - other.bottom,
  );
  return Math.hypot(across, along) + middles / 1_000;
}

function nearest(box: DOMRect, elements: HTMLElement[]): HTMLElement | undefined {
  const places = elements.map((element) => ({ element, away: distance(box, element.getBoundingClientRect()) }));
  return places.sort((one, other) => one.away - other.away)[0]?.element;
}

/** The control to focus after one is gone: the safe option of a confirmation, or else the nearest control. */
function nearestControl(box: DOMRect): HTMLElement | undefined {
  const all = [...dpadLayer().querySelectorAll<HTMLElement>(pressed)];
  const controls = all.filter((control) => control.checkVisibility(near));
  return controls.find((control) => control.closest('[role="alertdialog"]')) ?? nearest(box, controls);
}

/** The last input was a pointer. The focus then stays put, so that Space scrolls instead of pressing a control. */
let usesPointer = false;

function notePress({ type }: Event): void {
  usesPointer = type === 'pointerdown';
}

/** What to focus after the focused element was removed or disabled. */
function nextFocusTarget(target: HTMLElement, box: DOMRect): HTMLElement | undefined {
  const question = nearest(box, [...document.querySelectorAll<HTMLElement>(`main ${card}`)].filter(isShown));
  // Focus the next question's card, not its options, so that a key press cannot answer it unread.
  const wasPressed = box.width > 0 && !target.matches(`${textField}, h1, main`);
  if (!wasPressed || (question && target.closest(card))) return question;
  if (usesPointer) return undefined;
  // After sending a message, return to the text box.
  return target.closest(pageSelector.composer)?.querySelector('textarea') ?? nearestControl(box);
}

/** Moves the focus on when the focused control disappears; otherwise tabbing would restart at the top of the page. */
function passFocusOn({ target, relatedTarget }: FocusEvent): void {
  if (relatedTarget || !(target instanceof HTMLElement)) return;
  const box = target.getBoundingClientRect();
  const overlay = target.closest('[role="dialog"], [data-dpad-layer]');
  setTimeout(() => {
    const isThere = target.isConnected && !target.matches(':disabled') && isShown(target);
    // An overlay that closes gives the focus back itself.
    if (isThere || !isLost() || overlay?.isConnected === false) return;
    focusOn(nextFocusTarget(target, box));
  });
}

/** Ignores auto-repeated Enter, which could otherwise press the control that got the focus next. */
function pressOnce(event: KeyboardEvent): void {
  const writes = event.target instanceof Element && event.target.matches(textField);
  if (event.key === 'Enter' && event.repeat && !writes) event.preventDefault();
}

/** Keeps the focus in a sensible place when the page changes or the focused element disappears. */
export function useKeptFocus(path: string): void {
  const shown = useRef(path);
  useLayoutEffect(() => {
    const left = shown.current;
    shown.current = path;
    // Before any user interaction, there is no focus to restore.
    if (left !== path && isLost() && navigator.userActivation?.hasBeenActive) focusOn(initialFocusTarget(left));
  }, [path]);
  useEffect(() => {
    const stopped = new AbortController();
    const first = { capture: true, signal: stopped.signal };
    document.addEventListener('focusout', passFocusOn, first);
    document.addEventListener('pointerdown', notePress, first);
    document.addEventListener('keydown', notePress, first);
    document.addEventListener('keydown', pressOnce, first);
    return () => stopped.abort();
  }, []);
}
