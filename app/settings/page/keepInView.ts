const settleMs = 3_000;
const userInput = ['pointerdown', 'wheel', 'keydown'];

/**
 * A ref that scrolls its element to the top of the view. The sections around it are still loading, so it does so again
 * whenever the page's height changes, until the user takes over.
 */
export function keepInView(element: HTMLElement | null): (() => void) | undefined {
  if (!element) return;
  const observer = new ResizeObserver(() => element.scrollIntoView({ block: 'start' }));
  observer.observe(element.parentElement ?? element);

  const listening = new AbortController();
  const stop = () => {
    observer.disconnect();
    listening.abort();
    clearTimeout(timer);
  };
  const timer = setTimeout(stop, settleMs);
  for (const name of userInput) window.addEventListener(name, stop, { signal: listening.signal, passive: true });
  return stop;
}
