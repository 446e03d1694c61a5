import { pressedControl } from './press';
import { swallowPress } from './swallowClick';

/** Whoever taps twice does so within this time. */
export const secondTapMs = 400;
const nearPx = 24;

interface Tap {
  at: number;
  x: number;
  y: number;
  key: Element | null;
  /** A row stops being a checkbox when the last tick goes, and is a link from then on. */
  role?: string | null;
}

/**
 * Keys whose second press would take the first one back, or answer what it has asked. `data-sure` marks those that don't say
 * so by themselves.
 */
const countsOnce = ':is([data-sure], [aria-expanded], summary)';

/** A label stands for its control, on which the browser clicks as well. */
function keyOf(event: Event): Element | null {
  const key = pressedControl(event);
  return (key instanceof HTMLLabelElement && key.control) || key;
}

/**
 * Ignores the second tap of a double tap where another key has come under the finger meanwhile, such as that of the next
 * row, or of the page under a sheet, or the backdrop of what the first tap has opened. The same key may be pressed as
 * fast as the user likes, unless it has another role since, or counts once. Returns a function that ends this.
 */
export function ignoreStraySecondTaps(): () => void {
  const ended = new AbortController();
  const options = { capture: true, signal: ended.signal };
  let last: Tap | undefined;
  let isMouse = false;

  const isStray = (key: Element | null) =>
    last !== undefined && (key !== last.key || (key !== null && (key.role !== last.role || key.matches(countsOnce))));

  const onPointerDown = (event: PointerEvent) => {
    if (!event.isPrimary) return;
    isMouse = event.pointerType === 'mouse';
    if (isMouse) return;
    const { timeStamp: at, clientX: x, clientY: y } = event;
    const key = keyOf(event);
    const isSecond = last && at - last.at < secondTapMs && Math.hypot(x - last.x, y - last.y) < nearPx;
    if (isSecond && isStray(key)) {
      swallowPress(event);
      last = { at, x, y, key: last?.key ?? null, role: last?.role };
    } else last = { at, x, y, key, role: key?.role };
  };
  const onClick = (event: MouseEvent) => {
    const key = keyOf(event);
    // Enter pressed twice must not answer what the first press has asked.
    const isSecondEnter = () => event.timeStamp - (last?.at ?? 0) < secondTapMs && key?.matches(countsOnce);
    // A mouse says itself that it was a double click.
    if (event.detail >= 2 ? isStray(key) : !event.detail && key === last?.key && isSecondEnter()) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    // What a finger has pressed may have gone as it was lifted. Its click then hits what has come there.
    const pressed = last && event.detail && !isMouse ? last : { key, role: key?.role };
    last = { ...pressed, at: event.timeStamp, x: event.clientX, y: event.clientY };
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
