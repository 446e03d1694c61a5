const near = 24;

/**
 * Stops the next click close to a point, within a time. For a tap that was already acted on when the finger lifted:
 * what has come to stand under the finger meanwhile must not be pressed by it.
 */
export function swallowClickNear(x: number, y: number, ms = 600): void {
  const swallow = (event: MouseEvent) => {
    if (Math.hypot(event.clientX - x, event.clientY - y) > near) return;
    event.preventDefault();
    event.stopPropagation();
    stop();
  };
  const stop = () => {
    clearTimeout(timer);
    window.removeEventListener('click', swallow, true);
  };
  const timer = setTimeout(stop, ms);
  window.addEventListener('click', swallow, true);
}
