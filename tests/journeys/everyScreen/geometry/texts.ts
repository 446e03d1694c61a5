/*
 * Turns the text nodes below a root into rectangles, one for each line, and judges from these
 * whether texts can be read: whether they overlap, lie under a key, are cut off, leave their key
 * or break inside a word. The lists from `shownTexts`, one for each text node, go into the checks,
 * which answer with an empty list when they find nothing. Only `cutOffHints` starts from the root
 * itself, since a tree walk doesn't reach placeholders. The rectangles are window coordinates from
 * the moment of measuring, so scrolling in between makes them stale.
 */
import { type Cut, cutsOf, isShown, moverOf, nameOf, seenPart, styleOf } from './layout';
import { heightOf, isLargerThan, middleOf, overlappingPairs, type Rect, shared } from './rects';

/**
 * The node is kept so that a line can be measured again after scrolling. The rectangle is that of
 * the letters, not of the whole line.
 */
export interface Line {
  element: Element;
  node: Text;
  rect: Rect;
}

/** Letters fill two thirds of their line, so lines may touch. */
function lettersOf({ left, top, right, bottom }: Rect): Rect {
  // A line from 100 to 124 gives 4 px at each end and becomes 104 to 120.
  const spare = (bottom - top) / 6;
  return { left, top: top + spare, right, bottom: bottom - spare };
}

export function linesOf(node: Text): Line[] {
  const element = node.parentElement;
  const range = document.createRange();
  range.selectNodeContents(node);
  const rects = [...range.getClientRects()].filter(({ width }) => width > 1);
  return element ? rects.map((rect) => ({ element, node, rect: lettersOf(rect) })) : [];
}

/** The lines of all texts that are shown, text by text. */
export function shownTexts(root: Element): Line[][] {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  const texts: Line[][] = [];
  // One element can hold several text nodes, so its answer is kept. A stored `false` counts too,
  // because `??` passes over only null and undefined.
  const shown = new Map<Element, boolean>();
  while (walker.nextNode()) {
    const node = walker.currentNode as Text;
    const element = node.parentElement;
    if (!element || !node.data.trim() || element.closest('script, style, textarea, select, svg')) continue;
    const isElementShown = shown.get(element) ?? isShown(element);
    shown.set(element, isElementShown);
    if (isElementShown) texts.push(linesOf(node));
  }
  return texts.filter((lines) => lines.length > 0);
}

/**
 * An opaque `rgb(1, 2, 3)` ends just like a colour with an alpha, so the second test lets it in
 * again. `rgba(0, 0, 0, 0.5)` fails both.
 */
const isOpaque = (colour: string) => !/^transparent$|\/ 0?\.\d+\)|, 0?\.?\d+\)$/.test(colour) || /^rgb\(/.test(colour);

/** A ground that hides what lies under it. */
function hasGround(element: Element): boolean {
  const { backgroundColor, backgroundImage, opacity } = styleOf(element);
  if (element.matches('img, video, canvas, iframe')) return true;
  return Number(opacity) > 0.9 && (isOpaque(backgroundColor) || backgroundImage !== 'none');
}

const owns = (line: Line, element: Element) => element === line.element;

/** Whether the upper of two texts, or something between them, hides the lower one. */
function isHidden(one: Line, other: Line): boolean {
  const { x, y } = middleOf(shared(one.rect, other.rect));
  const stack = document.elementsFromPoint(x, y);
  // The stack runs from the top down, so the smaller index is the upper text. A text that isn't
  // hit there gives -1, which sorts first and counts as hidden.
  const places = [one, other].map((line) => stack.findIndex((element) => owns(line, element)));
  const [upper = -1, lower = -1] = places.toSorted((a, b) => a - b);
  if (upper < 0) return true;
  const lowest = stack[lower];
  // With the upper at 0 and the lower at 3, this asks elements 0 to 2. Those that contain the
  // lower one are left out, since their ground is painted behind it. Two texts of one element give
  // an empty slice, so neither hides the other.
  return stack.slice(upper, lower).some((element) => !(lowest && element.contains(lowest)) && hasGround(element));
}

/** Lets `elementsFromPoint` find also what lets taps through. */
function withEverythingHit<T>(run: () => T): T {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync('* { pointer-events: auto !important; }');
  document.adoptedStyleSheets.push(sheet);
  try {
    return run();
  } finally {
    // Runs after a failure too, or the rule would stay and change every later hit test.
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((one) => one !== sheet);
  }
}

export const wordsOf = ({ node }: Line) => `“${node.data.trim().replace(/\s+/g, ' ').slice(0, 40)}”`;

export function textOverText(texts: Line[][]): string[] {
  // Cut down to what can be seen first, so that parts clipped by a scroller don't count as printed
  // over something.
  const seen = texts.flat().map((line) => ({ ...line, rect: seenPart(line.element, line.rect) }));
  const pairs = overlappingPairs(seen, 3, 2).filter(([one, other]) => one.node !== other.node);
  if (pairs.length === 0) return [];
  return withEverythingHit(() => pairs.filter(([one, other]) => !isHidden(one, other))).map(
    ([one, other]) => `${wordsOf(one)} and ${wordsOf(other)} are printed over each other`,
  );
}

/** Texts that a key hides wherever the user scrolls. */
export function textsUnderKeys(texts: Line[][], keys: Element[]): string[] {
  const solid = keys.filter(hasGround).map((key) => ({ key, rect: seenPart(key, key.getBoundingClientRect()) }));
  return texts.flat().flatMap((line) => {
    const seen = seenPart(line.element, line.rect);
    // A key with another mover can be scrolled away from the text, so it doesn't count. The hit
    // test then makes sure that the key is on top in the middle of the part they share.
    const cover = solid.find(({ key, rect }) => {
      const part = shared(seen, rect);
      if (!isLargerThan(part, 6) || key.contains(line.element) || moverOf(key) !== moverOf(line.element)) return false;
      const { x, y } = middleOf(part);
      return key.contains(document.elementFromPoint(x, y));
    });
    return cover ? [`${nameOf(cover.key)} hides a part of ${wordsOf(line)}`] : [];
  });
}

/** The end of what is cut off shows “…” or fades. */
function showsItsEnd(element: Element, { by }: Cut): boolean {
  if (!by) return false;
  const { textOverflow, webkitLineClamp, maskImage } = styleOf(by);
  if (webkitLineClamp !== 'none' || maskImage !== 'none') return true;
  if (textOverflow !== 'ellipsis') return false;
  let inner: Element | null = element;
  // An ellipsis is drawn only for inline content of the box itself. A block in between ends the
  // climb before `by`, and the cut counts as unmarked.
  while (inner && inner !== by && styleOf(inner).display.startsWith('inline')) inner = inner.parentElement;
  return inner === by;
}

/** Sticks out sideways by a part of a letter, or up and down by a third of its height. */
const isCut = (line: Rect, box: Rect) =>
  line.left < box.left - 2 ||
  line.right > box.right + 2 ||
  Math.max(box.top - line.top, line.bottom - box.bottom) > heightOf(line) / 3;

const isPartlySeen = (lines: Line[], box: Rect) => lines.some(({ rect }) => isLargerThan(shared(rect, box), 2));

function cutFault(lines: Line[]): string[] {
  const [first] = lines;
  if (!first) return [];
  // The boxes come from the inside out, with the window last, and the first one that settles the
  // matter ends the loop. One element's boxes do for all lines, as they come from one text node.
  for (const cut of cutsOf(first.element)) {
    // What is wholly out of sight is folded away.
    if (!isPartlySeen(lines, cut.rect)) return [];
    if (!lines.some(({ rect }) => isCut(rect, cut.rect))) continue;
    if (showsItsEnd(first.element, cut)) return [];
    return [`${wordsOf(first)} is cut off by ${cut.by ? nameOf(cut.by) : 'the window'}`];
  }
  return [];
}

export const cutOffTexts = (texts: Line[][]): string[] => texts.flatMap(cutFault);

/** Texts that stick out of the key that they belong to. */
export const textsOutsideKeys = (texts: Line[][]): string[] =>
  texts.flatMap((lines) => {
    const [first] = lines;
    const key = first?.element.closest('button, [role=button], [role=tab]');
    if (!first || !key) return [];
    const box = key.getBoundingClientRect();
    // Only what is seen can stick out: what the key itself clips has no size left beyond its edge.
    const seen = lines.map((line) => seenPart(line.element, line.rect));
    return seen.some((rect) => isLargerThan(rect, 2) && isCut(rect, box))
      ? [`${wordsOf(first)} sticks out of its key`]
      : [];
  });

const measuring = document.createElement('canvas').getContext('2d');

/** How wide a text is in an element's letters. */
function textWidth(text: string, style: CSSStyleDeclaration): number {
  // Without a canvas context each hint measures 0, so none in a one-line field is reported.
  if (!measuring) return 0;
  measuring.font = `${style.fontStyle} ${style.fontWeight} ${style.fontSize} ${style.fontFamily}`;
  return measuring.measureText(text).width;
}

/** The hints of empty fields that don't fit into them. */
export const cutOffHints = (root: Element): string[] =>
  [...root.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>(':placeholder-shown')]
    .filter((field) => isShown(field) && field.placeholder.trim())
    .filter((field) => {
      const style = styleOf(field);
      // A hint in a text area wraps, so it overflows downwards and its height tells.
      if (field instanceof HTMLTextAreaElement) return field.scrollHeight > field.clientHeight + 2;
      // `clientWidth` includes the padding: 200 px with 12 on both sides leave 176 for the hint.
      const room = field.clientWidth - Number.parseFloat(style.paddingLeft) - Number.parseFloat(style.paddingRight);
      return style.textOverflow !== 'ellipsis' && textWidth(field.placeholder, style) > room + 1;
    })
    .map((field) => `the hint “${field.placeholder}” is cut off`);

/** Not those of Chinese and Japanese, which may break anywhere. */
const words = /(?:(?!\p{Script=Han}|\p{Script=Hiragana}|\p{Script=Katakana})[\p{L}\p{M}])+/gu;
/**
 * A mark counts only with something right after it: `notes.txt` is a path, `done.` is not.
 */
const isPath = (text: string) => /[/\\@_.:]\S/.test(text);

/** The words that stand on two lines without a hyphen. */
export function brokenWords(texts: Line[][]): string[] {
  const range = document.createRange();
  const isBroken = (node: Text, start: number, length: number) => {
    range.setStart(node, start);
    range.setEnd(node, start + length);
    const tops = [...range.getClientRects()].filter(({ width }) => width > 0).map(({ top }) => top);
    // Without any rectangle this is minus infinity, so the word counts as whole.
    return Math.max(...tops) - Math.min(...tops) > 4;
  };
  // Both offsets add up to a place in the node: in “see well-known”, the part starts at 4 and
  // “known” at 5 within it, so at 9. As the hyphen separates two words, a break after it isn't
  // reported.
  const brokenIn = ({ node }: Line) =>
    [...node.data.matchAll(/\S+/g)]
      .filter(([part]) => !isPath(part))
      .flatMap(({ 0: part, index }) =>
        [...part.matchAll(words)]
          .filter(({ 0: word, index: at }) => isBroken(node, index + at, word.length))
          .map(([word]) => word),
      );
  return texts.filter((lines) => lines.length > 1).flatMap(([first]) => (first ? brokenIn(first) : []));
}
