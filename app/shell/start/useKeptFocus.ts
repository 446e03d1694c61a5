import { useEffect, useLayoutEffect, useRef } from 'react';
import { dpadLayer } from '~/shell/dpad/targets';

/** What can hold the focus without being a control: the card of an open question. */
const card = 'section[tabindex="-1"]';
const textField = 'textarea, input:not([type="checkbox"], [type="radio"])';
/** Without the text fields, which would bring up the keyboard. */
const pressed = ':is(a[href], button:enabled):not([inert] *, [aria-hidden="true"] *)';
/** What is scrolled far away is not looked at: the browser would have to lay it out. */
const near = { contentVisibilityAuto: true, visibilityProperty: true };

const isLost = () => !document.activeElement || document.activeElement === document.body;
const isShown = (element: Element) => element.checkVisibility();

function focusOn(element: HTMLElement | undefined): void {
  // A title or a page as a whole takes the focus only once it has a tab index.
  if (element && element.tabIndex < 0) element.tabIndex = -1;
  element?.focus({ preventScroll: true });
}

/** Where a page is taken up: back on the link that led away from it, else on its title. */
function pageStart(left: string): HTMLElement | undefined {
  const places = [`main a[href="${CSS.escape(left)}"]:not(.back)`, 'h1', 'main'].map((place) =>
    document.querySelectorAll<HTMLElement>(place),
  );
  return places.flatMap((found) => [...found]).find(isShown);
}

/** How far apart two boxes lie; of those that touch, the one whose middle is nearer counts as nearer. */
function distance(one: DOMRect, other: DOMRect): number {
  const across = Math.max(0, one.left - other.right, other.left - one.right);
  const along = Math.max(0, one.top - other.bottom, other.top - one.bottom);
  const middles = Math.hypot(
    one.left + one.right - other.left - other.right,
    one.top + one.bottom - other.top - other.bottom,
  );
  return Math.hypot(across, along) + middles / 1_000;
}

/** What takes over from a control that is gone: the careful answer to a question that it brought, else the nearest. */
function successor(box: DOMRect): HTMLElement | undefined {
  const all = [...dpadLayer().querySelectorAll<HTMLElement>(pressed)];
  const controls = all.filter((control) => control.checkVisibility(near));
  const answer = controls.findLast((control) => control.closest('[role="alertdialog"]'));
  const places = controls.map((control) => ({ control, away: distance(box, control.getBoundingClientRect()) }));
  return answer ?? places.sort((one, other) => one.away - other.away)[0]?.control;
}

/** The user pressed the screen last, and no key: the next Space is to scroll, and not to press what took over. */
let usesPointer = false;

function notePress({ type }: Event): void {
  usesPointer = type === 'pointerdown';
}

/** Who takes over from what had the focus and is gone, or can no longer be pressed. */
function heirOf(target: HTMLElement, box: DOMRect): HTMLElement | undefined {
  const question = [...document.querySelectorAll<HTMLElement>(`main ${card}`)].find(isShown);
  // Who was writing, or has answered one question, must not answer the next by a key before they have read it.
  const wasPressed = box.width > 0 && !target.matches(`${textField}, h1, main`);
  if (!wasPressed || (question && target.closest(card))) return question;
  if (usesPointer) return undefined;
  // Who has sent a message goes on writing.
  return target.closest('.composer')?.querySelector('textarea') ?? successor(box);
}

/** A control that goes while it has the focus passes it on: else the next key would begin at the top of the page. */
function passFocusOn({ target, relatedTarget }: FocusEvent): void {
  if (relatedTarget || !(target instanceof HTMLElement)) return;
  const box = target.getBoundingClientRect();
  const overlay = target.closest('[role="dialog"], [data-dpad-layer]');
  setTimeout(() => {
    const isThere = target.isConnected && !target.matches(':disabled') && isShown(target);
    // An overlay that closes gives the focus back itself.
    if (isThere || !isLost() || overlay?.isConnected === false) return;
    focusOn(heirOf(target, box));
  });
}

/** A key that is held down presses once: what it pressed may have given way to something else. */
function pressOnce(event: KeyboardEvent): void {
  const writes = event.target instanceof Element && event.target.matches(textField);
  if (event.key === 'Enter' && event.repeat && !writes) event.preventDefault();
}

/** Keeps the focus where the user is when a page, or what has the focus in it, gives way to another. */
export function useKeptFocus(path: string): void {
  const shown = useRef(path);
  useLayoutEffect(() => {
    const left = shown.current;
    shown.current = path;
    // Until the user has done something, there is no place to keep.
    if (left !== path && isLost() && navigator.userActivation?.hasBeenActive) focusOn(pageStart(left));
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
