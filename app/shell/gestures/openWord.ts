import { isTextFieldFocused } from './keyboard';

/** Notes how far a text box and all that is around it are scrolled. Returns a function that goes back there. */
export function noteScrollPlaces(box: Element | null): () => void {
  const places: { element: Element; top: number }[] = [];
  for (let element = box; element; element = element.parentElement) places.push({ element, top: element.scrollTop });
  return () => {
    for (const { element, top } of places) {
      // Otherwise this would end a smooth scroll.
      if (element.scrollTop !== top) element.scrollTop = top;
    }
  };
}

/**
 * Android’s keyboards leave the last word open until a blank. When its box then loses the focus, Chrome first scrolls back to
 * it, also between the press and the release of a tap on something far below. This keeps the user’s place. Returns a function
 * that ends it.
 */
export function keepPlaceOnPress(): () => void {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  let goBack: (() => void) | undefined;
  const note = ({ target }: Event) => {
    const box = document.activeElement;
    const leaves = isTextFieldFocused() && target instanceof Node && !box?.contains(target);
    goBack = leaves ? noteScrollPlaces(box) : undefined;
  };
  const forget = () => {
    goBack = undefined;
  };
  const leave = () => {
    goBack?.();
    forget();
  };
  // A finger that is held down opens a menu before its `mousedown`, and a page may have moved by the time of that.
  for (const type of ['pointerdown', 'mousedown']) document.addEventListener(type, note, options);
  document.addEventListener('focusout', leave, options);
  // Later on, it would undo what the user has scrolled since.
  for (const type of ['pointerup', 'pointercancel', 'mouseup']) document.addEventListener(type, forget, options);
  return () => listeners.abort();
}
