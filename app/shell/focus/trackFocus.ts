import { isInView, isOpenToView } from '~/shell/dpad/targets';
import { isTouchKeyboardUp } from '~/shell/gestures/keyboard';
import { pageSelector } from '~/shell/pageSelectors';
import { focusOn, movedTo, screenKey } from './focusOn';
import { canHaveFocus, type FocusPlace, nearest, placeOf, successorOf } from './places';

/** The card of an open question, which can have the focus without being a control. */
const card = 'section[tabindex="-1"]';
const textField = 'textarea, input:not([type="checkbox"], [type="radio"])';
const overlay = '[role="dialog"], [data-dpad-layer]';

/** Where the focus was before an overlay opened. It goes back there. */
const openedFrom = new WeakMap<Element, FocusPlace>();
/** The place of what has the focus. */
let held: FocusPlace | undefined;
/** The place that the focus has left last; undefined once the user has taken it off everything. */
let left: FocusPlace | undefined;
/** The last input was a pointer. The focus then stays put, so that Space scrolls instead of pressing a control. */
let usesPointer = false;
let lastKey = '';
/** When and on which page the user has pressed something last, and how far down they were. */
let lastInput = { at: 0, path: '', y: 0 };
/** What goes later than this after a press, in ms, was changed by somebody else. */
const longestAnswer = 3_000;
/** Whoever has scrolled further than this since a press, in px, has read on. */
const leastReadOn = 8;
let isTracked = false;

/** A browser takes the focus from what has become inert only a moment later. */
export const isFocusLost = (): boolean =>
  !document.activeElement || document.activeElement === document.body || !!document.activeElement.closest('[inert]');

/** Also scrolls to it, if what has gone left it out of sight or under a bar. The reader's place in a conversation stays. */
export function focusInSight(element: HTMLElement | undefined): void {
  focusOn(element);
  if (!element || element.matches(pageSelector.message) || isOpenToView(element)) return;
  // A key that scrolls may only be about to.
  const readsOn = Math.abs(scrollY - lastInput.y) >= leastReadOn || /^(?:Page|Home|End)/.test(lastKey);
  if (!readsOn) element.scrollIntoView({ block: 'center' });
}

/** Call it when an overlay opens: once it closes, the focus goes back to where it was before. Returns that place. */
export function returnFocusFrom(box: Element): FocusPlace | undefined {
  noteRemoval();
  const focused = document.activeElement;
  const isThere = focused instanceof HTMLElement && !isFocusLost() && !box.contains(focused);
  const from = isThere ? placeOf(focused) : left;
  // In development, each overlay opens twice.
  if (from && !box.contains(from.element)) openedFrom.set(box, from);
  return openedFrom.get(box);
}

/** After a question, the next press must do nothing, and Tab go on from where the reader is: the last message in view. */
function lastMessageRead({ around }: FocusPlace): HTMLElement | undefined {
  const viewport = around.find((one) => one.isConnected && one.matches(pageSelector.viewport));
  const messages = [...(viewport?.querySelectorAll<HTMLElement>(pageSelector.message) ?? [])];
  return messages.findLast((one) => isInView(one)) ?? document.querySelector('main') ?? undefined;
}

const wasInOverlay = (element: Element) => element.closest(overlay)?.isConnected === false;

/** A text box out of sight. If it had the focus, the page would scroll back to it. */
const isFarBox = (element: Element) => element.matches(textField) && !isOpenToView(element);

/** What to focus after the focused element was removed, hidden or disabled. */
function nextFocus(place: FocusPlace): HTMLElement | undefined {
  const { element, box, around } = place;
  const closed = [element, ...around].find((one) => !one.isConnected && openedFrom.has(one));
  const from = closed && openedFrom.get(closed);
  // An overlay gives the focus back after a pointer too, but only to the very control that opened it.
  if (from || wasInOverlay(element)) {
    if (from && canHaveFocus(from.element)) return usesPointer && isFarBox(from.element) ? undefined : from.element;
    return from && !usesPointer ? nextFocus(from) : undefined;
  }

  const cards = [...document.querySelectorAll<HTMLElement>(`main ${card}`)].filter((one) => one.checkVisibility());
  const question = nearest(box, cards);
  const wasShown = box.width > 0;
  const isControl = !element.matches(`${textField}, h1, main, ${pageSelector.viewport}`);
  const asked = element.closest(card);
  // Focus the next question's card, not its options, so that a key press cannot answer it unread.
  if (question && (asked || !wasShown || !isControl)) return question;
  // Who is still typing or reading must not press anything next.
  const leaves = isControl || ['Enter', 'Escape'].includes(lastKey);
  if (usesPointer || !wasShown || !leaves) return undefined;
  if (asked) return lastMessageRead(place);
  // A press on the page before was about something else.
  const byPress = performance.now() - lastInput.at < longestAnswer && lastInput.path === location.pathname;
  // After sending a message, return to the text box.
  return element.closest(pageSelector.composer)?.querySelector('textarea') ?? successorOf(place, byPress);
}

/** Moves the focus on when the focused control disappears: Enter, remotes and screen readers have no place without it. */
function leave(place: FocusPlace, to: EventTarget | null = null): void {
  held = undefined;
  left = place;
  if (place.element === movedTo.get()) movedTo.set(undefined);
  if (to) return;
  // Once all that changes with it is in the page.
  queueMicrotask(() => {
    if (!isFocusLost() || left !== place) return;
    const next = canHaveFocus(place.element) ? undefined : nextFocus(place);
    if (!next) left = undefined;
    focusInSight(next);
  });
}

/** Only Chromium sends an event when what has the focus is removed. */
function noteRemoval(): void {
  if (held?.element.isConnected === false) leave(held);
}

function noteArrival({ target }: FocusEvent): void {
  noteRemoval();
  held = target instanceof HTMLElement ? placeOf(target) : undefined;
}

function noteLeaving({ target, relatedTarget }: FocusEvent): void {
  if (target instanceof HTMLElement) leave(placeOf(target), relatedTarget);
}

function noteInput(event: Event): void {
  lastInput = { at: performance.now(), path: location.pathname, y: scrollY };
  if (event.type !== 'click') {
    usesPointer = event.type === 'pointerdown';
    lastKey = event instanceof KeyboardEvent ? event.key : '';
    if (lastKey) screenKey.set(isTouchKeyboardUp());
  }
}

/** A reply may have pushed the message that the focus was moved to out of sight. The next press goes on from the reader. */
function followReader(): void {
  const moved = movedTo.get();
  if (moved !== document.activeElement || !moved?.matches(pageSelector.message) || isInView(moved)) return;
  focusOn(lastMessageRead(placeOf(moved)));
}

/** Where Enter went down last, and when. */
let pressed: { target: EventTarget | null; at: number } = { target: null, at: 0 };
const secondPressMs = 400;

/**
 * Ignores an Enter that presses what the user doesn't mean: one that is held, or the second of two quick ones, would press
 * what the first has moved the focus to. Nor does one press what was scrolled out of sight: it comes back into sight. Only
 * the same key can be pressed again unseen, such as one that reads a reply aloud, which scrolls to its start.
 */
function ignoreStrayEnter(event: KeyboardEvent): void {
  const { key, ctrlKey, metaKey, repeat, timeStamp: at } = event;
  const target = document.activeElement;
  if (key !== 'Enter' || !target) return;
  // A text takes a held Enter for new lines.
  const isText = target.matches(textField);
  const isHeld = repeat && !(isText && pressed.target === target);
  const isSecond = !repeat && !ctrlKey && !metaKey && target !== pressed.target && at - pressed.at < secondPressMs;
  const isAgain = target === pressed.target && lastKey === 'Enter';
  const isKnown = isText || isAgain || isInView(target);
  if (isHeld || (isSecond && target === movedTo.get()) || !isKnown) {
    if (!isKnown) target.scrollIntoView({ block: 'center' });
    event.preventDefault();
    event.stopPropagation();
  } else if (!repeat) pressed = { target, at };
}

/** Keeps the focus in a sensible place for the life of the page. Calling it again changes nothing. */
export function trackFocus(): void {
  if (isTracked) return;
  isTracked = true;
  document.addEventListener('focusin', noteArrival, true);
  document.addEventListener('focusout', noteLeaving, true);
  new MutationObserver(noteRemoval).observe(document, { childList: true, subtree: true });
  document.addEventListener('keydown', followReader, true);
  document.addEventListener('keydown', ignoreStrayEnter, true);
  // Comes last, because `ignoreStrayEnter` reads which key was pressed before this one.
  for (const type of ['pointerdown', 'keydown', 'click']) document.addEventListener(type, noteInput, true);
}
