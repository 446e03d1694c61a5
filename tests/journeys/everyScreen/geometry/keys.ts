import {
  holdersOf,
  isShown,
  isToast,
  moverOf,
  nameOf,
  scrollersOf,
  scrollTo,
  seenPart,
  styleOf,
  windowRect,
  withoutMoving,
} from './layout';
import { isWithin, middleOf, overlappingPairs, type Rect, widthOf } from './rects';

const ticks = 'input[type=checkbox], input[type=radio], input[type=file]';
const roles = ['button', 'link', 'tab', 'switch', 'checkbox', 'radio', 'option', 'menuitem', 'slider'];
const pressable = `a[href], button, input, select, textarea, summary, ${roles.map((role) => `[role=${role}]`)}`;

interface PressableKey {
  element: Element;
  rect: Rect;
}

/** The label around a tick box or a file field takes the tap for it. */
const keyOf = (element: Element) => (element.matches(ticks) && element.closest('label')) || element;

/** The key that a tap on an element presses. */
function pressedAt(x: number, y: number): Element | null {
  const hit = document.elementFromPoint(x, y);
  const key = hit?.closest(`${pressable}, label`);
  if (key instanceof HTMLLabelElement) return key.control && keyOf(key.control);
  return key ? keyOf(key) : null;
}

/** A key in several lines of text is hit on its first one. */
function rectOf(element: Element): Rect {
  const [first] = element.getClientRects();
  return first && styleOf(element).display === 'inline' ? first : element.getBoundingClientRect();
}

export function shownKeys(root: Element): PressableKey[] {
  const elements = new Set([...root.querySelectorAll(pressable)].map(keyOf));
  return [...elements]
    .filter((element) => isShown(element) && styleOf(element).pointerEvents !== 'none')
    .map((element) => ({ element, rect: rectOf(element) }));
}

/** Keys that lie on each other wherever the user scrolls. */
export function overlappingKeys(keys: PressableKey[]): string[] {
  const seen = keys.map(({ element, rect }) => ({ element, rect: seenPart(element, rect) }));
  return overlappingPairs(seen, 6)
    .filter(([one, other]) => !isWithin(one.rect, other.rect) && !isWithin(other.rect, one.rect))
    .filter(([one, other]) => moverOf(one.element) === moverOf(other.element))
    .map(([one, other]) => `${nameOf(one.element)} and ${nameOf(other.element)} overlap`);
}

/** The arrow over the end of a strip of keys goes once that end is reached. */
const isArrowOver = (cover: Element, key: Element) =>
  cover.matches('[aria-hidden=true][tabindex="-1"]') && cover.parentElement?.contains(key);

/** For some seconds, a note may lie over what scrolls. */
const isNoteOver = (cover: Element, key: Element) => isToast(cover) && scrollersOf(key).length > 0;

const isPartOf = (inner: Element | null, outer: Element) => inner !== null && outer.contains(inner);

/** A row that is itself a key may hold smaller keys. */
function isOnRow(inner: Element, row: Element): boolean {
  const [small, large] = [inner.getBoundingClientRect(), row.getBoundingClientRect()];
  return isWithin(small, large) && widthOf(large) > 2 * widthOf(small);
}

/** What lies on the middle of a key instead of it. */
function coverOf(key: Element): Element | null {
  const { x, y } = middleOf(rectOf(key));
  const pressed = pressedAt(x, y);
  if (isPartOf(pressed, key)) return null;
  const cover = pressed ?? document.elementFromPoint(x, y) ?? document.body;
  const isAllowed = [isPartOf, isOnRow, isArrowOver, isNoteOver].some((allows) => allows(cover, key));
  return isAllowed ? null : cover;
}

/** Where to look for a key in what scrolls it: a floating key or a high footer may cover some of it. */
const heights = Array.from({ length: 31 }, (_, step) => (step + 1) / 32);

const areaOf = (element: Element) => element.clientWidth * element.clientHeight;

/** Scrolls the key to where a tap hits it, or returns the smallest of what lies over it elsewhere. */
function findCover(key: Element): Element | null {
  let cover = coverOf(key);
  if (!cover || scrollersOf(key).length === 0) return cover;
  scrollTo(key, 0.5);
  for (const height of heights) {
    const next = coverOf(key);
    if (!next) return null;
    if (areaOf(next) < areaOf(cover)) cover = next;
    scrollTo(key, height);
  }
  return cover;
}

/** How far from the middle of a key a tap still hits it, up to the size that is enough. */
function reachOf(key: Element, enough: number, across: number, down: number): number {
  const { x, y } = middleOf(rectOf(key));
  let reach = 0;
  while (reach < enough && isPartOf(pressedAt(x + across * (reach + 1), y + down * (reach + 1)), key)) reach += 1;
  return reach;
}

/** Where a tap hits a key, invisible edges included. */
function tapSize(key: Element, enough: number): { width: number; height: number } {
  const { width, height } = key.getBoundingClientRect();
  const reach = (across: number, down: number) => reachOf(key, enough, across, down);
  return {
    width: width >= enough ? width : 1 + reach(-1, 0) + reach(1, 0),
    height: height >= enough ? height : 1 + reach(0, -1) + reach(0, 1),
  };
}

/** A link or a key among the words of a sentence is as high as its line. */
function isAmongWords(key: Element): boolean {
  if (!styleOf(key).display.startsWith('inline')) return false;
  const block = holdersOf(key).find((holder) => !styleOf(holder).display.startsWith('inline'));
  return [...(block?.childNodes ?? [])].some((node) => node.nodeType === Node.TEXT_NODE && node.textContent?.trim());
}

const needsNoSize = 'textarea, input:not([type=checkbox], [type=radio], [type=button], [type=submit]), [role=slider]';
const sharedLine = 30;

/** On the two lines of a row, each key has its own line. */
function sharesRow(key: Element, height: number): boolean {
  const { x, y } = middleOf(rectOf(key));
  const above = pressedAt(x, y - reachOf(key, height, 0, -1) - 2);
  const below = pressedAt(x, y + reachOf(key, height, 0, 1) + 2);
  return height >= sharedLine - 1 && [above, below].some((next) => next && next !== key);
}

/** Where the invisible edges of two keys meet, each may lose a pixel or two. */
const slack = 2;

function sizeFault(key: Element): string[] {
  if (key.matches(needsNoSize) || isAmongWords(key)) return [];
  const enough = matchMedia('(pointer: coarse)').matches ? 40 : 24;
  const isEnough = () => {
    const { width, height } = tapSize(key, enough);
    return width >= enough - slack && (height >= enough - slack || sharesRow(key, height));
  };
  // A part of it may lie under a bar.
  const isEnoughAt = (height: number) => {
    scrollTo(key, height);
    return isEnough();
  };
  if (isEnough() || [0.7, 0.3, 0.5].some(isEnoughAt)) return [];
  const { width, height } = tapSize(key, enough);
  return [`${nameOf(key)} is only ${Math.round(width)} × ${Math.round(height)} px`];
}

/** Keys that a tap on their middle doesn't press, and those that are too small for it. */
export function hardToPress(keys: PressableKey[]): string[] {
  const covered = new Map<string, string[]>();
  const faults = keys.flatMap(({ element }) =>
    withoutMoving(scrollersOf(element), () => {
      const cover = findCover(element);
      if (!cover) return sizeFault(element);
      const { x, y } = middleOf(rectOf(element));
      if (!isWithin({ left: x, right: x, top: y, bottom: y }, windowRect())) {
        return [`${nameOf(element)} is outside the window`];
      }
      const name = nameOf(cover);
      covered.set(name, [...(covered.get(name) ?? []), nameOf(element)]);
      return [];
    }),
  );
  return [...faults, ...[...covered].map(([cover, under]) => `${cover} lies over ${under.join(', ')}`)];
}
