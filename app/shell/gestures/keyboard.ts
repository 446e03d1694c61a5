import { onViewportResize, viewportHeight } from '~/lib/dom/layout';

/** The keyboard takes at least this part of the tallest height that was seen. */
const leftOver = 0.8;

let tallest = 0;
const noteHeight = () => {
  tallest = Math.max(tallest, globalThis.innerHeight || 0, viewportHeight());
};
noteHeight();
onViewportResize(noteHeight);
globalThis.screen?.orientation?.addEventListener?.('change', () => {
  tallest = 0;
});

/** Whether the user is in a field that takes text. */
export function isTextFieldFocused(): boolean {
  const focused = globalThis.document?.activeElement;
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea, select'));
}

/** Whether the on-screen keyboard covers a part of the page. */
export function isKeyboardUp(): boolean {
  if (!isTextFieldFocused()) return false;
  noteHeight();
  return viewportHeight() < leftOver * tallest;
}

/** For a key's pointer down: leaves the focus in the text field, so that the keyboard stays up. */
export function preventWhileKeyboardUp(event: { preventDefault(): void }): void {
  if (isKeyboardUp()) event.preventDefault();
}

/** For the press on a key: the text field keeps the focus, and with it the on-screen keyboard. */
export const keepFocus = (event: { preventDefault(): void }): void => event.preventDefault();
