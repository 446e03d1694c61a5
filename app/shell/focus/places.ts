import { dpadLayer } from '~/shell/dpad/targets';
import { pageSelector } from '~/shell/pageSelectors';

/** An element with the siblings that it had while it was in the page. */
interface Branch {
  node: Element;
  parent: Element;
  siblings: Element[];
}

/** Where a control stands. Taken while it is in the page, to find what to focus once it is gone. */
export interface Place {
  element: HTMLElement;
  box: DOMRect;
  /** The control and all elements around it, from the inside out. */
  branches: Branch[];
}

/** Something that took the focus when it opened, and where the focus was before. */
export interface Opening {
  from: Place;
  into: Element;
  /** An overlay or a mode of the whole page: whatever replaces it, the focus goes back. */
  returns: boolean;
}

export function placeOf(element: HTMLElement): Place {
  const branches: Branch[] = [];
  for (let node: Element = element; node.parentElement; node = node.parentElement) {
    branches.push({ node, parent: node.parentElement, siblings: [...node.parentElement.children] });
  }
  return { element, box: element.getBoundingClientRect(), branches };
}

/** One of several alike. When it goes, the next one takes its place. */
const row = 'li, tr, article, .ui-row';
/** Without text fields, which would bring up the keyboard, and without what the next press must not do unread. */
const harmless = `:is(a[href], button, summary, [type="checkbox"]):not(.danger, ${pageSelector.grantKeys} *)`;
/** Skips off-screen content, which the browser would otherwise have to lay out. */
const near = { contentVisibilityAuto: true, visibilityProperty: true };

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

/** What may take the focus of another control. A question that is open offers its safe answer. */
function successors(boxes: Element[]): HTMLElement[] {
  const layer = dpadLayer();
  const found = boxes
    .flatMap((box) => all(box, harmless))
    .filter((one) => layer.contains(one) && one.checkVisibility(near));
  const cancel = found.find((control) => control.closest('[role="alertdialog"]'));
  return cancel ? [cancel] : found;
}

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
export function isNewAt({ branches }: Place, element: Element): boolean {
  const around = branches.find(({ parent }) => parent.contains(element));
  return around !== undefined && !around.siblings.some((one) => one.contains(element));
}

/**
 * What to focus in place of a control: itself while it is there, or else what was drawn anew, what opened the part of
 * the page that is gone with it, the row that took its place, or the nearest control.
 */
export function successorOf(place: Place, openings: Opening[]): HTMLElement | undefined {
  const { element, box, branches } = place;
  if (canHaveFocus(element)) return element;
  const gone = branches.findLast(({ node }) => !node.isConnected);
  const { added, around } = gone ? remainsOf(gone) : { added: [], around: [] };
  const inPlace = successors(added);
  if (gone) {
    const entered = openings.filter(
      ({ from, into }) => gone.node.contains(into) && !from.branches.some(({ node }) => node === gone.node),
    );
    const opening = entered.findLast(({ returns }) => returns) ?? entered.at(-1);
    const isRow = gone.node.matches(row);
    const again = isRow || opening?.returns ? undefined : drawnAnew(element, gone.node, added);
    if (again) return again;

    const opener = opening && successorOf(opening.from, openings.slice(0, openings.indexOf(opening)));
    // What opened may go on with another step, which has the focus next.
    if (opener && (opening.returns || !inPlace.length || added.some((one) => one.contains(opener)))) return opener;
    if (isRow) {
      const rows = [...added, ...around.filter((one) => isAlike(one, gone.node))];
      const main = rows.flatMap((one) => successors([one]).slice(0, 1))[0];
      if (main) return main;
    }
  }
  // Where there is nothing to press: the title of a new page, and a conversation, whose next key may send something.
  const title = ['h1', 'main'].flatMap((one) => added.flatMap((box) => all(box, one)))[0];
  if (title) return title;
  const log = branches.find(({ parent }) => parent.isConnected && parent.matches('[role="log"]'));
  if (log) return log.parent.closest<HTMLElement>(pageSelector.viewport) ?? undefined;
  if (inPlace.length) return nearest(box, inPlace);
  for (const { parent } of branches) {
    const found = parent.isConnected ? successors([parent]) : [];
    if (found.length) return nearest(box, found);
  }
  return undefined;
}
