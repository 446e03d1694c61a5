/** How far the view's end is above the end of what it scrolls. */
export const fromBottom = (view: HTMLElement) => view.scrollHeight - view.scrollTop - view.clientHeight;

/** Calls back whenever the height of the content or of the view itself changes, before it is painted. */
export function onResize(view: HTMLElement, changed: () => void): () => void {
  const observer = new ResizeObserver(changed);
  for (const element of [view, ...view.children]) observer.observe(element);
  return () => observer.disconnect();
}

/** Calls back when the user moves the view with a wheel, a finger or a key, and not when the page does. */
export function onUserScroll(view: HTMLElement, moved: () => void): () => void {
  const scrollKeys = ['PageUp', 'PageDown', 'ArrowUp', 'ArrowDown', 'Home', 'End', ' '];
  const onKey = ({ key, target }: KeyboardEvent) => {
    const writes = target instanceof Element && target.closest('textarea, input, [contenteditable]');
    if (scrollKeys.includes(key) && !writes) moved();
  };
  view.addEventListener('wheel', moved, { passive: true });
  view.addEventListener('touchmove', moved, { passive: true });
  window.addEventListener('keydown', onKey);
  return () => {
    view.removeEventListener('wheel', moved);
    view.removeEventListener('touchmove', moved);
    window.removeEventListener('keydown', onKey);
  };
}
