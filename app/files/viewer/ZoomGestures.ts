import { createStore } from '~/lib/store';
import { afterHold } from '~/shell/gestures/useHeldKey';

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
function clampZoom(zoom: Zoom, { box, picture }: Geometry): Zoom {
  const s = limitScale(zoom.s);
  if (s === 1) return unzoomed;
  return {
    s,
    x: clampAxis(zoom.x, picture.width * s, box.width, picture.x),
    y: clampAxis(zoom.y, picture.height * s, box.height, picture.y),
  };
}

/** Scales the picture so that the spot which was under `focus` ends up under `target`. */
function zoomAbout(from: Zoom, focus: Point, target: Point, scale: number, geometry: Geometry): Zoom {
  const s = limitScale(scale);
  const position = (axis: 'x' | 'y') => {
    const corner = geometry.box[axis] + geometry.picture[axis];
    const spot = (focus[axis] - corner - from[axis]) / from.s;
    return target[axis] - corner - spot * s;
  };
  return clampZoom({ s, x: position('x'), y: position('y') }, geometry);
}

const doubleTapMs = 300;
const doubleTapPx = 30;
const doubleTapZoom = 2;
/** A pointer that moves further is neither a tap nor a long press. */
const tapSlopPx = 10;
const closeDistancePx = 110;
const longPressMs = 550;

/** What the picture's owner offers at the moment of a gesture. */
export interface ZoomHost {
  geometry(): Geometry;
  onSwipeClose?: () => void;
  onLongPress?: () => void;
}

type Gesture =
  | { kind: 'pan' | 'swipe'; from: Zoom; start: Point; moved: boolean }
  | { kind: 'pinch'; from: Zoom; centre: Point; distance: number }
  /** After a long press nothing moves until every pointer has lifted. */
  | { kind: 'held' };

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);
const midpoint = (a: Point, b: Point) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

/** Turns the pointers on a picture into pinch, pan, double tap, swipe to close and long press. */
export class ZoomGestures {
  readonly zoom = createStore(unzoomed);
  /** How far the unzoomed picture is being pulled down, in px. */
  readonly swipe = createStore(0);

  private readonly pointers = new Map<number, Point>();
  private gesture?: Gesture;
  private lastTap?: Point & { at: number };
  private endWait?: () => void;

  down(id: number, point: Point, { onLongPress }: ZoomHost): void {
    this.pointers.set(id, point);
    this.cancelLongPress();
    if (this.gesture?.kind === 'held') return;
    this.swipe.set(0);
    if (this.pointers.size > 1) {
      this.continueWithRemaining();
      return;
    }

    const from = this.zoom.get();
    this.gesture = { kind: from.s > 1 ? 'pan' : 'swipe', from, start: point, moved: false };
    if (!onLongPress) return;
    this.endWait = afterHold(() => {
      this.gesture = { kind: 'held' };
      this.swipe.set(0);
      onLongPress();
    }, longPressMs);
  }

  move(id: number, point: Point, host: ZoomHost): void {
    if (!this.pointers.has(id)) return;
    this.pointers.set(id, point);
    const { gesture } = this;
    if (!gesture || gesture.kind === 'held') return;
    const { from } = gesture;

    if (gesture.kind === 'pinch') {
      const [a = point, b = point] = this.pointers.values();
      const scale = (from.s * distance(a, b)) / gesture.distance;
      this.zoom.set(zoomAbout(from, gesture.centre, midpoint(a, b), scale, host.geometry()));
      return;
    }
    if (distance(point, gesture.start) > tapSlopPx) {
      gesture.moved = true;
      this.cancelLongPress();
    }
    const dx = point.x - gesture.start.x;
    const dy = point.y - gesture.start.y;
    if (gesture.kind === 'pan')
      this.zoom.set(clampZoom({ s: from.s, x: from.x + dx, y: from.y + dy }, host.geometry()));
    else if (host.onSwipeClose) this.swipe.set(Math.max(0, dy));
  }

  /** A pointer lifted or was cancelled, at a moment in ms. */
  up(id: number, at: number, host: ZoomHost): void {
    const point = this.pointers.get(id);
    if (!point) return;
    this.pointers.delete(id);
    this.cancelLongPress();
    const { gesture } = this;
    if (this.pointers.size) {
      if (gesture?.kind !== 'held') this.continueWithRemaining();
      return;
    }

    const pulled = this.swipe.get();
    this.swipe.set(0);
    this.gesture = undefined;
    if (pulled > closeDistancePx) host.onSwipeClose?.();
    else if (gesture && 'moved' in gesture && !gesture.moved) this.tap(point, at, host);
  }

  /** Ctrl + wheel, which is also how a trackpad reports a pinch. */
  wheel(point: Point, deltaY: number, geometry: Geometry): void {
    this.zoom.set((from) => zoomAbout(from, point, point, from.s * Math.exp(-deltaY / 200), geometry));
  }

  cancelLongPress(): void {
    this.endWait?.();
  }

  /** Starts anew from the pointers that are down: two pinch, one pans a zoomed picture. */
  private continueWithRemaining(): void {
    const [a, b] = this.pointers.values();
    const from = this.zoom.get();
    if (a && b) this.gesture = { kind: 'pinch', from, centre: midpoint(a, b), distance: distance(a, b) || 1 };
    else this.gesture = a && from.s > 1 ? { kind: 'pan', from, start: a, moved: true } : undefined;
  }

  private tap(point: Point, at: number, host: ZoomHost): void {
    const last = this.lastTap;
    const isDouble = last && at - last.at < doubleTapMs && distance(point, last) < doubleTapPx;
    this.lastTap = isDouble ? undefined : { ...point, at };
    if (!isDouble) return;
    this.zoom.set((from) => (from.s > 1 ? unzoomed : zoomAbout(from, point, point, doubleTapZoom, host.geometry())));
  }
}
