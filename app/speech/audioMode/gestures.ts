const audioSwipeDistance = 50;
export const audioLongPressMs = 600;
export const audioDoubleTapMs = 350;
export const audioPalmFingers = 4;
const palmContactSize = 70;

/** A finger that travels less than this counts as still. */
export const stillDistance = audioSwipeDistance / 2;

/** What the user can do to the screen. A single tap is none: it happens by accident too easily. */
export type Gesture =
  'right' | 'left' | 'up' | 'down' | 'double-tap' | 'long-press' | 'two-right' | 'two-left' | 'palm';

/** Whether a contact is too large for a finger. */
export const isBigTouch = ({ width = 0, height = 0 }: { width?: number; height?: number }) =>
  Math.max(width, height) >= palmContactSize;

/** Names a finished movement by the most fingers that touched, their mean travel, and how long it took. */
export function GestureClassifier(fingers: number, dx: number, dy: number, ms: number): Gesture | 'tap' | null {
  if (fingers >= audioPalmFingers) return 'palm';
  const travel = Math.max(Math.abs(dx), Math.abs(dy));
  const isSwipe = travel >= audioSwipeDistance;
  const sideways = Math.abs(dx) > Math.abs(dy);
  if (fingers === 2 && isSwipe && sideways) return dx > 0 ? 'two-right' : 'two-left';
  if (fingers !== 1) return null;
  if (!isSwipe) return travel < stillDistance && ms < audioLongPressMs ? 'tap' : null;
  if (sideways) return dx > 0 ? 'right' : 'left';
  return dy < 0 ? 'up' : 'down';
}

const keyGestures = new Map<string, Gesture>([
  ['ArrowRight', 'right'],
  ['ArrowLeft', 'left'],
  ['ArrowUp', 'up'],
  ['ArrowDown', 'down'],
  ['Enter', 'double-tap'],
  [' ', 'double-tap'],
  ['Escape', 'palm'],
]);

const shiftKeyGestures = new Map<string, Gesture>([
  ['ArrowRight', 'two-right'],
  ['ArrowLeft', 'two-left'],
  ['Enter', 'long-press'],
]);

/** The gesture that a key of a keyboard or a remote stands for. */
export const gestureOfKey = (key: string, shift: boolean) => (shift ? shiftKeyGestures : keyGestures).get(key);
