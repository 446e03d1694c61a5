import { isTouchKeyboardUp } from './keyboard';

/** Browsers give this code to a key that an input method has taken, such as the Enter that confirms a conversion. */
const takenKey = 229;

/**
 * Closes the on-screen keyboard when its search key is pressed in a search box, as it covers what was found. A form does
 * so itself, once it is submitted. Returns a function that ends this.
 */
export function closeKeyboardOnSearch(): () => void {
  const onKeyDown = (event: KeyboardEvent) => {
    const { key, keyCode, defaultPrevented, target: box } = event;
    // Android’s keyboards leave the last word open, so `isComposing` is true for their search key as well.
    if (key !== 'Enter' || keyCode === takenKey || defaultPrevented) return;
    if (!(box instanceof HTMLInputElement) || box.type !== 'search' || box.form || !isTouchKeyboardUp()) return;
    // Arrow-key navigation would take it for an Enter on nothing, and focus a control.
    event.preventDefault();
    box.blur();
  };
  window.addEventListener('keydown', onKeyDown);
  return () => window.removeEventListener('keydown', onKeyDown);
}
