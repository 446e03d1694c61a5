import { findAroundMessages, pageSelector } from '~/shell/pageSelectors';
import type { ArrowKey } from './direction';
import { isDpad } from './dpadMode';

const layers = 'dialog[open], [role="dialog"], [aria-modal="true"], [data-dpad-layer]';
const controls =
  'a[href], button, input:not([type="hidden"]), select, textarea, summary, [tabindex]:not([tabindex="-1"], main)';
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

function isUsable(element: HTMLElement): boolean {
  // Asked first: the browser would need seconds to lay out all the rows that it skips in a long conversation.
  if (!element.checkVisibility({ contentVisibilityAuto: true, visibilityProperty: true })) return false;
  if (element.matches(':disabled, [data-dpad-skip]') || element.closest(closedOff)) return false;
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0 && isInView(element, window.innerHeight);
}

/**
 * The controls that the arrow keys can reach now, in the order of the document. What is more than a screen away must be
 * scrolled to first, or the text in between would never be seen.
 */
export const dpadCandidates = (): HTMLElement[] =>
  [...dpadLayer().querySelectorAll<HTMLElement>(controls)].filter(isUsable);

/** The first control to focus: the visible primary key, a menu's current item, or the first control of the content. */
export function dpadFirstTarget(): HTMLElement | undefined {
  const all = dpadCandidates();
  // When a card or a conversation itself has the focus, move into it.
  const inside = all.filter((element) => document.activeElement?.contains(element));
  const candidates = inside.length ? inside : all;
  const inView = candidates.filter((element) => isInView(element));
  const current = dpadLayer().matches(layers) && inView.find((element) => element.ariaCurrent === 'page');
  const primary = inView.find((element) => element.classList.contains('primary'));
  // Starting on a sheet's close key, a second Enter would only dismiss the sheet.
  const inContent = inView.find((element) => !element.closest(pageSelector.sheetHead));
  return primary || current || inContent || inView[0] || candidates[0];
}

/** An empty field has no caret to move. A date's parts are chosen with the arrows even while it has no value. */
const isEmpty = (field: HTMLInputElement | HTMLTextAreaElement) =>
  field.value === '' && !field.matches('[type="date"], [type="time"]');

/** Whether an element uses an arrow key itself, to move its caret or its thumb. */
export function keepsArrowKeys(element: Element, key: ArrowKey): boolean {
  if (element instanceof HTMLElement && element.isContentEditable) return true;
  const isField = element instanceof HTMLTextAreaElement || element instanceof HTMLInputElement;
  if (!isField || (isDpad() && isEmpty(element))) return false;
  const sideways = key === 'ArrowLeft' || key === 'ArrowRight';
  if (element instanceof HTMLInputElement) return sideways && !withoutCaret.includes(element.type);
  return sideways || (key === 'ArrowUp' ? element.selectionStart > 0 : element.selectionEnd < element.value.length);
}
