import { hapticTick } from '~/core/native/haptics';
import { type PointerAt, type Travel, travelOf } from '~/shell/gestures/press';

const deadZonePx = 14;
const notchPx = 48;
const armPx = 64;
const secondTickMs = 90;

/** The way a drag goes. It is fixed by the first move beyond the dead zone. */
export type DragMode = 'side' | 'up' | 'down';

export type Offset = Pick<Travel, 'dx' | 'dy'>;

export function dragMode({ dx, dy }: Offset): DragMode | undefined {
  if (Math.max(Math.abs(dx), Math.abs(dy)) < deadZonePx) return undefined;
  if (Math.abs(dx) >= Math.abs(dy)) return 'side';
  return dy < 0 ? 'up' : 'down';
}

export const notchesIn = (px: number) => Math.trunc(px / notchPx) || 0;

/** Whether an upward or downward drag has gone far enough to act. */
export const isArmed = (mode: DragMode, dy: number) => (mode === 'up' ? -dy : dy) >= armPx;

export const tickNotch = () => hapticTick(8);

/** Two ticks when something is armed, one when it is let go. */
export function tickArmed(armed: boolean): void {
  hapticTick(16);
  if (armed) setTimeout(() => hapticTick(16), secondTickMs);
}

interface DragListeners {
  move(mode: DragMode, offset: Offset): void;
  end(cancelled: boolean): void;
}

/** Follows a pressed pointer anywhere in the window until it lifts. Returns a function that drops the drag. */
export function followDrag(start: PointerAt, { move, end }: DragListeners): () => void {
  const stopped = new AbortController();
  let mode: DragMode | undefined;
  const on = (type: 'pointermove' | 'pointerup' | 'pointercancel', listener: (event: PointerEvent) => void) =>
    window.addEventListener(type, (event) => event.pointerId === start.pointerId && listener(event), {
      capture: true,
      signal: stopped.signal,
    });
  const finish = (cancelled: boolean) => {
    stopped.abort();
    end(cancelled);
  };
  on('pointermove', (event) => {
    const offset = travelOf(start, event);
    mode ??= dragMode(offset);
    if (mode) move(mode, offset);
  });
  on('pointerup', () => finish(false));
  on('pointercancel', () => finish(true));
  return () => stopped.abort();
}
