/**
 * Swallows the next click that `fits`, within a time limit. Returns a function to change the limit, and a signal that
 * aborts when the wait ends.
 */
export function swallowClick(ms: number, fits: (click: MouseEvent) => boolean = () => true) {
  const over = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const endIn = (left: number) => {
    clearTimeout(timer);
    timer = setTimeout(() => over.abort(), left);
  };
  const swallow = (click: MouseEvent) => {
    if (!fits(click)) return;
    click.preventDefault();
    click.stopPropagation();
    clearTimeout(timer);
    over.abort();
  };
  window.addEventListener('click', swallow, { capture: true, signal: over.signal });
  endIn(ms);
  return { endIn, signal: over.signal };
}

const longestHoldMs = 30_000;
const afterReleaseMs = 400;

/** Swallows the click at the end of the current press, which has already been handled. */
export function swallowNextClick(): void {
  // The press may end without a click, when its element has gone. The click of the next press must then get through.
  let pressedAgain = false;
  const { endIn, signal } = swallowClick(longestHoldMs, () => !pressedAgain);
  const onPress = ({ isPrimary }: PointerEvent) => {
    pressedAgain ||= isPrimary;
  };
  window.addEventListener('pointerdown', onPress, { capture: true, signal });
  window.addEventListener('pointerup', () => endIn(afterReleaseMs), { capture: true, signal });
  window.addEventListener('pointercancel', () => endIn(0), { capture: true, signal });
}

const nearPx = 24;
const afterTapMs = 600;

/**
 * Swallows the next click near a point. For a tap handled on pointer up: its click must not hit whatever has appeared
 * under the finger since.
 */
export const swallowClickNear = (x: number, y: number, ms = afterTapMs) =>
  swallowClick(ms, ({ clientX, clientY }) => Math.hypot(clientX - x, clientY - y) <= nearPx);

/** Keeps a press that has just begun, and its click, from everything on the page. */
export function swallowPress(event: PointerEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
  swallowClickNear(event.clientX, event.clientY);
}
