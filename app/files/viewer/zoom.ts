/** A picture's scale and its offset in px, applied about its top-left corner. */
export interface Zoom {
  s: number;
  x: number;
  y: number;
}

export interface Point {
  x: number;
  y: number;
}

interface Rect extends Point {
  width: number;
  height: number;
}

/** The box in the page, and the unzoomed picture in the box. */
export interface Geometry {
  box: Rect;
  picture: Rect;
}

export const unzoomed: Zoom = { s: 1, x: 0, y: 0 };
const maxZoom = 5;

const between = (least: number, value: number, most: number) => Math.max(least, Math.min(value, most));
const limitScale = (scale: number) => between(1, scale, maxZoom);

function clampAxis(position: number, size: number, boxSize: number, offset: number): number {
  if (size <= boxSize) return (boxSize - size) / 2 - offset;
  return between(boxSize - size - offset, position, -offset);
}

/** Keeps the picture centred on an axis where it fits its box, and lets no gap open on one where it doesn't. */
export function clampZoom(zoom: Zoom, { box, picture }: Geometry): Zoom {
  const s = limitScale(zoom.s);
  if (s === 1) return unzoomed;
  return {
    s,
    x: clampAxis(zoom.x, picture.width * s, box.width, picture.x),
    y: clampAxis(zoom.y, picture.height * s, box.height, picture.y),
  };
}

/** Scales the picture so that the spot which was under `focus` ends up under `target`. */
export function zoomAbout(from: Zoom, focus: Point, target: Point, scale: number, geometry: Geometry): Zoom {
  const s = limitScale(scale);
  const position = (axis: 'x' | 'y') => {
    const corner = geometry.box[axis] + geometry.picture[axis];
    const spot = (focus[axis] - corner - from[axis]) / from.s;
    return target[axis] - corner - spot * s;
  };
  return clampZoom({ s, x: position('x'), y: position('y') }, geometry);
}
