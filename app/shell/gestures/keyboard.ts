import { onViewportResize, viewportHeight } from '~/lib/dom/layout';
import { pageSelector } from '~/shell/pageSelectors';

/** The keyboard counts as up when the viewport is below this fraction of its tallest height. */
const leftOver = 0.8;

let tallest = 0;
const noteHeight = () => {
  tallest = Math.max(tallest, globalThis.innerHeight || 0, viewportHeight());
};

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

/** Whether that is the keyboard of a touch screen. To `isKeyboardUp`, a laptop's window that has become lower looks the same. */
export const isTouchKeyboardUp = (): boolean => isKeyboardUp() && matchMedia('(pointer: coarse)').matches;

/** Browsers give this code to a key that an input method has taken. */
const takenKey = 229;

/**
 * Whether an input method has taken a key, such as the Enter that confirms a Japanese word. `isComposing` doesn’t tell: it is
 * also true for the Enter of an Android keyboard, which leaves the last word open until a blank.
 */
export const isTakenByInputMethod = ({ keyCode }: { keyCode: number }): boolean => keyCode === takenKey;

/** For a key's pointer down: leaves the focus in the text field, so that the keyboard stays up. */
export function preventWhileKeyboardUp(event: { preventDefault(): void }): void {
  if (isKeyboardUp()) event.preventDefault();
}

/** Pointer-down handler that keeps the focus, and the on-screen keyboard, in the text field. */
export const keepFocus = (event: { preventDefault(): void }): void => event.preventDefault();

/** Above this scale the user has zoomed in, and the page keeps its height. */
const zoomedIn = 1.01;
/** A header and a text box take as much together. */
const leastPx = 180;

/** Safari moves the page up to show a text box, and leaves it there once the page has given way to the keyboard. */
function moveBack({ height, pageTop }: VisualViewport): void {
  const isInSheet = document.activeElement?.closest(pageSelector.overlays);
  if (pageTop && document.body.offsetHeight <= height && !isInSheet) window.scrollTo(0, 0);
}

/**
 * Gives the pages the height that the keyboard leaves them, as `--vvh`, and notes the window's height without a keyboard,
 * which `isKeyboardUp` compares against. Call it before the first screen is drawn, which would be laid out anew.
 */
export function followViewport(): void {
  const viewport = window.visualViewport;
  const { classList, style } = document.documentElement;
  const follow = () => {
    noteHeight();
    if (!viewport || viewport.scale > zoomedIn) return;
    style.setProperty('--vvh', `${Math.floor(viewport.height)}px`);
    classList.toggle('keyboard-crowds', viewport.height < leastPx && isTextFieldFocused());
    moveBack(viewport);
  };
  follow();
  onViewportResize(follow);
  viewport?.addEventListener('scroll', () => isKeyboardUp() && viewport.scale <= zoomedIn && moveBack(viewport));
  screen.orientation?.addEventListener('change', () => {
    tallest = 0;
  });
}
