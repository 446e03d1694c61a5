import { type PointerEvent, useEffect, useRef, useState } from 'react';
import { useStore } from '~/lib/store';
import { type Geometry, ZoomGestures, type ZoomHost } from './ZoomGestures';

interface ZoomImageProps {
  src: string;
  alt: string;
  onError?: () => void;
  onSwipeClose?: () => void;
  onLongPress?: () => void;
}

const pointOf = ({ clientX, clientY }: { clientX: number; clientY: number }) => ({ x: clientX, y: clientY });

/** The offsets are the layout's, so they don't change with the picture's transform. */
function measure(box: HTMLElement, picture: HTMLElement | null): Geometry {
  const { offsetLeft: x, offsetTop: y, offsetWidth: width, offsetHeight: height } = picture ?? box;
  return { box: box.getBoundingClientRect(), picture: { x, y, width, height } };
}

/** A picture fitted into its box, which the user can zoom, pan, pull down and hold. */
export function ZoomImage({ src, alt, onError, onSwipeClose, onLongPress }: ZoomImageProps) {
  const box = useRef<HTMLDivElement>(null);
  const picture = useRef<HTMLImageElement>(null);
  const [gestures] = useState(() => new ZoomGestures());
  const { s, x, y } = useStore(gestures.zoom);
  const swipe = useStore(gestures.swipe);

  useEffect(() => {
    const element = box.current;
    if (!element) return;
    const onWheel = (event: WheelEvent) => {
      if (!event.ctrlKey) return;
      event.preventDefault();
      gestures.wheel(pointOf(event), event.deltaY, measure(element, picture.current));
    };
    // React's wheel listeners are passive, and could not keep the browser from zooming the page.
    element.addEventListener('wheel', onWheel, { passive: false });
    return () => {
      element.removeEventListener('wheel', onWheel);
      gestures.cancelLongPress();
    };
  }, [gestures]);

  const hostOf = ({ currentTarget }: PointerEvent<HTMLElement>): ZoomHost => ({
    geometry: () => measure(currentTarget, picture.current),
    onSwipeClose,
    onLongPress,
  });
  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    event.currentTarget.setPointerCapture(event.pointerId);
    gestures.down(event.pointerId, pointOf(event), hostOf(event));
  };
  const onPointerUp = (event: PointerEvent<HTMLElement>) =>
    gestures.up(event.pointerId, event.timeStamp, hostOf(event));

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the gestures only repeat what the viewer's keys do, or zoom
    <div
      ref={box}
      className="zoom-box"
      data-testid="zoom-box"
      onPointerDown={onPointerDown}
      onPointerMove={(event) => gestures.move(event.pointerId, pointOf(event), hostOf(event))}
      onPointerUp={onPointerUp}
      onPointerCancel={onPointerUp}
      onContextMenu={onLongPress && ((event) => event.preventDefault())}
    >
      <img
        ref={picture}
        src={src}
        alt={alt}
        draggable={false}
        referrerPolicy="no-referrer"
        data-testid="zoom-image"
        onError={onError}
        data-scale={s.toFixed(2)}
        style={{ transform: `translate(${x}px, ${y + swipe}px) scale(${s})`, opacity: Math.max(0.4, 1 - swipe / 400) }}
      />
    </div>
  );
}
