import { speedStep } from '~/speech/store/speedStep';

const tolerance = 1e-6;
const mostPresses = 40;

/** A speed command, and the speed after it. */
export type SpeedPress = [action: 'speed+' | 'speed-' | 'speed0', speed: number];

const same = (one: number, other: number) => Math.abs(one - other) < tolerance;

/** The speeds reached by n presses of faster (n above 0) or slower. The list stops at the ladder's end. */
export function speedStepsFrom(speed: number, n: number): number[] {
  const reached: number[] = [];
  for (let at = speed; reached.length < Math.abs(n); ) {
    const next = speedStep(at, n);
    if (same(next, at)) break;
    reached.push(next);
    at = next;
  }
  return reached;
}

export const speedPresses = (speed: number, n: number): SpeedPress[] =>
  speedStepsFrom(speed, n).map((reached) => [n > 0 ? 'speed+' : 'speed-', reached]);

/** The presses that move towards a speed without passing it. */
export function speedStepsTo(from: number, to: number): SpeedPress[] {
  const direction = same(from, to) ? 0 : Math.sign(to - from);
  return speedPresses(from, direction * mostPresses).filter(([, speed]) => (speed - to) * direction < tolerance);
}

/** The presses that return to the user's start speed. From above they go by way of 1×. */
export function speedStepsToStart(from: number, start: number): SpeedPress[] {
  if (same(from, start)) return [];
  return same(start, 1) || from > start ? [['speed0', 1], ...speedStepsTo(1, start)] : speedStepsTo(from, start);
}
