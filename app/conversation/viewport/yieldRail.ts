import type { Box } from '~/lib/dom/layout';
import { byClass, pageClass, pageSelector } from '~/shell/pageSelectors';
import './railYield.css';

const marginPx = 6;
const gapPx = 8;
const maxRounds = 6;

const sharesColumn = (a: Box, b: Box) => a.left < b.right + marginPx && b.left < a.right + marginPx;

/** Whether the rail, moved up by `lift` from its resting place, covers a key. */
const covers = (rail: Box, lift: number, key: Box) =>
  sharesColumn(rail, key) && rail.top - lift < key.bottom + marginPx && key.top < rail.bottom - lift + marginPx;

interface Surroundings {
  viewportTop: number;
  /** The keys in the top corner, which the rail stays below. */
  topKeys: Box[];
  /** The floating keys near the bottom, which the rail moves above. */
  obstacles: Box[];
}

/** How far to move the rail of jump pills up to clear the floating keys, in px; 0 when there is no room for that. */
export function railLift(rail: Box, { viewportTop, topKeys, obstacles }: Surroundings): number {
  const above = topKeys.filter((key) => sharesColumn(rail, key)).map(({ bottom }) => bottom);
  const ceiling = Math.max(viewportTop, ...above) + marginPx;
  let lift = 0;
  for (let round = 0; round < maxRounds; round += 1) {
    const tops = obstacles.filter((key) => covers(rail, lift, key)).map(({ top }) => top);
    if (!tops.length) break;
    lift = Math.round(rail.bottom - Math.min(...tops) + gapPx);
  }
  return rail.top - lift >= ceiling ? lift : 0;
}

const checkMs = 250;

const boxOf = (element: Element) => element.getBoundingClientRect();
const isShown = (element: Element) => boxOf(element).width > 0;
const keysIn = (name: string) => byClass(name).flatMap(({ children }) => [...children].filter(isShown));

/**
 * A ref for the rail of jump pills. It moves the rail clear of the floating keys, and hides those that it still covers
 * for lack of room.
 */
export function yieldRail(rail: HTMLElement | null): (() => void) | undefined {
  if (!rail) return undefined;
  let lift = 0;
  let marks: [Element, string][] = [];
  const setMarks = (next: typeof marks) => {
    for (const [element, name] of marks) element.classList.remove(name);
    for (const [element, name] of next) element.classList.add(name);
    marks = next;
  };

  const place = () => {
    const { left, right, top, bottom } = boxOf(rail);
    const resting = { left, right, top: top + lift, bottom: bottom + lift };
    const topKeys = keysIn(pageClass.topCorner);
    const boxed = [...keysIn(pageClass.bottomCorner), ...keysIn(pageClass.floatingMic)];
    const actionKeys = byClass(pageClass.actionKey).filter(isShown);
    const obstacles = [...boxed, ...actionKeys].filter((key) => !key.matches(pageSelector.handsFreeTip));
    const viewportTop = rail.closest(pageSelector.viewport)?.getBoundingClientRect().top ?? 0;
    lift = railLift(resting, { viewportTop, topKeys: topKeys.map(boxOf), obstacles: obstacles.map(boxOf) });
    rail.style.translate = `0 ${-lift}px`;

    const isCovered = (key: Element) => covers(resting, lift, boxOf(key));
    const inBoxes = [...topKeys, ...boxed].filter(isCovered);
    setMarks([
      ...[...inBoxes, ...actionKeys.filter(isCovered)].map((key): [Element, string] => [key, 'rail-yield']),
      ...inBoxes.map((key): [Element, string] => [key.parentElement ?? key, 'rail-yield-box']),
    ]);
  };

  const sizes = new ResizeObserver(place);
  for (const element of [rail, rail.closest(pageSelector.footer), document.documentElement]) {
    if (element) sizes.observe(element);
  }
  const timer = setInterval(place, checkMs);
  return () => {
    sizes.disconnect();
    clearInterval(timer);
    setMarks([]);
  };
}
