import { boxIfDrawn } from '~/lib/dom/layout';

/** What stays where it is on the screen for a while, whatever changes around it, and wherever the view itself begins. */
export interface KeptPlace {
  /** The scroll position that shows it where it belongs. */
  top(): number;
  /** The user has moved the view by some px. Returns false if their own place counts from now on. */
  moved(by: number): boolean;
}

/** Where an element of a conversation is. The browser gives rows that it skips no places, so it lays them out first. */
export function laidOutBox(element: Element): DOMRect {
  const drawn = boxIfDrawn(element);
  if (drawn) return drawn;
  element.closest<HTMLElement>('.msg-group')?.style.setProperty('content-visibility', 'visible');
  return element.getBoundingClientRect();
}

/** A line of a row's text, as the number of letters before it. It stays the same line in another size of text. */
type Line = number | undefined;

/** What the user has unfolded, such as an agent's steps. */
const unfolded = '.fold-body';

/** Keys and the lines of an agent's steps come and go above what is read, so their letters don't count. */
const isKey = (node: Node) => node instanceof HTMLButtonElement && !node.closest(unfolded);

/** The first text that reaches below `y`. An element may reach there with nothing but its padding. */
function textBelow(element: Element, y: number): Text | undefined {
  for (const node of element.childNodes) {
    if (node instanceof Text && node.data.trim() !== '' && rectOf(node).bottom > y) return node;
    if (!(node instanceof Element) || isKey(node)) continue;
    if (node.getClientRects().length > 0 && node.getBoundingClientRect().bottom > y) {
      const text = textBelow(node, y);
      if (text) return text;
    }
  }
  return undefined;
}

function rectOf(text: Text, from = 0, to = text.length): DOMRect {
  const range = document.createRange();
  range.setStart(text, from);
  range.setEnd(text, to);
  return range.getBoundingClientRect();
}

interface Letter {
  text: Text;
  at: number;
}

const topOfLetter = ({ text, at }: Letter): number => rectOf(text, at, at + 1).top;

/** The first letter of a text that reaches below `y`. */
function letterAt(text: Text, y: number): number {
  let [first, last] = [0, Math.max(0, text.length - 1)];
  while (first < last) {
    const middle = Math.floor((first + last) / 2);
    if (rectOf(text, 0, middle + 1).bottom > y) last = middle;
    else first = middle + 1;
  }
  return first;
}

/** The texts of a row as it is when the conversation opens again, with everything folded. */
const textsOf = (row: Element) =>
  document.createTreeWalker(row, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, (node) => {
    if (node instanceof Text) return NodeFilter.FILTER_ACCEPT;
    return isKey(node) || (node as Element).matches(unfolded) ? NodeFilter.FILTER_REJECT : NodeFilter.FILTER_SKIP;
  });

/** The line that a letter of a row is in. For one that the user has unfolded, it is the line below that, or else above it. */
function lineOf(row: Element, { text, at }: Letter): number {
  const fold = text.parentElement?.closest(unfolded);
  const walker = textsOf(row);
  let before = 0;
  while (walker.nextNode()) {
    if (walker.currentNode === text) return before + at;
    if (fold && fold.compareDocumentPosition(walker.currentNode) & Node.DOCUMENT_POSITION_FOLLOWING) return before;
    before += (walker.currentNode as Text).length;
  }
  return Math.max(0, before - 1);
}

export function firstRowInSight(view: HTMLElement): Element | undefined {
  const { top, bottom } = view.getBoundingClientRect();
  // The browser keeps this list. A query would search all rows at every scroll.
  const groups = [...view.getElementsByClassName('msg-group')];
  const first = groups.findIndex((one) => one.getBoundingClientRect().bottom > top);
  if (first < 0) return undefined;
  const rows = groups.slice(first, first + 2).flatMap((group) => [...group.children]);
  const isInSight = (box: DOMRect | undefined) => box !== undefined && box.bottom > top && box.top < bottom;
  // Firefox draws a group only as it comes into sight. To lay it out before that would move what is below it.
  return rows.find((row) => isInSight(boxIfDrawn(row))) ?? rows.find((row) => laidOutBox(row).bottom > top);
}

export interface PlaceInSight {
  row: Element;
  /** The line that is there, if the row itself begins further up. */
  line: Line;
  /** Its first letter. The text before it may change, and so may its element. */
  letter?: Letter;
  /** Where it begins on the screen. */
  y: number;
}

/**
 * What is at the top of the view; undefined before the first rows come. The letter `before` still stands for its line, however
 * that wraps by now: a phone that is turned back shows the same line again.
 */
export function topInSight(view: HTMLElement, before?: Letter): PlaceInSight | undefined {
  const { top } = view.getBoundingClientRect();
  const row = firstRowInSight(view);
  if (!row) return undefined;
  if (laidOutBox(row).top >= top) return { row, line: undefined, y: laidOutBox(row).top };
  const text = textBelow(row, top);
  const first = text && { text, at: letterAt(text, top) };
  if (first) {
    const y = topOfLetter(first);
    const isSame = before?.text === text && before.at < text.length && topOfLetter(before) === y;
    const letter = isSame ? before : first;
    return { row, line: lineOf(row, letter), letter, y };
  }
  // Below its last line, a row has only its keys.
  const next = row.nextElementSibling ?? row.parentElement?.nextElementSibling?.firstElementChild ?? row;
  return { row: next, line: undefined, y: laidOutBox(next).top };
}

/** Where a row begins on the screen, or a line of it. */
export function topOfLine(row: Element, line: Line): number {
  const { top } = laidOutBox(row);
  if (line === undefined) return top;
  const walker = textsOf(row);
  let left = line;
  while (walker.nextNode()) {
    const text = walker.currentNode as Text;
    if (left < text.length) return topOfLetter({ text, at: left });
    left -= text.length;
  }
  return top;
}

/** Where it begins on the screen now. */
export const topOfPlace = ({ row, line, letter }: PlaceInSight): number =>
  letter?.text.isConnected && letter.at < letter.text.length ? topOfLetter(letter) : topOfLine(row, line);

/** What the user has pressed, while it opens or closes. */
export class PressedElement implements KeptPlace {
  private readonly y: number;

  constructor(
    private readonly view: HTMLElement,
    private readonly element: Element,
  ) {
    this.y = laidOutBox(element).top;
  }

  top(): number {
    const { view, element, y } = this;
    return element.isConnected ? view.scrollTop + laidOutBox(element).top - y : view.scrollTop;
  }

  moved = () => false;
}

/** The line at the top of the view, whatever changes around it. Before the first rows come, it is the conversation's end. */
export class RowsInSight implements KeptPlace {
  /** The user has moved on meanwhile. */
  isLeft = false;
  private place: PlaceInSight | undefined;

  constructor(private readonly view: HTMLElement) {
    this.place = topInSight(view);
  }

  top(): number {
    const { view, place } = this;
    if (!place?.row.isConnected) return view.scrollHeight;
    return view.scrollTop + topOfPlace(place) - place.y;
  }

  moved(by: number): boolean {
    this.isLeft = true;
    if (this.place) this.place.y -= by;
    // The user sees other rows now. Only if some were added in the same moment, the old one tells where they belong.
    if (!this.place || Math.abs(this.top() - this.view.scrollTop) < 1) this.place = topInSight(this.view);
    return true;
  }
}
