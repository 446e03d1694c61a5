import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import { capturePointer, isMainPress } from '~/shell/gestures/press';

const dragPx = 8;
const edgePx = 4;

interface Point {
  x: number;
  y: number;
}

interface Press {
  pointerId: number;
  from: Point;
  offset: Point;
  box: DOMRect;
}

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

/** Props that let the user drag a floating key out of the way. The click that ends a drag does nothing. */
export function useDragOffset() {
  const [offset, setOffset] = useState<Point>({ x: 0, y: 0 });
  const press = useRef<Press>(undefined);
  const dragged = useRef(false);
  const release = () => {
    press.current = undefined;
  };
  return {
    style: { touchAction: 'none', translate: offset.x || offset.y ? `${offset.x}px ${offset.y}px` : undefined },
    onPointerDown(event: PointerEvent<HTMLElement>) {
      dragged.current = false;
      if (!isMainPress(event)) return;
      const { pointerId, clientX: x, clientY: y, currentTarget } = event;
      press.current = { pointerId, from: { x, y }, offset, box: currentTarget.getBoundingClientRect() };
      // At once, since a quick mouse leaves the key with its first move.
      capturePointer(currentTarget, pointerId);
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const held = press.current;
      if (held?.pointerId !== event.pointerId) return;
      const dx = event.clientX - held.from.x;
      const dy = event.clientY - held.from.y;
      if (!dragged.current && Math.hypot(dx, dy) < dragPx) return;
      dragged.current = true;
      setOffset({
        x: held.offset.x + clamp(dx, edgePx - held.box.left, innerWidth - edgePx - held.box.right),
        y: held.offset.y + clamp(dy, edgePx - held.box.top, innerHeight - edgePx - held.box.bottom),
      });
    },
    onPointerUp: release,
    onPointerCancel: release,
    onClickCapture(event: MouseEvent) {
      // A click with `detail` 0 comes from the keyboard.
      if (dragged.current && event.detail > 0) event.stopPropagation();
      dragged.current = false;
    },
  };
}
