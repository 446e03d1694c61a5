import { findAroundMessages, pageSelector } from '~/shell/pageSelectors';
import type { ArrowKey } from './direction';
import { isDpad } from './dpadMode';

export type UpOrDown = 'ArrowUp' | 'ArrowDown';

/** Whether an element lies over what scrolls, as a header, a player or a floating key does. */
export const isBar = (element: Element): boolean => /fixed|sticky/.test(getComputedStyle(element).position);

export const isScroller = (element: Element): boolean =>
  element.scrollHeight > element.clientHeight + 1 &&
  (element === document.documentElement || /auto|scroll/.test(getComputedStyle(element).overflowY));

/** Nobody would notice that a press has scrolled by less, in px. */
const leastScroll = 8;

export function canScroll(element: Element, key: UpOrDown): boolean {
  const { scrollTop, scrollHeight, clientHeight } = element;
  const left = key === 'ArrowUp' ? scrollTop : scrollHeight - clientHeight - scrollTop;
  return isScroller(element) && left >= leastScroll;
}

export const scrollsSideways = (element: Element): boolean =>
  element.scrollWidth > element.clientWidth + 1 && /auto|scroll/.test(getComputedStyle(element).overflowX);

/** The innermost of an element and its ancestors, up to `outermost`, for which a condition holds. */
export function closest(element: Element | null, outermost: Element, holds: (one: Element) => boolean): Element {
  let at = element;
  while (at && at !== outermost && !holds(at)) at = at.parentElement;
  return at ?? outermost;
}

const layers = 'dialog[open], [role="dialog"], [aria-modal="true"], [data-dpad-layer]';
const controls = [
  'a[href], button, input:not([type="hidden"]), select, textarea, summary',
  'video[controls], audio[controls]',
  '[tabindex]:not([tabindex="-1"], main)',
].join();
/** Not `aria-disabled`: what only waits can be reached. */
const closedOff = '[inert], [aria-hidden="true"]';
/** Inputs with neither a caret nor a slider's thumb to move. */
const withoutCaret = ['button', 'submit', 'checkbox', 'radio', 'reset'];

/** The element that arrow navigation stays within: the topmost dialog or menu, else the page. */
export const dpadLayer = (): Element => findAroundMessages(layers).at(-1) ?? document.documentElement;

/** A page or a conversation that has the focus itself is none. */
export const isControl = (element: Element): boolean => element.matches(controls);

/** The element that a control is placed by. A switch, a radio button or a select stands for its whole labelled row. */
export const areaOf = (control: Element): Element =>
  (control.matches('[type="checkbox"], [type="radio"], select') && control.closest('label')) || control;

/** Whether an element is in the window, or at most so many px above or below it. */
export function isInView(element: Element, beyond = 0): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return bottom > -beyond && top < window.innerHeight + beyond;
}

/** Whether an element is visible at its position, neither scrolled away nor under a bar. */
export function isOpenToView(element: Element): boolean {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  const seen = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
  return seen !== null && (element.contains(seen) || seen.contains(element));
}

/** Whether scrolling can bring an element into the window: not if it hangs on a bar that is there already. */
function canComeIntoView(element: Element): boolean {
  const isHeld = (one: Element) => isScroller(one) || (isBar(one) && isInView(one));
  return isScroller(closest(element.parentElement, document.documentElement, isHeld));
}

function isUsable(element: HTMLElement): boolean {
  // Asked first: the browser would need seconds to lay out all the rows that it skips in a long conversation.
  if (!element.checkVisibility({ contentVisibilityAuto: true, visibilityProperty: true })) return false;
  if (element.matches(':disabled, [data-dpad-skip]') || element.closest(closedOff)) return false;
  const { width, height } = element.getBoundingClientRect();
  if (width === 0 || height === 0) return false;
  return isInView(element) || (isInView(element, window.innerHeight) && canComeIntoView(element));
}

/**
 * The controls that the arrow keys can reach now, in the order of the document. What is more than a screen away must be
 * scrolled to first, or the text in between would never be seen.
 */
export const dpadCandidates = (): HTMLElement[] =>
  [...dpadLayer().querySelectorAll<HTMLElement>(controls)].filter(isUsable);

/** Whether a control belongs to a header or another bar, and not to what the user came for. */
const isAround = (element: Element, layer: Element): boolean =>
  element.closest(pageSelector.sheetHead) !== null || closest(element, layer, isBar) !== layer;

/** What a page or a sheet is there for. A key that lets somebody in is never offered by itself. */
const isMain = (element: Element) =>
  element.matches(pageSelector.mainKey) && element.closest(pageSelector.grantKeys) === null;

/**
 * The first control to focus, of the whole layer or inside a place: the first answer to an open question, a film, the layer's
 * main key, a menu's current item, or the first control of the content, which in a conversation is that of the last message.
 */
export function dpadFirstTarget(place?: Element): HTMLElement | undefined {
  const layer = dpadLayer();
  const all = dpadCandidates().filter((element) => !place || place.contains(element));
  const inView = all.filter((element) => isInView(element));
  const answer = inView.find((element) => element.closest(pageSelector.questionDock));
  const film = inView.find((element) => element instanceof HTMLVideoElement);
  const main = place ? undefined : inView.find(isMain);
  const current = layer.matches(layers) && inView.find((element) => element.ariaCurrent === 'page');
  const content = inView.filter((element) => !isAround(element, layer) && isOpenToView(element));
  const latest = content.findLast((element) => element.closest(pageSelector.message));
  return answer || film || main || current || latest || content[0] || inView[0] || all[0];
}

/** An empty field has no caret to move. A date's parts are chosen with the arrows even while it has no value. */
const isEmpty = (field: HTMLInputElement | HTMLTextAreaElement) =>
  field.value === '' && !field.matches('[type="date"], [type="time"]');

/** Whether code or a table, which is wider than its place, has more to show in the direction of an arrow. */
function scrollsFor(element: Element, key: ArrowKey): boolean {
  const { scrollLeft, scrollWidth, clientWidth } = element;
  const left = { ArrowLeft: scrollLeft, ArrowRight: scrollWidth - clientWidth - scrollLeft, ArrowUp: 0, ArrowDown: 0 };
  return left[key] > 1 && scrollsSideways(element);
}

/** Whether an element uses an arrow key itself, to scroll, or to move its caret or its thumb. */
export function keepsArrowKeys(element: Element, key: ArrowKey): boolean {
  if (scrollsFor(element, key)) return true;
  if (element instanceof HTMLElement && element.isContentEditable) return true;
  const isField = element instanceof HTMLTextAreaElement || element instanceof HTMLInputElement;
  if (!isField || (isDpad() && isEmpty(element))) return false;
  const sideways = key === 'ArrowLeft' || key === 'ArrowRight';
  if (element instanceof HTMLInputElement) return sideways && !withoutCaret.includes(element.type);
  return sideways || (key === 'ArrowUp' ? element.selectionStart > 0 : element.selectionEnd < element.value.length);
}
