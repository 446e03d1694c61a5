const doubleTapMs = 500;
const fingerPx = 24;

type Tap = Pick<MouseEvent, 'timeStamp' | 'clientX' | 'clientY'>;

let last: { target: string; tap: Tap } | undefined;

const isDoubleTap = (one: Tap, other: Tap) =>
  other.timeStamp - one.timeStamp < doubleTapMs &&
  Math.hypot(other.clientX - one.clientX, other.clientY - one.clientY) < fingerPx;

/**
 * Runs the action of a key that goes when it is pressed, such as the one that removes a row. The second tap of a double
 * tap meets the key of the next row, which has slid into its place: `target` tells them apart.
 */
export function oneTap(tap: Tap, target: string, action: () => void): void {
  const isStray = last !== undefined && last.target !== target && isDoubleTap(last.tap, tap);
  last = { target: isStray && last ? last.target : target, tap };
  if (!isStray) action();
}
