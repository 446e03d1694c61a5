/** How far a press may wander and still be a tap, in px. */
export const slop = 10;
/** The minimum distance of a swipe, in px. */
export const swipeDistance = 72;
/** A shorter swipe counts at this speed, in px per ms. */
export const swipeSpeed = 0.6;

/** What the gestures read of a pointer event. */
export type PointerAt = Pick<PointerEvent, 'pointerId' | 'clientX' | 'clientY' | 'timeStamp'>;

/** How far and for how long a pointer has gone since it went down. */
export interface Travel {
  dx: number;
  dy: number;
  ms: number;
}

export type Direction = 'up' | 'down' | 'sideways';

/** Whether a pointer going down can begin a gesture: a finger, a pen, or the mouse with its main button. */
export const isMainPress = (event: Pick<PointerEvent, 'isPrimary' | 'pointerType' | 'button'>) =>
  event.isPrimary && (event.pointerType !== 'mouse' || event.button === 0);

export const travelOf = (start: PointerAt, now: PointerAt): Travel => ({
  dx: now.clientX - start.clientX,
  dy: now.clientY - start.clientY,
  ms: now.timeStamp - start.timeStamp,
});

/** The direction of a drag; undefined while it may still be a tap. */
export function directionOf({ dx, dy }: Travel): Direction | undefined {
  if (Math.max(Math.abs(dx), Math.abs(dy)) < slop) return undefined;
  if (Math.abs(dx) > Math.abs(dy)) return 'sideways';
  return dy > 0 ? 'down' : 'up';
}

export const speedOf = (distance: number, ms: number) => Math.abs(distance) / Math.max(1, ms);

/** Whether a swipe that has ended went far or fast enough to act. */
export const isSwipe = (distance: number, ms: number) =>
  Math.abs(distance) >= swipeDistance || speedOf(distance, ms) >= swipeSpeed;

/** Captures the pointer for one element. */
export function capturePointer(element: Element, pointer: number): void {
  try {
    element.setPointerCapture(pointer);
  } catch {
    // The pointer has already been released.
  }
}

export const pressable =
  'a, button, input, label, select, summary, [role="button"], [role="menuitem"], [role="option"]';

/** The control that an event is about. */
export const pressedControl = ({ target }: Event) => (target instanceof Element ? target.closest(pressable) : null);
