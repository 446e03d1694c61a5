import { pressable, pressedControl } from './press';
import { swallowClick, swallowPress } from './swallowClick';

/** Between seeing a key and touching it. */
const aimMs = 500;
/** Where the keys stood before something moved them, and when that was. Several things may do so at once. */
let moves: { at: number; before: WeakMap<Element, DOMRect> }[] = [];

/** The key under a finger that is down. */
let touched: Element | null | undefined;
let releasedAt = Number.NEGATIVE_INFINITY;
/** Whether what happens now may be the user's own doing. */
export const hasJustTouched = (): boolean => performance.now() - releasedAt < aimMs;

/**
 * Call it right before something moves a page's keys without the user's doing. A touch that comes at once was aimed at what
 * stood there before, so it counts only for that. `come` is what moves them, and has keys of its own.
 */
export function noteKeysMoved(come?: Element): void {
  // Measuring a row that the browser skips, far from the screen, would lay it out, one after the other.
  const isLaidOut = (key: Element) => key.checkVisibility({ contentVisibilityAuto: true });
  const keys = [...document.querySelectorAll(pressable)].filter((key) => !come?.contains(key) && isLaidOut(key));
  const now = performance.now();
  const before = new WeakMap(keys.map((key) => [key, key.getBoundingClientRect()]));
  moves = [...moves.filter(({ at }) => now - at < aimMs), { at: now, before }];
  // The browser clicks on what lies under the finger when it goes up.
  const key = touched;
  if (key !== undefined) swallowClick(aimMs, (click) => pressedControl(click) !== key);
}

/** Where it has moved by less, a key is still the one that the finger aims at. */
const slackPx = 2;
const sides = ['left', 'top', 'right', 'bottom'] as const;

/** Whether a touch on a key would have hit it where it stood before. */
function hasHitBefore(key: Element, box: DOMRect | undefined, { clientX: x, clientY: y }: PointerEvent): boolean {
  if (!box) return false;
  if (x >= box.left && x <= box.right && y >= box.top && y <= box.bottom) return true;
  // A row's key can be touched in all of the row, beyond its own box.
  const now = key.getBoundingClientRect();
  return sides.every((side) => Math.abs(box[side] - now[side]) <= slackPx);
}

/** Whether another key, or none, was where a touch lands on this one. */
const hasJustCome = (key: Element | null, touch: PointerEvent): boolean =>
  key !== null &&
  moves.some(({ at, before }) => touch.timeStamp - at < aimMs && !hasHitBefore(key, before.get(key), touch));

/** Ignores touches on keys that have just moved under the finger. Returns a function that ends this. */
export function ignoreTouchesOnMovedKeys(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  const isTouch = ({ isPrimary, pointerType }: PointerEvent) => isPrimary && pointerType !== 'mouse';
  const onPress = (event: PointerEvent) => {
    if (!isTouch(event)) return;
    touched = pressedControl(event);
    if (hasJustCome(touched, event)) swallowPress(event);
  };
  const onRelease = (event: PointerEvent) => {
    if (!isTouch(event)) return;
    touched = undefined;
    releasedAt = event.timeStamp;
  };
  window.addEventListener('pointerdown', onPress, options);
  for (const type of ['pointerup', 'pointercancel'] as const) window.addEventListener(type, onRelease, options);
  return () => ended.abort();
}
