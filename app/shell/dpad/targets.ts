import { pageSelector } from '~/shell/pageSelectors';
import { type ArrowKey, pickInDirection } from './direction';

const layers = 'dialog[open], [role="dialog"], [aria-modal="true"], [data-dpad-layer]';
const controls =
  'a[href], button, input:not([type="hidden"]), select, textarea, summary, [tabindex]:not([tabindex="-1"])';
/** What only waits can be reached. A slider without a length never moves. */
const closedOff = '[inert], [aria-hidden="true"], [role="slider"][aria-disabled="true"]';
/** Inputs with neither a caret nor a slider's thumb to move. */
const withoutCaret = ['button', 'submit', 'checkbox', 'radio', 'reset'];

/** The element that arrow navigation stays within: the topmost dialog or menu, else the page. */
export const dpadLayer = (): Element => [...document.querySelectorAll(layers)].at(-1) ?? document.documentElement;

/** The element that a control is placed by. A switch, a radio button or a select stands for its whole labelled row. */
export const areaOf = (control: Element): Element =>
  (control.matches('[type="checkbox"], [type="radio"], select') && control.closest('label')) || control;

function isUsable(element: HTMLElement): boolean {
  if (element.matches(':disabled, [data-dpad-skip]') || element.closest(closedOff)) return false;
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0 && element.checkVisibility({ visibilityProperty: true });
}

/** The controls that the arrow keys can reach now, in the order of the document. */
const dpadCandidates = (): HTMLElement[] => [...dpadLayer().querySelectorAll<HTMLElement>(controls)].filter(isUsable);

function isInView(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return bottom > 0 && top < window.innerHeight;
}

/** The first control to focus: the visible primary key, a menu's current item, or the first control of the content. */
export function dpadFirstTarget(): HTMLElement | undefined {
  const all = dpadCandidates();
  // When a card itself has the focus, move into it.
  const inCard = all.filter((element) => element.closest('section')?.matches(':focus'));
  const candidates = inCard.length ? inCard : all;
  const inView = candidates.filter(isInView);
  const current = dpadLayer().matches(layers) && inView.find((element) => element.ariaCurrent === 'page');
  const primary = inView.find((element) => element.classList.contains('primary'));
  // Starting on a sheet's close key, a second Enter would only dismiss the sheet.
  const inContent = inView.find((element) => !element.closest(pageSelector.sheetHead));
  return primary || current || inContent || inView[0] || candidates[0];
}

/** Whether an element uses an arrow key itself, to move its caret or its thumb. */
export function keepsArrowKeys(element: Element, key: ArrowKey): boolean {
  if (element instanceof HTMLElement && element.isContentEditable) return true;
  const sideways = key === 'ArrowLeft' || key === 'ArrowRight';
  if (element instanceof HTMLTextAreaElement) {
    return sideways || (key === 'ArrowUp' ? element.selectionStart > 0 : element.selectionEnd < element.value.length);
  }
  return sideways && element instanceof HTMLInputElement && !withoutCaret.includes(element.type);
}

/** The horizontally scrolling row around an element; its items are reachable even when scrolled out of view. */
function rowAround(element: Element): Element | undefined {
  for (let at = element.parentElement; at; at = at.parentElement) {
    if (at.scrollWidth > at.clientWidth + 1 && /auto|scroll/.test(getComputedStyle(at).overflowX)) return at;
  }
  return undefined;
}

/** Whether an element is visible at its position, neither scrolled away nor under a bar. */
function isOpenToView(element: Element): boolean {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  const seen = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
  return seen !== null && (element.contains(seen) || seen.contains(element));
}

const isInHeader = (element: Element) => element.closest(pageSelector.header) !== null;

/** The control that an arrow key leads to from another one. */
export function dpadTargetInDirection(from: Element, key: ArrowKey): HTMLElement | undefined {
  const row = rowAround(from);
  const upright = key === 'ArrowUp' || key === 'ArrowDown';
  const others = dpadCandidates().filter((element) => {
    if (element.contains(from) || from.contains(element)) return false;
    // Up and Down may scroll a control into view; Left and Right must skip the content under a bar.
    return upright || row?.contains(element) || isOpenToView(element);
  });
  const candidates = others.map((element) => ({
    element,
    box: areaOf(element).getBoundingClientRect(),
    aside: element.dataset.dpadAside !== undefined,
  }));
  const pick = (among: typeof candidates) => pickInDirection(areaOf(from).getBoundingClientRect(), key, among)?.element;
  // The header lies over a scrolled page. Up goes on through the content under it, and reaches the header last.
  const passesHeader = key === 'ArrowUp' && window.scrollY > 0 && !isInHeader(from);
  return (passesHeader && pick(candidates.filter(({ element }) => !isInHeader(element)))) || pick(candidates);
}
