import { createStore } from '~/lib/store';
import { clampZoom, type Geometry, type Point, unzoomed, type Zoom, zoomAbout } from './zoom';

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
  private longPress?: ReturnType<typeof setTimeout>;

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
    this.longPress = setTimeout(() => {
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
    clearTimeout(this.longPress);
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
