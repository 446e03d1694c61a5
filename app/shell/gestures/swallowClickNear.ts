import { swallowClick } from './swallowClick';

const near = 24;

/**
 * Stops the next click close to a point, within a time. For a tap that was already acted on when the finger lifted:
 * what has come to stand under the finger meanwhile must not be pressed by it.
 */
export function swallowClickNear(x: number, y: number, ms = 600): void {
  swallowClick(ms, ({ clientX, clientY }) => Math.hypot(clientX - x, clientY - y) <= near);
}
