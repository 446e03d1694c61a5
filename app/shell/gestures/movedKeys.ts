import { pressable, pressedControl } from './press';
import { swallowPress } from './swallowClick';

/** Between seeing a key and touching it. */
const aimMs = 500;
/** Where the keys stood before something moved them, and when that was. */
let moved = { at: Number.NEGATIVE_INFINITY, before: new WeakMap<Element, DOMRect>() };

let touchedAt = Number.NEGATIVE_INFINITY;
/** Whether what happens now may be the user's own doing. */
export const hasJustTouched = (): boolean => performance.now() - touchedAt < aimMs;

/**
 * Call it right before something moves a page's keys without the user's doing. A touch that comes at once was aimed at what
 * stood there before, so it counts only for that. `come` is what moves them, and has keys of its own.
 */
export function noteKeysMoved(come?: Element): void {
  const keys = [...document.querySelectorAll(pressable)].filter((key) => !come?.contains(key));
  moved = { at: performance.now(), before: new WeakMap(keys.map((key) => [key, key.getBoundingClientRect()])) };
}

/** Whether another key, or none, was where a touch lands on this one. */
function hasJustCome(key: Element | null, { timeStamp, clientX: x, clientY: y }: PointerEvent): boolean {
  if (!key || timeStamp - moved.at >= aimMs) return false;
  const box = moved.before.get(key);
  return !box || x < box.left || x > box.right || y < box.top || y > box.bottom;
}

/** Ignores touches on keys that have just moved under the finger. Returns a function that ends this. */
export function ignoreTouchesOnMovedKeys(): () => void {
  const ended = new AbortController();
  const onPointerDown = (event: PointerEvent) => {
    if (!event.isPrimary || event.pointerType === 'mouse') return;
    touchedAt = event.timeStamp;
    if (hasJustCome(pressedControl(event), event)) swallowPress(event);
  };
  window.addEventListener('pointerdown', onPointerDown, { capture: true, signal: ended.signal });
  return () => ended.abort();
}
