import { highestRaise } from './barsState';

const openPullPx = 40;
const raisePullsPx = [72, 200];
const wheelPauseMs = 250;

/** A finger on a scrolling element: its height on the screen, and how far the element is scrolled. */
export interface Touch {
  y: number;
  top: number;
}

/** The finger scrolls the element, so it does not pull at the bars. */
const scrolls = (start: Touch, now: Touch) => Math.abs(now.top - start.top) > 1;

/** Whether a pull down brings the bars back, or is none. */
export function pullDown(start: Touch, now: Touch): 'open' | 'off' | undefined {
  if (scrolls(start, now)) return 'off';
  return now.y - start.y > openPullPx ? 'open' : undefined;
}

/** How far a pull up at a thread's foot raises what is tucked away there. */
export function pullUp(start: Touch & { raised: number }, now: Touch & { raised: number }): number | 'off' {
  if (now.raised === start.raised && scrolls(start, now)) return 'off';
  const steps = raisePullsPx.filter((pull) => start.y - now.y > pull).length;
  return Math.min(highestRaise, start.raised + steps);
}

/** Wheel turns without a pause between them. Armed, it can still raise one step. */
export interface WheelGesture {
  at: number;
  armed: boolean;
}

/** Takes one more turn of the wheel, and tells whether it raises a step. */
export function turnWheel(gesture: WheelGesture, turn: { at: number; down: boolean; atFoot: boolean }) {
  const armed = turn.at - gesture.at < wheelPauseMs ? gesture.armed : turn.atFoot;
  const raises = armed && turn.down && turn.atFoot;
  return { gesture: { at: turn.at, armed: armed && !raises }, raises };
}
