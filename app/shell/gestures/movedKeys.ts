import { pressable, pressedControl } from './press';
import { swallowClick, swallowPress } from './swallowClick';

/** Between seeing a key and touching it. */
const aimMs = 500;

interface Move {
  at: number;
  /** Where the keys stood before. */
  before: WeakMap<Element, DOMRect>;
  /** What has lain over others, and where. */
  bars: Map<Element, DOMRect>;
}

/** Several things may move the keys at once. */
let moves: Move[] = [];

/** The key under a finger that is down. */
let touched: Element | null | undefined;
let releasedAt = Number.NEGATIVE_INFINITY;
/** Whether what happens now may be the user's own doing. */
export const hasJustTouched = (): boolean => performance.now() - releasedAt < aimMs;

/**
 * Call it right before something moves a page's keys without the user's doing. A touch that comes at once was aimed at what
 * stood there before, so it counts only for that. `come` is what moves them, and has keys of its own. `bars` lie over others,
 * and go away.
 */
export function noteKeysMoved(come?: Element, bars: Element[] = []): void {
  // Measuring a row that the browser skips, far from the screen, would lay it out, one after the other.
  const isLaidOut = (key: Element) => key.checkVisibility({ contentVisibilityAuto: true, visibilityProperty: true });
  const keys = [...document.querySelectorAll(pressable)].filter((key) => !come?.contains(key) && isLaidOut(key));
  const now = performance.now();
  const boxesOf = (elements: Element[]) => elements.map((one) => [one, one.getBoundingClientRect()] as const);
  const move = { at: now, before: new WeakMap(boxesOf(keys)), bars: new Map(boxesOf(bars)) };
  moves = [...moves.filter(({ at }) => now - at < aimMs), move];
  // The browser clicks on what lies under the finger when it goes up.
  const key = touched;
  if (key !== undefined) swallowClick(aimMs, (click) => pressedControl(click) !== key);
}

const covers = (box: DOMRect | undefined, { clientX: x, clientY: y }: PointerEvent) =>
  box !== undefined && x >= box.left && x <= box.right && y >= box.top && y <= box.bottom;

/** Whether another key, or none, was where a touch lands on this one. */
function hasJustCome(key: Element | null, event: PointerEvent): boolean {
  if (!key) return false;
  const { x, y } = key.getBoundingClientRect();
  return moves.some(({ at, before, bars }) => {
    if (event.timeStamp - at >= aimMs) return false;
    const box = before.get(key);
    // A row's key can be pressed in all of the row, beyond its own box.
    const hasStayed = box !== undefined && Math.hypot(box.x - x, box.y - y) < 2;
    const wasCovered = [...bars].some(([bar, its]) => !bar.contains(key) && covers(its, event));
    return wasCovered || !(hasStayed || covers(box, event));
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
