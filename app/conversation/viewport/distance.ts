import { isTextFieldFocused } from '~/shell/gestures/keyboard';

/** How far the view's end is above the end of what it scrolls. */
export const fromBottom = (view: HTMLElement) => view.scrollHeight - view.scrollTop - view.clientHeight;

/** Calls back whenever the height of the content or of the view itself changes, before it is painted. */
export function onResize(view: HTMLElement, changed: () => void): () => void {
  const observer = new ResizeObserver(changed);
  for (const element of [view, ...view.children]) observer.observe(element);
  return () => observer.disconnect();
}

const scrollKeys = ['PageUp', 'PageDown', 'ArrowUp', 'ArrowDown', 'Home', 'End', ' '];

/** Calls back when the user moves the view with a wheel, a finger or a key, and not when the page does. */
export function onUserScroll(view: HTMLElement, moved: () => void): () => void {
  const onKey = ({ key }: KeyboardEvent) => {
    if (scrollKeys.includes(key) && !isTextFieldFocused()) moved();
  };
  const over = new AbortController();
  const { signal } = over;
  view.addEventListener('wheel', moved, { passive: true, signal });
  view.addEventListener('touchmove', moved, { passive: true, signal });
  window.addEventListener('keydown', onKey, { signal });
  return () => over.abort();
}
