/** A finger for browser tests: it goes where and when it is told to. Positions are relative to where it went down. */
export function pressOn(element: Element, options: PointerEventInit = {}) {
  const { left, top, width, height } = element.getBoundingClientRect();
  const from = { x: left + width / 2, y: top + height / 2 };
  const at = { x: 0, y: 0, ms: 1_000 };
  const tell = (type: string) => {
    const place = { clientX: from.x + at.x, clientY: from.y + at.y };
    const press = { pointerId: 7, isPrimary: true, pointerType: 'touch', button: 0, detail: 1 };
    const event = new PointerEvent(type, { bubbles: true, cancelable: true, ...press, ...place, ...options });
    Object.defineProperty(event, 'timeStamp', { value: at.ms });
    element.dispatchEvent(event);
    return event;
  };
  tell('pointerdown');

  const finger = {
    /** Moves to a distance from the start, in a time since the start. */
    to(x: number, y: number, ms = 500) {
      Object.assign(at, { x, y, ms: 1_000 + ms });
      tell('pointermove');
      return finger;
    },
    cancel: () => tell('pointercancel'),
    /** Lifts the finger; the browser makes a click of it. Answers whether the click got through. */
    lift() {
      tell('pointerup');
      return !tell('click').defaultPrevented;
    },
  };
  return finger;
}
