import type { Clock } from '~/lib/time';
import {
  audioDoubleTapMs,
  audioLongPressMs,
  audioPalmFingers,
  type Gesture,
  GestureClassifier,
  isBigTouch,
  stillDistance,
} from './gestures';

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
