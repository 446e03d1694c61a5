/**
 * Stops the next click that `fits`, wherever it goes, if it comes within a time. Answers how to set another time, and
 * the signal that tells when the wait is over.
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

/** Stops the click that the end of the present press makes: the press has acted already. */
export function swallowNextClick(): void {
  const { endIn, signal } = swallowClick(longestHoldMs);
  window.addEventListener('pointerup', () => endIn(afterReleaseMs), { capture: true, signal });
  window.addEventListener('pointercancel', () => endIn(0), { capture: true, signal });
}

const nearPx = 24;
const afterTapMs = 600;

/**
 * Stops the next click close to a point. For a tap that was already acted on when the finger lifted: what has come to
 * stand under the finger meanwhile must not be pressed by it.
 */
export const swallowClickNear = (x: number, y: number) =>
  swallowClick(afterTapMs, ({ clientX, clientY }) => Math.hypot(clientX - x, clientY - y) <= nearPx);
