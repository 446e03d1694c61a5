import { isTakenByInputMethod, isTouchKeyboardUp } from './keyboard';
import { noteScrollPlaces } from './openWord';

/** Closes the on-screen keyboard, which covers what was found. Returns whether it was up. */
export function closeTouchKeyboard(box: HTMLElement): boolean {
  if (!isTouchKeyboardUp()) return false;
  const goBack = noteScrollPlaces(box);
  box.blur();
  goBack();
  return true;
}

/**
 * Closes the on-screen keyboard when its search key is pressed in a search box, as it covers what was found. A form does
 * so itself, once it is submitted. Returns a function that ends this.
 */
export function closeKeyboardOnSearch(): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, defaultPrevented, target: box } = event;
    if (key !== 'Enter' || isTakenByInputMethod(event) || defaultPrevented) return;
    if (!(box instanceof HTMLInputElement) || box.type !== 'search' || box.form) return;
    // Arrow-key navigation would take it for an Enter on nothing, and focus a control.
    if (closeTouchKeyboard(box)) event.preventDefault();
  };
  window.addEventListener('keydown', onKeyDown);
  return () => window.removeEventListener('keydown', onKeyDown);
}
