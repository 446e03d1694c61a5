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

/** Whether another key, or none, was where a touch lands on this one. */
function hasJustCome(key: Element | null, { timeStamp, clientX: x, clientY: y }: PointerEvent): boolean {
  if (!key) return false;
  return moves.some(({ at, before }) => {
    const box = before.get(key);
    return timeStamp - at < aimMs && !(box && x >= box.left && x <= box.right && y >= box.top && y <= box.bottom);
  });
}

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
