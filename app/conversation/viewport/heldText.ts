import { isMainPress } from '~/shell/gestures/press';
import { pageSelector } from '~/shell/pageSelectors';

/** After a press, the text rests this long, for the second click of a double click and for what the press does. */
const restMs = 400;

function isSelected(messages: Element | null): boolean {
  const { isCollapsed = true, anchorNode = null, focusNode = null } = getSelection() ?? {};
  return !isCollapsed && messages !== null && (messages.contains(anchorNode) || messages.contains(focusNode));
}

/**
 * Calls back when the user begins to hold the text of a conversation, with a pointer that is down on it or by selecting
 * some of it, and when they let go.
 */
export function onTextHeld(view: HTMLElement, changed: (isHeld: boolean) => void): () => void {
  const listeners = new AbortController();
  const options = { capture: true, passive: true, signal: listeners.signal };
  const messages = () => view.querySelector(pageSelector.messages);
  let isPressed = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const check = () => changed(isPressed || isSelected(messages()));
  const onDown = (event: PointerEvent) => {
    if (!isMainPress(event) || !messages()?.contains(event.target as Node)) return;
    clearTimeout(timer);
    isPressed = true;
    check();
  };
  const onUp = ({ isPrimary }: PointerEvent) => {
    if (!isPrimary || !isPressed) return;
    clearTimeout(timer);
    timer = setTimeout(() => {
      isPressed = false;
      check();
    }, restMs);
  };
  view.addEventListener('pointerdown', onDown, options);
  window.addEventListener('pointerup', onUp, options);
  window.addEventListener('pointercancel', onUp, options);
  document.addEventListener('selectionchange', check, options);
  return () => {
    listeners.abort();
    clearTimeout(timer);
  };
}
