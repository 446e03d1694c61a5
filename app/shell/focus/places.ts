import { isInView } from '~/shell/dpad/targets';
import { pageSelector } from '~/shell/pageSelectors';

/** An element with the siblings that it had while it was in the page. */
interface Branch {
  node: Element;
  parent: Element;
  siblings: Element[];
}

/** Where a control stands. Taken while it is in the page, to find what to focus once it is gone. */
export interface FocusPlace {
  element: HTMLElement;
  box: DOMRect;
  /** The control and all elements around it, from the inside out. */
  branches: Branch[];
}

/** Something that took the focus when it opened, and where the focus was before. */
export interface Opening {
  from: FocusPlace;
  into: Element;
  /** An overlay or a mode of the whole page: whatever replaces it, the focus goes back. */
  returns: boolean;
}

export function placeOf(element: HTMLElement): FocusPlace {
  const branches: Branch[] = [];
  for (let node: Element = element; node.parentElement; node = node.parentElement) {
    branches.push({ node, parent: node.parentElement, siblings: [...node.parentElement.children] });
  }
  return { element, box: element.getBoundingClientRect(), branches };
}

/** One of several alike. When it goes, the next one takes its place. */
const row = 'li, tr, article, .ui-row';
const control = 'a[href], button, input, select, textarea, summary';
/** What only opens or ticks something. The next row's may have the focus after it. */
const repeatable = ':is(a[href], summary, [aria-expanded], [aria-haspopup], [aria-checked], [type="checkbox"])';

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

const all = (box: Element, selector: string): HTMLElement[] =>
  [box, ...box.querySelectorAll(selector)].filter(
    (element) => element instanceof HTMLElement && element.matches(selector) && canHaveFocus(element),
  ) as HTMLElement[];

function nameOf(control: HTMLElement): string {
  const label = 'labels' in control ? (control as HTMLInputElement).labels?.[0] : undefined;
  return control.ariaLabel || (label ?? control).textContent.trim();
}

/** Whether a control does what another one did, which was drawn anew. */
const isSame = (one: HTMLElement, other: HTMLElement) =>
  one.tagName === other.tagName && one.dataset.testid === other.dataset.testid && nameOf(one) === nameOf(other);

/** The control that does what one in a part of the page did, if that part was drawn anew with the same controls. */
function drawnAnew(control: HTMLElement, gone: Element, added: Element[]): HTMLElement | undefined {
  const inGone = [...gone.querySelectorAll<HTMLElement>(control.tagName)].filter((one) => isSame(one, control));
  const before = inGone.includes(control) ? inGone : [control];
  const now = added.flatMap((one) => all(one, control.tagName)).filter((one) => isSame(one, control));
  const again = now.length === before.length ? now[before.indexOf(control)] : undefined;
  return again?.closest(pageSelector.grantKeys) ? undefined : again;
}

/** The link of a row that has moved to another place in sight. */
function movedLink(link: HTMLElement): HTMLElement | undefined {
  const href = link.getAttribute('href');
  const now = href ? document.querySelectorAll<HTMLElement>(`main a[href="${CSS.escape(href)}"]`) : [];
  return [...now].find((one) => isSame(one, link) && canHaveFocus(one) && isInView(one));
}

const isAlike = (one: Element, other: Element) =>
  one.tagName === other.tagName && one.classList[0] === other.classList[0];

/** What stands at the place of an element that is gone, and what stands around it. */
function remainsOf({ node, parent, siblings }: Branch) {
  const at = siblings.indexOf(node);
  const isStill = (one: Element) => one.parentElement === parent;
  const before = siblings.slice(0, at).filter(isStill).reverse();
  const after = siblings.slice(at + 1).filter(isStill);
  const now = [...parent.children];
  const [start, end] = [before[0] ? now.indexOf(before[0]) + 1 : 0, after[0] ? now.indexOf(after[0]) : now.length];
  return { added: now.slice(start, end), around: [...after, ...before] };
}

/** Whether an element came into the page after a control had the focus at its place. */
export function isNewAt({ branches }: FocusPlace, element: Element): boolean {
  const around = branches.find(({ parent }) => parent.contains(element));
  return around !== undefined && !around.siblings.some((one) => one.contains(element));
}

/** How the focus came into a part of the page that is gone. */
function openingOf(gone: Element, openings: Opening[]): Opening | undefined {
  const entered = openings.filter(
    ({ from, into }) => gone.contains(into) && !from.branches.some(({ node }) => node === gone),
  );
  return entered.findLast(({ returns }) => returns) ?? entered.at(-1);
}

/** What opened the part of the page that is gone, unless that goes on with another step. */
function openerOf(opening: Opening, added: Element[], openings: Opening[]): HTMLElement | undefined {
  const opener = successorOf(opening.from, openings.slice(0, openings.indexOf(opening)));
  const isAround = added.some((one) => opener && one.contains(opener));
  const goesOn = !isAround && added.some((one) => all(one, control).length);
  return opening.returns || !goesOn ? opener : undefined;
}

/** The control of another row that does there what one did in its own; otherwise that row itself. */
const inRow = (element: HTMLElement, next: HTMLElement): HTMLElement =>
  (element.matches(repeatable) && all(next, repeatable).find((one) => isAlike(one, element))) || next;

/** Whether an element can have the focus without being a control: a press there does nothing. */
const isPlace = (element: Element): element is HTMLElement =>
  element instanceof HTMLElement &&
  element.matches(`body :not(${control})`) &&
  element.offsetWidth * element.offsetHeight > 0 &&
  canHaveFocus(element);

/**
 * What to focus in place of a control, so that the next press does the same or nothing: itself while it is there or was
 * drawn anew, what opened the part of the page that is gone with it, the next row, or else no control but the place
 * where it was. The arrow keys and Tab go on from there. Without a press of the user's, the next row's control isn't
 * focused either: they may be about to press the one that has gone.
 */
export function successorOf(
  { element, branches }: FocusPlace,
  openings: Opening[],
  byPress = true,
): HTMLElement | undefined {
  if (canHaveFocus(element)) return element;
  const gone = branches.findLast(({ node }) => !node.isConnected);
  const { added, around } = gone ? remainsOf(gone) : { added: [], around: [] };
  if (gone) {
    const isRow = gone.node.matches(row);
    const opening = openingOf(gone.node, openings);
    // Another overlay may have the same keys, but they do something else.
    const again = !opening?.returns && (isRow ? movedLink(element) : drawnAnew(element, gone.node, added));
    const next = again || (opening && openerOf(opening, added, openings));
    if (next) return next;
    const nextRow = isRow && [...added, ...around].filter((one) => isAlike(one, gone.node)).find(isPlace);
    if (nextRow) return byPress ? inRow(element, nextRow) : nextRow;
  }
  const title = added.flatMap((one) => all(one, 'h1'))[0];
  return title ?? [...added, ...branches.map(({ parent }) => parent)].find(isPlace);
}
