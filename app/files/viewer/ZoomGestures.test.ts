/*
 * Drives the gesture class with made-up pointers and reads the resulting zoom and pull from its
 * stores. Fake timers stand in for the long-press wait, whereas taps carry their own times. The
 * host's fixed geometry makes the expected offsets computable by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { unzoomed, ZoomGestures } from './ZoomGestures';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A 400 × 200 picture in the middle of a 400 × 800 box. */
function setUp() {
  const gestures = new ZoomGestures();
  const host = {
    geometry: () => ({
      box: { x: 0, y: 0, width: 400, height: 800 },
      picture: { x: 0, y: 300, width: 400, height: 200 },
    }),
    onSwipeClose: vi.fn(),
    onLongPress: vi.fn(),
  };
  const down = (x: number, y: number, id = 1) => gestures.down(id, { x, y }, host);
  const move = (x: number, y: number, id = 1) => gestures.move(id, { x, y }, host);
  const up = (id = 1, at = 0) => gestures.up(id, at, host);
  const tap = (x: number, at: number) => {
    down(x, 400);
    up(1, at);
  };
  return { ...host, down, move, up, tap, zoom: gestures.zoom.get, swipe: gestures.swipe.get };
}

test('a double tap zooms about the finger, centred where the picture still fits; another zooms out', () => {
  const { tap, zoom } = setUp();
  tap(100, 0);
  tap(100, 300);
  // Neither pair counts yet: 300 ms and 30 px are each just outside the limits.
  tap(130, 400);
  expect(zoom()).toBe(unzoomed);
  tap(120, 500);
  // Across, 120 - 120 × 2 = -120; down, the 400 px height still fits, so centring gives (800 -
  // 400) / 2 - 300 = -100.
  expect(zoom()).toEqual({ s: 2, x: -120, y: -100 });
  // A double tap clears the remembered tap, so this one starts a new pair.
  tap(120, 600);
  expect(zoom().s).toBe(2);
  tap(120, 700);
  expect(zoom()).toBe(unzoomed);
});

test('a pinch stays between 1 and 5, and the finger that remains pans no further than the edge', () => {
  const { down, move, up, zoom, onSwipeClose } = setUp();
  down(180, 400);
  down(220, 400, 2);
  move(190, 400, 2);
  expect(zoom()).toBe(unzoomed);
  // The fingers go from 40 to 420 px apart, a scale of 10.5 that is cut to 5.
  move(600, 400, 2);
  expect(zoom().s).toBe(5);
  up(2);
  move(3000, 3000);
  up();
  // The upper limit is the negated picture offset, hence `-0` across, which `toEqual` tells from
  // 0.
  expect(zoom()).toEqual({ s: 5, x: -0, y: -300 });
  expect(onSwipeClose).not.toHaveBeenCalled();
});

test.each([
  [100, 0],
  [120, 1],
])('pulling down %i px closes %i times', (pull, times) => {
  const { down, move, up, swipe, onSwipeClose } = setUp();
  down(0, 0);
  move(0, pull);
  expect(swipe()).toBe(pull);
  up();
  expect(swipe()).toBe(0);
  expect(onSwipeClose).toHaveBeenCalledTimes(times);
});

test('a long press needs one still finger, and then freezes the picture', () => {
  const { down, move, up, onLongPress, onSwipeClose } = setUp();
  // Moving 11 px exceeds the slop of 10, and a second finger starts a pinch; either ends the wait.
  for (const disturb of [() => move(11, 0), () => down(50, 50, 2)]) {
    down(0, 0);
    disturb();
    vi.advanceTimersByTime(560);
    up(1);
    up(2);
  }
  expect(onLongPress).not.toHaveBeenCalled();

  down(0, 0);
  vi.advanceTimersByTime(560);
  // This would be far enough to close, but a held gesture ignores movement.
  move(0, 200);
  up();
  expect(onLongPress).toHaveBeenCalledOnce();
  expect(onSwipeClose).not.toHaveBeenCalled();
});
