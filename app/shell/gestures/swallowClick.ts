const always = () => true;

/**
 * Stops the next click that `fits`, wherever it goes, if it comes within a time. Answers how to set another time, and
 * the signal that tells when the wait is over.
 */
export function swallowClick(ms: number, fits: (click: MouseEvent) => boolean = always) {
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

const longestHold = 30_000;
const afterRelease = 400;

/** Stops the click that the end of the present press makes: the press has acted already. */
export function swallowNextClick(): void {
  const { endIn, signal } = swallowClick(longestHold);
  window.addEventListener('pointerup', () => endIn(afterRelease), { capture: true, signal });
  window.addEventListener('pointercancel', () => endIn(0), { capture: true, signal });
}
