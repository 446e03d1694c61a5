import { type ArrowKey, pickInDirection } from './direction';

const layers = 'dialog[open], [role="dialog"], [aria-modal="true"], [data-dpad-layer]';
const controls =
  'a[href], button, input:not([type="hidden"]), select, textarea, summary, [tabindex]:not([tabindex="-1"])';
const closedOff = '[inert], [aria-hidden="true"], [aria-disabled="true"]';
/** Inputs in which there is no caret to move. */
const withoutCaret = ['button', 'submit', 'checkbox', 'radio', 'range', 'reset'];

/** What the arrow keys stay in: the dialog or menu opened last, else the whole page. */
export const dpadLayer = (): Element => [...document.querySelectorAll(layers)].at(-1) ?? document.documentElement;

function isUsable(element: HTMLElement): boolean {
  if (element.matches(':disabled, [data-dpad-skip]') || element.closest(closedOff)) return false;
  const { width, height } = element.getBoundingClientRect();
  return width > 0 && height > 0 && element.checkVisibility({ visibilityProperty: true });
}

/** The controls that the arrow keys can reach now, in the order of the document. */
export const dpadCandidates = (): HTMLElement[] =>
  [...dpadLayer().querySelectorAll<HTMLElement>(controls)].filter(isUsable);

function isInView(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return bottom > 0 && top < window.innerHeight;
}

/** Where the focus goes when it is nowhere: the main key in view, the present page of a menu, or the first control. */
export function dpadFirstTarget(): HTMLElement | undefined {
  const candidates = dpadCandidates();
  const inView = candidates.filter(isInView);
  const current = dpadLayer().matches(layers) && inView.find((element) => element.ariaCurrent === 'page');
  return inView.find((element) => element.classList.contains('primary')) || current || inView[0] || candidates[0];
}

/** Whether an element uses an arrow key itself, to move its caret. */
export function keepsArrowKeys(element: Element, key: ArrowKey): boolean {
  if (element instanceof HTMLElement && element.isContentEditable) return true;
  const sideways = key === 'ArrowLeft' || key === 'ArrowRight';
  if (element instanceof HTMLTextAreaElement) {
    return sideways || (key === 'ArrowUp' ? element.selectionStart > 0 : element.selectionEnd < element.value.length);
  }
  return sideways && element instanceof HTMLInputElement && !withoutCaret.includes(element.type);
}

/** The control that an arrow key leads to from another one. */
export function dpadTargetInDirection(from: Element, key: ArrowKey): HTMLElement | undefined {
  const others = dpadCandidates().filter((element) => !element.contains(from) && !from.contains(element));
  const candidates = others.map((element) => ({
    element,
    box: element.getBoundingClientRect(),
    aside: element.dataset.dpadAside !== undefined,
  }));
  return pickInDirection(from.getBoundingClientRect(), key, candidates)?.element;
}
