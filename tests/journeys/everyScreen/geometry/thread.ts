/*
 * Checks each shown viewport for enough height to read in, and for a last line or a question's
 * first words that scrolling can bring into the clear. An open question takes the conversation's
 * place: its own height is measured, and the last line isn't tried. The lines passed in only pick
 * the text; `canBeRead` measures them again after each scroll and puts the scroller back
 * afterwards.
 */
import { pageSelector } from '~/shell/pageSelectors';
import { isShown, isToast, scrollElement, withoutMoving } from './layout';
import { heightOf, type Rect, shared } from './rects';
import { type Line, linesOf, wordsOf } from './texts';

const leastRoom = 48;
const lineStep = 16;

/** Nothing lasting lies over any part of the line. */
function isClear({ element, rect }: Line): boolean {
  const y = (rect.top + rect.bottom) / 2;
  // Five points across the line find a small thing that covers only one end. A hit on an ancestor
  // is fine, as it means that nothing else is on top there.
  return [0.02, 0.25, 0.5, 0.75, 0.98].every((share) => {
    const hit = document.elementFromPoint(rect.left + (rect.right - rect.left) * share, y);
    return hit !== null && (element.contains(hit) || hit.contains(element) || isToast(hit));
  });
}

/** Whether a line can be read somewhere between an end of what scrolls it and some lines away from that. */
function canBeRead(line: Line, scroller: Element, end: 'top' | 'bottom'): boolean {
  const isTop = end === 'top';
  return withoutMoving([scroller], () => {
    scrollElement(scroller, { top: isTop ? 0 : scroller.scrollHeight });
    // Twelve looks with 16 px between them reach up to 176 px from the end. The line is measured
    // anew each time, because its old rectangle doesn't move with the scrolling.
    for (let tries = 0; tries < 12; tries++) {
      const now = isTop ? linesOf(line.node)[0] : linesOf(line.node).at(-1);
      if (now && isClear(now)) return true;
      scrollElement(scroller, { top: scroller.scrollTop + (isTop ? lineStep : -lineStep) });
    }
    return false;
  });
}

const questionIn = (viewport: Element | null) =>
  [...(viewport?.querySelectorAll(pageSelector.questionDock) ?? [])].find(isShown);

/** An open question may cover the whole conversation. */
export const isBehindQuestion = (key: Element) =>
  key.closest('.messages') !== null && questionIn(key.closest(pageSelector.viewport)) !== undefined;

/** What the user needs of an open thread, however little room there is. */
export function threadFaults(texts: Line[][]): string[] {
  const linesIn = (area: Element) => texts.flat().filter(({ element }) => area.contains(element));
  return [...document.querySelectorAll(pageSelector.viewport)].filter(isShown).flatMap((viewport) => {
    const faults: string[] = [];
    const column: Rect = viewport.getBoundingClientRect();
    const question = questionIn(viewport);
    const footer = viewport.querySelector(pageSelector.footer)?.getBoundingClientRect();
    // The conversation ends where the footer begins: a column from -20 to 600 with a footer at 540
    // leaves 540 px.
    const messages = {
      ...column,
      left: column.left,
      right: column.right,
      top: Math.max(column.top, 0),
      bottom: Math.min(column.bottom, footer?.top ?? innerHeight),
    };
    const room = heightOf(question ? shared(question.getBoundingClientRect(), column) : messages);
    if (room < leastRoom)
      faults.push(`only ${Math.round(room)} px of the ${question ? 'question' : 'conversation'} show`);

    const last = linesIn(viewport.querySelector('.messages') ?? viewport).at(-1);
    if (last && !question && !canBeRead(last, viewport, 'bottom'))
      faults.push(`the last line, of ${wordsOf(last)}, can’t be scrolled clear`);
    const words = question?.querySelector('.question-words, h2');
    // Without such words, or without a shown line in them, the question isn't tried.
    const first = words && linesIn(words)[0];
    if (question && first && !canBeRead(first, question, 'top'))
      faults.push(`the question’s first words, of ${wordsOf(first)}, can’t be read`);
    return faults;
  });
}
