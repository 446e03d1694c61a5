import type { Clock } from '~/lib/time';

const audioSwipeDistance = 50;
const audioLongPressMs = 600;
const audioDoubleTapMs = 350;
const audioPalmFingers = 4;
const palmContactSize = 70;

/** A finger that travels less than this counts as still. */
const stillDistance = audioSwipeDistance / 2;

/** What the user can do to the screen. A single tap is none: it happens by accident too easily. */
export type Gesture =
  'right' | 'left' | 'up' | 'down' | 'double-tap' | 'long-press' | 'two-right' | 'two-left' | 'palm';

/** Whether a contact is too large for a finger. */
const isBigTouch = ({ width = 0, height = 0 }: { width?: number; height?: number }) =>
  Math.max(width, height) >= palmContactSize;

/** Names a finished movement by the most fingers that touched, their mean travel, and how long it took. */
function GestureClassifier(fingers: number, dx: number, dy: number, ms: number): Gesture | 'tap' | null {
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

type Pointer = Pick<PointerEvent, 'pointerId' | 'clientX' | 'clientY'> & { width?: number; height?: number };

interface Finger {
  startX: number;
  startY: number;
  dx: number;
  dy: number;
}

/** Everything from the first finger down to the last finger up. */
interface Touching {
  startedAt: number;
  mostFingers: number;
  lifted: Finger[];
  /** It has been reported already, as a palm or a long press. */
  done: boolean;
  cancelLongPress(): void;
}

const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/** Turns the pointer events of a surface into gestures. */
export class GestureTracker {
  private readonly fingers = new Map<number, Finger>();
  private touching?: Touching;
  private lastTapAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly clock: Clock,
    private readonly onGesture: (gesture: Gesture) => void,
  ) {}

  down(pointer: Pointer): void {
    this.fingers.set(pointer.pointerId, { startX: pointer.clientX, startY: pointer.clientY, dx: 0, dy: 0 });
    this.touching ??= {
      startedAt: this.clock.now(),
      mostFingers: 0,
      lifted: [],
      done: false,
      cancelLongPress: this.clock.after(audioLongPressMs, () => this.onHeld()),
    };
    this.touching.mostFingers = Math.max(this.touching.mostFingers, this.fingers.size);
    if (isBigTouch(pointer) || this.fingers.size >= audioPalmFingers) this.reportEarly('palm');
  }

  move(pointer: Pointer): void {
    if (this.follow(pointer) && isBigTouch(pointer)) this.reportEarly('palm');
  }

  up(pointer: Pointer): void {
    this.follow(pointer);
    const finished = this.lift(pointer);
    if (finished && !finished.done) this.classify(finished);
  }

  cancel(pointer: Pointer): void {
    this.lift(pointer);
  }

  /** Forgets the fingers that are down. */
  reset(): void {
    this.touching?.cancelLongPress();
    this.touching = undefined;
    this.fingers.clear();
  }

  private follow({ pointerId, clientX, clientY }: Pointer): boolean {
    const finger = this.fingers.get(pointerId);
    if (!finger) return false;
    finger.dx = clientX - finger.startX;
    finger.dy = clientY - finger.startY;
    return true;
  }

  /** Returns the whole touch when this was its last finger. */
  private lift({ pointerId }: Pointer): Touching | undefined {
    const { touching } = this;
    const finger = this.fingers.get(pointerId);
    if (!finger || !touching) return undefined;
    this.fingers.delete(pointerId);
    touching.lifted.push(finger);
    if (this.fingers.size > 0) return undefined;
    this.reset();
    return touching;
  }

  private classify({ mostFingers, lifted, startedAt }: Touching): void {
    const now = this.clock.now();
    const [dx, dy] = [mean(lifted.map(({ dx }) => dx)), mean(lifted.map(({ dy }) => dy))];
    const gesture = GestureClassifier(mostFingers, dx, dy, now - startedAt);
    if (gesture !== 'tap') {
      if (gesture) this.onGesture(gesture);
    } else if (now - this.lastTapAt <= audioDoubleTapMs) {
      this.lastTapAt = Number.NEGATIVE_INFINITY;
      this.onGesture('double-tap');
    } else this.lastTapAt = now;
  }

  private onHeld(): void {
    const [finger] = this.fingers.values();
    if (!finger || this.touching?.mostFingers !== 1) return;
    if (Math.max(Math.abs(finger.dx), Math.abs(finger.dy)) < stillDistance) this.reportEarly('long-press');
  }

  private reportEarly(gesture: 'palm' | 'long-press'): void {
    if (!this.touching || this.touching.done) return;
    this.touching.done = true;
    this.onGesture(gesture);
  }
}
