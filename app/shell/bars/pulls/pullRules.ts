import { highestRaise } from '~/shell/bars/barsState';

const openPullPx = 40;
const raisePullsPx = [72, 200];
const wheelPauseMs = 250;

/** A touch on a scroller: its y position, and the scroller's `scrollTop`. */
export interface Touch {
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
