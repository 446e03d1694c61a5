import { hapticTick } from '~/core/native/haptics';
import { pageSelector } from '~/shell/pageSelectors';
import { changeBars, readBars } from './bars';
import { canRaise, highestRaise } from './barsState';
import { canScroll, extentOf } from './extent';
import { unfoldByScroll } from './foldOnScroll';
import type { Scrollers } from './scrollers';

const openPullPx = 40;
const raisePullsPx = [72, 200];
const wheelPauseMs = 250;

/** A touch on a scroller: its y position, and the scroller's `scrollTop`. */
interface Touch {
  y: number;
  top: number;
}

/** The finger scrolls the element, so it does not pull at the bars. */
const scrolls = (start: Touch, now: Touch) => Math.abs(now.top - start.top) > 1;

/** Returns 'open' when a pull down unfolds the bars, and 'off' when it turns out to be a scroll. */
export function pullDown(start: Touch, now: Touch): 'open' | 'off' | undefined {
  if (scrolls(start, now)) return 'off';
  return now.y - start.y > openPullPx ? 'open' : undefined;
}

/** The level to which a pull up at the bottom of a thread raises the composer and the player. */
export function pullUp(start: Touch & { raised: number }, now: Touch & { raised: number }): number | 'off' {
  if (now.raised === start.raised && scrolls(start, now)) return 'off';
  const steps = raisePullsPx.filter((pull) => start.y - now.y > pull).length;
  return Math.min(highestRaise, start.raised + steps);
}

/** A series of wheel events without a pause. While `armed`, it can raise one more level. */
export interface WheelGesture {
  at: number;
  armed: boolean;
}

/** Handles a wheel event, and returns whether it raises a level. */
export function turnWheel(gesture: WheelGesture, turn: { at: number; down: boolean; atBottom: boolean }) {
  const armed = turn.at - gesture.at < wheelPauseMs ? gesture.armed : turn.atBottom;
  const raises = armed && turn.down && turn.atBottom;
  return { gesture: { at: turn.at, armed: armed && !raises }, raises };
}

const restAtBottomMs = 200;
const tickMs = 20;

const isFolded = () => readBars().hiddenByScroll && !readBars().pinned;

function raise(level: number): void {
  if (!canRaise(readBars()) || level <= readBars().raised) return;
  hapticTick(tickMs);
  changeBars({ raised: level });
}

const scrollsItself = (element: Element) =>
  /auto|scroll/.test(getComputedStyle(element).overflowY) && canScroll(extentOf(element));

/** Whether a turn of the wheel up scrolls something that is not at its top yet. */
function canScrollUp(last: Element | undefined, target: EventTarget | null): boolean {
  if (last) return last.scrollTop > 0 && canScroll(extentOf(last));
  for (let at = target instanceof Element ? target : null; at; at = at.parentElement) {
    if (scrollsItself(at)) return true;
    if (at === document.body) break;
  }
  return false;
}

/** Brings the bars back on an overscroll: a pull down at the top of a page, or up at the bottom of a thread. */
export function followPulls(scrollers: Scrollers, signal: AbortSignal): void {
  let down: Touch | undefined;
  let up: (Touch & { raised: number }) | undefined;
  let wheel: WheelGesture = { at: Number.NEGATIVE_INFINITY, armed: false };
  const end = () => {
    down = undefined;
    up = undefined;
  };
  const lastTop = () => (scrollers.last ? extentOf(scrollers.last).top : 0);

  const onTouchStart = ({ touches, target }: TouchEvent) => {
    end();
    const [finger, another] = touches;
    if (!finger || another) return;
    const y = finger.clientY;
    const isOwn = target instanceof Element && target.closest(pageSelector.ownPulls) !== null;
    if (isFolded() && !isOwn) down = { y, top: lastTop() };
    if (!canRaise(readBars()) || !scrollers.isThreadAtBottom(performance.now(), restAtBottomMs)) return;
    up = { y, top: scrollers.threadTop, raised: readBars().raised };
  };

  const onTouchMove = ({ touches }: TouchEvent) => {
    const y = touches[0]?.clientY ?? 0;
    if (up) {
      const { raised } = readBars();
      const level = pullUp(up, { y, top: scrollers.threadTop, raised });
      if (level === 'off') up = undefined;
      else raise(level);
    }
    const pulled = down && pullDown(down, { y, top: lastTop() });
    if (pulled) down = undefined;
    if (pulled === 'open' && isFolded()) unfoldByScroll();
  };

  const onWheel = ({ deltaY, target }: WheelEvent) => {
    const at = performance.now();
    const turned = turnWheel(wheel, { at, down: deltaY > 0, atBottom: scrollers.isThreadAtBottom(at) });
    wheel = turned.gesture;
    if (turned.raises) raise(readBars().raised + 1);
    if (deltaY < 0 && isFolded() && !canScrollUp(scrollers.last, target)) unfoldByScroll();
  };

  const options = { signal, capture: true, passive: true };
  window.addEventListener('touchstart', onTouchStart, options);
  window.addEventListener('touchmove', onTouchMove, options);
  window.addEventListener('touchend', end, options);
  window.addEventListener('touchcancel', end, options);
  window.addEventListener('wheel', onWheel, options);
}
