import { pressedControl } from './press';
import { swallowClick, swallowPress } from './swallowClick';

/** Whoever taps twice does so within this time. */
export const secondTapMs = 400;
const nearPx = 24;

interface Tap {
  /** When a finger has touched the place last, or the key was pressed. */
  at: number;
  x: number;
  y: number;
  /** The key that was pressed, when, and what it was then. */
  key: Element | null;
  pressedAt: number;
  kind: string;
}

/**
 * Keys whose second press would take the first one back, or answer what it has asked. `data-sure` marks those that don't say
 * so by themselves.
 */
const countsOnce = ':is([data-sure], [aria-expanded], summary)';

/**
 * Changes when the same key does something else from now on: a row stops being a checkbox when the last tick goes, and is a
 * link then, and other keys begin to ask whether the user is sure.
 */
const kindOf = (key: Element | null) => `${key?.role} ${key?.hasAttribute('data-sure')}`;

/** A label stands for its control, on which the browser clicks as well. */
function keyOf(event: Event): Element | null {
  const key = pressedControl(event);
  return (key instanceof HTMLLabelElement && key.control) || key;
}

/**
 * Ignores the second tap of a double tap where another key has come under the finger meanwhile, such as that of the next
 * row, or of the page under a sheet, or the backdrop of what the first tap has opened. The same key may be pressed as
 * fast as the user likes, unless it does something else since, or counts once in that time. Returns a function that ends this.
 */
export function ignoreStraySecondTaps(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  let last: Tap | undefined;
  let isMouse = false;

  const isOther = (key: Element | null) => last !== undefined && (key !== last.key || kindOf(key) !== last.kind);
  const isTooSoon = (key: Element | null, at: number) =>
    last !== undefined && key === last.key && at - last.pressedAt < secondTapMs && key?.matches(countsOnce);

  const onPointerDown = (event: PointerEvent) => {
    if (!event.isPrimary) return;
    isMouse = event.pointerType === 'mouse';
    if (isMouse) return;
    const { timeStamp: at, clientX: x, clientY: y } = event;
    const key = keyOf(event);
    const isSecond = last && at - last.at < secondTapMs && Math.hypot(x - last.x, y - last.y) < nearPx;
    if (last && isSecond && (isOther(key) || isTooSoon(key, at))) {
      swallowPress(event);
      last = { ...last, at, x, y };
      return;
    }
    last = { at, x, y, key, pressedAt: at, kind: kindOf(key) };
    // What the first tap has opened may come only now, before the finger is lifted.
    const isStray = (click: MouseEvent) => !ended.signal.aborted && click.detail > 0 && isOther(keyOf(click));
    if (isSecond) swallowClick(secondTapMs, isStray);
  };
  const onClick = (event: MouseEvent) => {
    const { timeStamp: at, clientX: x, clientY: y, detail } = event;
    if (detail && !isMouse) {
      // What the finger has pressed may have gone as it was lifted. Its click then hits what has come there.
      if (last) last = { ...last, at, x, y };
      return;
    }
    const key = keyOf(event);
    // A mouse says itself that it was a double click. Enter pressed twice must not answer what the first press has asked.
    if (detail !== 1 && ((detail && isOther(key)) || isTooSoon(key, at))) {
      event.preventDefault();
      event.stopImmediatePropagation();
    } else last = { at, x, y, key, pressedAt: at, kind: kindOf(key) };
  };
  // Its press would already move the focus, open a select or mark a word.
  const onMouseDown = (event: MouseEvent) => {
    if (event.detail >= 2 && last?.key && keyOf(event) !== last.key) event.preventDefault();
  };
  window.addEventListener('pointerdown', onPointerDown, options);
  window.addEventListener('mousedown', onMouseDown, options);
  window.addEventListener('click', onClick, options);
  return () => ended.abort();
}
