import { speedStepSize } from './speedSettings';

export const slowestSpeed = 0.3;
export const fastestSpeed = 3;

/** The speeds from normal upwards while no step size is set. Below normal a step is a tenth. */
const speedLadder = [1, 1.2, 1.5, 2, 3];
const tolerance = 1e-6;

function evenStep(speed: number, up: boolean, step: number): number {
  const steps = speed / step;
  return (up ? Math.floor(steps + tolerance) + 1 : Math.ceil(steps - tolerance) - 1) * step;
}

function ladderStep(speed: number, up: boolean): number {
  if (up) {
    if (speed < 1 - tolerance) return Math.min(1, speed + 0.1);
    return speedLadder.find((rung) => rung > speed + tolerance) ?? fastestSpeed;
  }
  return speedLadder.findLast((rung) => rung < speed - tolerance) ?? speed - 0.1;
}

/** The speed after one press of faster (`direction` above 0) or slower, as the server will compute it. */
export function speedStep(speed: number, direction: number, step = speedStepSize()): number {
  const next = step > 0 ? evenStep(speed, direction > 0, step) : ladderStep(speed, direction > 0);
  return Math.round(Math.min(fastestSpeed, Math.max(slowestSpeed, next)) * 100) / 100;
}
