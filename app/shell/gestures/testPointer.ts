/** A simulated finger for browser tests. Positions are relative to where it went down. */
export function pressOn(element: Element, options: PointerEventInit = {}) {
  const { left, top, width, height } = element.getBoundingClientRect();
  const from = { x: left + width / 2, y: top + height / 2 };
  const at = { x: 0, y: 0, ms: 1_000 };
  const dispatch = (type: string) => {
    const place = { clientX: from.x + at.x, clientY: from.y + at.y };
    const press = { pointerId: 7, isPrimary: true, pointerType: 'touch', button: 0, detail: 1 };
    const event = new PointerEvent(type, { bubbles: true, cancelable: true, ...press, ...place, ...options });
    Object.defineProperty(event, 'timeStamp', { value: at.ms });
    element.dispatchEvent(event);
    return event;
  };
  dispatch('pointerdown');

  const finger = {
    /** Moves to a distance from the start, in a time since the start. */
    to(x: number, y: number, ms = 500) {
      Object.assign(at, { x, y, ms: 1_000 + ms });
      dispatch('pointermove');
      return finger;
    },
    cancel: () => dispatch('pointercancel'),
    /** Lifts the finger and dispatches the click. Returns whether the click was not prevented. */
    lift() {
      dispatch('pointerup');
      return !dispatch('click').defaultPrevented;
    },
  };
  return finger;
}
