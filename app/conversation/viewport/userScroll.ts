import { scrolledByArrow } from '~/shell/dpad/dpadMode';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { fromBottom } from './distance';

const directions: Partial<Record<string, number>> = {
  PageUp: -1,
  ArrowUp: -1,
  Home: -1,
  PageDown: 1,
  ArrowDown: 1,
  End: 1,
  ' ': 1,
};
const pressedBySpace = 'button, summary, [role="button"], [role="menuitem"], [role="option"]';

const hasRoom = (box: Element, by: number) => (by < 0 ? box.scrollTop > 0 : fromBottom(box) >= 1);

/** Whether scrolling over an element is for the view, and not for a list inside it. */
function isForView(view: HTMLElement, over: EventTarget | null, by: number): boolean {
  if (!by || !(over instanceof Element) || !view.contains(over)) return false;
  for (let box: Element | null = over; box && box !== view; box = box.parentElement) {
    if (hasRoom(box, by) && /auto|scroll/.test(getComputedStyle(box).overflowY)) return false;
  }
  return true;
}

/** Gives a view the focus once a key is to scroll it and nothing else has the focus. Returns a function that ends this. */
export function focusForScrollKeys(view: HTMLElement): () => void {
  const onKey = ({ key }: KeyboardEvent) => {
    if (directions[key] && document.activeElement?.matches('body, h1, main')) view.focus({ preventScroll: true });
  };
  window.addEventListener('keydown', onKey, { passive: true });
  return () => window.removeEventListener('keydown', onKey);
}

/**
 * Calls back when the user scrolls the view with a wheel, a finger, a key or its scroll bar, or by dragging a selection over
 * its edge, and not when the page does. The view may already have moved then, or not move at all, because it is at its end.
 */
export function onUserScroll(view: HTMLElement, moved: (event: Event) => void): () => void {
  const listeners = new AbortController();
  const passive = { passive: true, signal: listeners.signal };
  const check = (event: Event, by: number, over = event.target) => {
    if (isForView(view, over, by)) moved(event);
  };

  const onWheel = (event: WheelEvent) => {
    if (Math.abs(event.deltaY) >= Math.abs(event.deltaX)) check(event, event.deltaY);
  };
  let finger = { x: 0, y: 0 };
  const onTouch = (event: TouchEvent) => {
    const { clientX: x, clientY: y } = event.touches[0] ?? event.changedTouches[0] ?? { clientX: 0, clientY: 0 };
    const [across, along] = [finger.x - x, finger.y - y];
    finger = { x, y };
    if (event.type === 'touchmove' && Math.abs(along) >= Math.abs(across)) check(event, along);
  };
  const onKey = (event: KeyboardEvent) => {
    const by = directions[event.key];
    if (!by) return;
    const { activeElement } = document;
    if (event.defaultPrevented || isTextFieldFocused() || (event.key === ' ' && activeElement?.matches(pressedBySpace)))
      return;
    check(event, event.shiftKey ? -by : by, activeElement);
  };
  const onArrow = () => {
    const { box, press } = scrolledByArrow.get() ?? {};
    if (box === view && press) moved(press);
  };
  const onDrag = (event: PointerEvent) => {
    if (!event.buttons || event.pointerType !== 'mouse') return;
    const { top, bottom } = view.getBoundingClientRect();
    const by = Math.min(0, event.clientY - top) || Math.max(0, event.clientY - bottom);
    if (by) check(event, by, getSelection()?.anchorNode?.parentElement ?? null);
  };
  view.addEventListener('wheel', onWheel, passive);
  view.addEventListener('touchstart', onTouch, passive);
  view.addEventListener('touchmove', onTouch, passive);
  // The rows and the footer fill the view, except for its scroll bar.
  view.addEventListener('pointerdown', (event) => event.target === view && moved(event), passive);
  window.addEventListener('pointermove', onDrag, passive);
  const stopFocusing = focusForScrollKeys(view);
  window.addEventListener('keydown', onKey, passive);
  const stopArrows = scrolledByArrow.subscribe(onArrow);
  return () => {
    stopArrows();
    stopFocusing();
    listeners.abort();
  };
}
