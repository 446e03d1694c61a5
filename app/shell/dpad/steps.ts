import type { Box } from '~/lib/dom/layout';
import { pageSelector } from '~/shell/pageSelectors';
import { type ArrowKey, type Candidate, isBeside, pickInDirection } from './direction';
import { edgeInSight, isNear } from './scrolling';
import {
  areaOf,
  canScroll,
  closest,
  dpadCandidates,
  dpadLayer,
  isBar,
  isInView,
  isOpenToView,
  isScroller,
  scrollsSideways,
  type UpOrDown,
} from './targets';

/** What an arrow key does: it moves the focus to a control, or scrolls a box. */
interface Step {
  target?: HTMLElement;
  scroller?: Element;
}

interface Control extends Candidate {
  element: HTMLElement;
}

const isInCorner = (element: Element) => element.closest(pageSelector.cornerKeys) !== null;

/** Where a control shows: of a list or a conversation that scrolls inside `outer`, only a part is in sight. */
function shownBox(control: Element, outer: Element): DOMRect | undefined {
  const box = areaOf(control).getBoundingClientRect();
  const scroller = closest(control.parentElement, outer, isScroller);
  if (scroller === outer) return box;
  const view = scroller.getBoundingClientRect();
  const [top, bottom] = [Math.max(box.top, view.top), Math.min(box.bottom, view.bottom)];
  return top < bottom ? new DOMRect(box.x, top, box.width, bottom - top) : undefined;
}

/** Part of a text, or of a conversation, where everything stands below each other. */
const isInText = (element: Element) =>
  getComputedStyle(element).display === 'inline' || element.closest(pageSelector.message) !== null;

/**
 * The row of a list whose title can be pressed anywhere in it. Rows with a key under their title don't count: from the title,
 * Down would lead to that key first, and not to the next row.
 */
function rowOf(title: Element): Element | undefined {
  const { position, inset } = getComputedStyle(title, '::after');
  if (position !== 'absolute' || inset !== '0px') return undefined;
  const row = closest(title, document.documentElement, (one) => getComputedStyle(one).position !== 'static');
  const { bottom } = title.getBoundingClientRect();
  const isUnder = (key: Element) => key.getBoundingClientRect().top >= bottom;
  return row === title || [...row.querySelectorAll('a, button')].some(isUnder) ? undefined : row;
}

/** With `byRow`, the title of a row is found anywhere in that, but only above `end`, where a bar begins. */
function placed(elements: HTMLElement[], outer: Element, byRow = false, end = Number.POSITIVE_INFINITY): Control[] {
  // From a player's position, Down leads to Pause.
  const isOnSeekLine = document.activeElement?.matches(pageSelector.seekLine);
  const mainKeys = isOnSeekLine ? `${pageSelector.mainKey}, ${pageSelector.playerMainKey}` : pageSelector.mainKey;
  return elements.flatMap((element) => {
    const row = byRow ? rowOf(element) : undefined;
    const box = shownBox(row ?? element, outer);
    if (!box) return [];
    if (row) box.height = Math.min(box.height, Math.max(0, end - box.top));
    const aside = element.dataset.dpadAside !== undefined;
    const isMain = row !== undefined || element.matches(mainKeys);
    return { element, box, aside, isMain, inText: isInText(element), inCorner: isInCorner(element) };
  });
}

/** What scrolls in the middle of a layer, if it lies in an arrow's direction. */
function scrollerBeyond(from: Box, key: UpOrDown, layer: Element): Element | undefined {
  const middle = document.elementFromPoint(window.innerWidth / 2, window.innerHeight / 2);
  const scroller = closest(middle, layer, (one) => canScroll(one, key));
  return pickInDirection(from, key, [{ scroller, box: scroller.getBoundingClientRect() }])?.scroller;
}

/** A long question can cover a conversation, except for less than this, in px. */
const leastRoom = 24;
const covers = (bar: Element, outer: Element) => outer.clientHeight - bar.clientHeight < leastRoom;

/** Whether an element comes between two others in the document. */
const isBetween = (element: Element, one: Element, other: Element) =>
  (one.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) ===
  (element.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING);

/** The first control inside a table that has the focus, coming from the side that an arrow key leaves behind. */
function pickInside(from: Element, key: UpOrDown, all: HTMLElement[]): HTMLElement | undefined {
  const inside = all.filter((element) => from.contains(element) && isInView(element));
  const { x, width, top, bottom } = from.getBoundingClientRect();
  const edge = new DOMRect(x, key === 'ArrowUp' ? bottom : top, width, 0);
  return pickInDirection(edge, key, placed(inside, from))?.element;
}

/**
 * Up and Down go from the inside out: first through the content around the control as far as it scrolls, then to the
 * bars over it, and then on in the same way to what is around both.
 */
function stepUpOrDown(from: Element, key: UpOrDown, all: HTMLElement[]): Step {
  const layer = dpadLayer();
  let box = areaOf(from).getBoundingClientRect();

  /** Up and Down come to a list by its titles. Inside its rows, they keep to the column of keys that they are in. */
  const entersRows = ![from, ...all].some((title) => rowOf(title)?.contains(from));

  /** The next control of a box, past the bars that lie over its content without having their own place in between. */
  const pickContent = (among: Control[], inside: Element): HTMLElement | undefined => {
    const next = pickInDirection(box, key, among)?.element;
    const bar = next && closest(next, inside, isBar);
    if (!bar || bar === inside) return next;
    const others = among.filter((one) => !bar.contains(one.element) && !isBeside(box, one.box));
    const beyond = pickContent(others, inside);
    return beyond && isBetween(bar, from, beyond) ? next : beyond;
  };

  /** A conversation that is too short to scroll comes before the bars over it, too. */
  const holdsContent = (one: Element) => isBar(one) || isScroller(one) || one.matches(pageSelector.viewport);

  // The keys in a corner stand below each other, each in a bar of its own.
  const inCorner = isInCorner(from) && pickInDirection(box, key, placed(all.filter(isInCorner), layer));
  if (inCorner) return { target: inCorner.element };

  for (let at = from; at !== layer; ) {
    const outer = closest(at.parentElement, layer, holdsContent);
    const leavesBar = isBar(at);
    if (leavesBar && isScroller(outer) && covers(at, outer)) {
      at = outer;
      continue;
    }
    if (leavesBar || (outer !== layer && isBar(outer))) {
      // What is beside or under it is not in the arrow's direction.
      const { top, bottom } = areaOf(at).getBoundingClientRect();
      box = new DOMRect(box.x, key === 'ArrowUp' ? top : bottom, box.width, 0);
    }
    const others = placed(
      all.filter((element) => outer.contains(element) && !at.contains(element)),
      outer,
      entersRows,
      leavesBar && key === 'ArrowUp' ? box.top : undefined,
    );
    const content = leavesBar ? others.filter(({ element }) => isInView(element)) : others;
    const target = pickContent(content, outer);
    const scrolls = canScroll(outer, key);
    if (target && (!scrolls || isNear(target, outer))) return { target };
    const scroller = outer === layer && !scrolls ? scrollerBeyond(box, key, layer) : outer;
    if (scroller && canScroll(scroller, key)) return { scroller };
    // The control itself may have been scrolled out of sight, but not a bar.
    if (isScroller(outer) && !leavesBar) box = new DOMRect(box.x, edgeInSight(outer, key), box.width, 0);
    const over = pickInDirection(box, key, others);
    if (over) return { target: over.element };
    at = outer;
  }
  return {};
}

/** The horizontally scrolling row around an element; its items are reachable even when scrolled out of view. */
function rowAround(element: Element): Element | undefined {
  for (let at = element.parentElement; at; at = at.parentElement) {
    if (scrollsSideways(at)) return at;
  }
  return undefined;
}

/** Where Left or Right left the page for the corner keys, which may be far from any row. The opposite leads back. */
let beforeCorner: { element: HTMLElement; back: ArrowKey } | undefined;

function stepAside(from: Element, key: ArrowKey, all: HTMLElement[]): Step {
  const entry = beforeCorner;
  if (entry?.back === key && isInCorner(from) && all.includes(entry.element)) return { target: entry.element };

  const layer = dpadLayer();
  const row = rowAround(from);
  const box = shownBox(from, layer) ?? from.getBoundingClientRect();
  const pick = (among: HTMLElement[]) => pickInDirection(box, key, placed(among, layer))?.element;
  // Content under a bar is skipped.
  const target = pick(all.filter((element) => row?.contains(element))) ?? pick(all.filter(isOpenToView));
  if (target && isInCorner(target) && !isInCorner(from) && from instanceof HTMLElement) {
    beforeCorner = { element: from, back: key === 'ArrowLeft' ? 'ArrowRight' : 'ArrowLeft' };
  }
  return { target };
}

/** What an arrow key does while a control has the focus. */
export function dpadStep(from: Element, key: ArrowKey): Step {
  const all = dpadCandidates().filter((element) => !element.contains(from));
  const others = all.filter((element) => !from.contains(element));
  if (key === 'ArrowLeft' || key === 'ArrowRight') return stepAside(from, key, others);
  const inside = from.matches('a, button, summary') ? undefined : pickInside(from, key, all);
  return inside ? { target: inside } : stepUpOrDown(from, key, others);
}
