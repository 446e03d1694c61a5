import { scrollMotion } from '~/lib/dom/layout';
import { scrolledByArrow } from './dpadMode';
import { areaOf, closest, isBar, isScroller, type UpOrDown } from './targets';

/** One press scrolls by at most this part of what shows. Whoever reads then finds their line again. */
const stepPart = 0.5;
const heldStep = 40;
/** How far inside an edge a bar is looked for. */
const insetsPx = [1, 20, 40];
const longestScrollMs = 500;
/** The focus ring shows around a control. */
const ringPx = 6;

const root = () => document.documentElement;

/** What covers a box at a point: a bar, or what hangs on one. */
function coverAt(x: number, y: number, scroller: Element): DOMRect | undefined {
  const seen = document.elementFromPoint(x, y);
  const bar = closest(seen, root(), isBar);
  if (!seen || bar.contains(scroller)) return undefined;
  const box = bar.getBoundingClientRect();
  return y >= box.top && y <= box.bottom ? box : seen.getBoundingClientRect();
}

/** Where the bars at an edge of a box end. They may leave a gap there, but not a bar that has its place further inside. */
function endOfBars(scroller: Element, x: number, edge: number, inwards: 1 | -1): number {
  for (const inset of insetsPx) {
    const cover = coverAt(x, edge + inset * inwards, scroller);
    const end = (inwards > 0 ? cover?.bottom : cover?.top) ?? edge;
    if ((end - edge) * inwards > 0) return endOfBars(scroller, x, end, inwards);
  }
  return edge;
}

/** What shows of a box at `x`: the part in the window between the bars over it. */
function openBand(scroller: Element, x: number) {
  const box = scroller === root() ? undefined : scroller.getBoundingClientRect();
  const top = endOfBars(scroller, x, Math.max(0, box?.top ?? 0), 1) + ringPx;
  const bottom = endOfBars(scroller, x, Math.min(window.innerHeight, box?.bottom ?? window.innerHeight), -1) - ringPx;
  return { top, bottom, height: bottom - top };
}

const middleOf = ({ left, right }: DOMRect) => (left + right) / 2;

/** How far a box must scroll to show a control, in px. What is higher than the box stays where it shows in part. */
function wayTo(control: Element, scroller: Element): number {
  const box = control.getBoundingClientRect();
  const { top, bottom } = box;
  const band = openBand(scroller, middleOf(box));
  const isCut = box.height > band.height && top < band.bottom && bottom > band.top;
  if (isCut) return 0;
  return bottom > band.bottom ? Math.min(bottom - band.bottom, top - band.top) : Math.min(0, top - band.top);
}

const bandOf = (scroller: Element) => openBand(scroller, middleOf(scroller.getBoundingClientRect()));

/** Where what shows of a box ends in an arrow's direction. */
export const edgeInSight = (scroller: Element, key: UpOrDown): number =>
  bandOf(scroller)[key === 'ArrowUp' ? 'top' : 'bottom'];

/** How far a press scrolls. */
const stepOf = (scroller: Element) => bandOf(scroller).height * stepPart;

/** Whether one press may lead to a control, without skipping what stands before it. */
export const isNear = (control: Element, scroller: Element): boolean =>
  Math.abs(wayTo(areaOf(control), scroller)) <= stepOf(scroller);

/** Where the last press has the view scroll to. */
let running: { scroller: Element; top: number; until: number } | undefined;

/** Call it before the next press is handled, which may come before that scroll has ended. */
export function finishScroll(): void {
  if (running && performance.now() < running.until) running.scroller.scrollTop = running.top;
  running = undefined;
}

/** Scrolls for an arrow key, in small steps while that is held. */
export function scrollByKey(scroller: Element, press: KeyboardEvent): void {
  const by = press.repeat ? heldStep : stepOf(scroller);
  const top = scroller.scrollTop + (press.key === 'ArrowUp' ? -by : by);
  scrolledByArrow.set({ box: scroller, press });
  scroller.scroll({ top, behavior: press.repeat ? 'instant' : scrollMotion() });
  running = { scroller, top, until: performance.now() + longestScrollMs };
}

/** Scrolls no further than it takes to show a control, but out from under the bars too. */
export function showControl(control: HTMLElement, press: KeyboardEvent): void {
  const area = areaOf(control);
  const holder = closest(area.parentElement, root(), (one) => isScroller(one) || isBar(one));
  const { scrollTop } = holder;
  for (const shown of [area, control]) shown.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  if (isBar(holder)) return;
  holder.scrollTop = scrollTop;
  holder.scrollTop += wayTo(area, holder);
  if (holder.scrollTop !== scrollTop) scrolledByArrow.set({ box: holder, press });
}
