import { isInView } from '~/shell/dpad/targets';
import { pageSelector } from '~/shell/pageSelectors';

/** Where a control stands. Taken while it is in the page, to find what to focus once it is gone. */
export interface FocusPlace {
  element: HTMLElement;
  box: DOMRect;
  /** All elements around it, from the inside out. */
  around: Element[];
  /** The row that it is in, and those like it: the next ones first, then the ones before. */
  row: Element | null;
  otherRows: Element[];
  /** The section that the row is in, and the first row of the next one. */
  section: Element | null;
  nextSectionRow: Element | null;
  /** The title of its page. */
  title: string;
}

/** One of several alike. When it goes, the next one takes its place. */
const rowSelector = 'li, tr, article, .ui-row';
const control = 'a[href], button, input, select, textarea, summary';
/** What only opens or ticks something. The next row's may have the focus after it. */
const repeatable = ':is(a[href], summary, [aria-expanded], [aria-haspopup], [aria-checked], [type="checkbox"])';

const findTitle = () => document.querySelector('h1');

const isAlike = (one: Element, other: Element) =>
  one.tagName === other.tagName && one.classList[0] === other.classList[0];

/** The first row of the next section. A line may stand between the two. */
function firstRowAfter(section: Element | null): Element | null {
  let next = section?.nextElementSibling;
  while (next && !next.matches('section')) next = next.nextElementSibling;
  return next?.querySelector(rowSelector) ?? null;
}

export function placeOf(element: HTMLElement): FocusPlace {
  const around: Element[] = [];
  for (let box = element.parentElement; box; box = box.parentElement) around.push(box);
  const row = element.closest(rowSelector);
  const rows = [...(row?.parentElement?.children ?? [])];
  const at = row ? rows.indexOf(row) : 0;
  const otherRows = [...rows.slice(at + 1), ...rows.slice(0, at).reverse()].filter((one) => row && isAlike(one, row));
  const section = row?.closest('section') ?? null;
  return {
    element,
    box: element.getBoundingClientRect(),
    around,
    row,
    otherRows,
    section,
    nextSectionRow: firstRowAfter(section),
    title: findTitle()?.textContent ?? '',
  };
}

export const canHaveFocus = (element: Element): boolean =>
  element.isConnected &&
  !element.matches(':disabled, [inert] *, [aria-hidden="true"] *') &&
  element.checkVisibility({ visibilityProperty: true });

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

export function nearest(box: DOMRect, elements: HTMLElement[]): HTMLElement | undefined {
  const places = elements.map((element) => ({ element, away: distance(box, element.getBoundingClientRect()) }));
  return places.sort((one, other) => one.away - other.away)[0]?.element;
}

/** What a control says. Initials don't count, because a picture takes their place once it has loaded. */
function nameOf(control: HTMLElement): string {
  const shown = ('labels' in control && (control as HTMLInputElement).labels?.[0]) || control;
  const unread = [...shown.querySelectorAll('[aria-hidden="true"]')];
  return control.ariaLabel || unread.reduce((text, one) => text.replace(one.textContent, ''), shown.textContent).trim();
}

/** The only control in a part of the page that does what another one did. */
function drawnAnew(element: HTMLElement, box: Element | undefined): HTMLElement | undefined {
  const isSame = (one: HTMLElement) =>
    one.dataset.testid === element.dataset.testid &&
    one.getAttribute('href') === element.getAttribute('href') &&
    nameOf(one) === nameOf(element) &&
    canHaveFocus(one);
  const again = [...(box?.querySelectorAll<HTMLElement>(element.tagName) ?? [])].filter(isSame);
  return again.length === 1 && !again[0]?.closest(pageSelector.grantKeys) ? again[0] : undefined;
}

/** Whether an element can have the focus without being a control: a press there does nothing. */
const isPlace = (element: Element): element is HTMLElement =>
  element instanceof HTMLElement &&
  element.matches(`body :not(${control})`) &&
  element.offsetWidth * element.offsetHeight > 0 &&
  canHaveFocus(element);

/**
 * What to focus in place of a control, so that the next press does the same or nothing: itself while it is there or was
 * drawn anew, the next row, a new page's title, or else no control but the place where it was. The arrow keys and Tab go on
 * from there. Only after a press of the user's does the next row's control have the focus: otherwise they may be about to
 * press the one that has gone.
 */
export function successorOf(place: FocusPlace, byPress = true) {
  const { element, around, row, otherRows, section, nextSectionRow, title } = place;
  if (canHaveFocus(element)) return element;
  const isRowGone = row?.isConnected === false;
  const home = around.find((one) => one.isConnected);
  // Other rows have the same keys. Only a link tells which row it was in.
  const again = isRowGone && !element.matches('a') ? undefined : drawnAnew(element, isRowGone ? document.body : home);
  if (again && (!isRowGone || isInView(again))) return again;
  // The last row of a section may take that with it.
  const rows = section?.isConnected === false && nextSectionRow ? [nextSectionRow] : otherRows;
  const nextRow = isRowGone ? rows.find(isPlace) : undefined;
  if (nextRow) {
    const alike = byPress && element.matches(repeatable) ? nextRow.querySelectorAll<HTMLElement>(repeatable) : [];
    return [...alike].find((one) => isAlike(one, element) && canHaveFocus(one)) ?? nextRow;
  }
  const newTitle = findTitle();
  return newTitle && newTitle.textContent !== title ? newTitle : around.find(isPlace);
}
