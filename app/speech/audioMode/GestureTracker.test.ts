/*
 * Replays made-up strokes through a GestureTracker and compares the gestures it reports. Time is
 * faked, so the limits for taps and long presses can be tested to the millisecond.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { systemClock } from '~/lib/time';
import { GestureTracker } from './GestureTracker';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Left empty, it is a tap: one small, still finger for 50 ms.
 */
interface Stroke {
  fingers?: number;
  dx?: number;
  dy?: number;
  ms?: number;
  size?: number;
  end?: 'up' | 'cancel';
  /** The pause before it. */
  after?: number;
}

function gesturesOf(strokes: Stroke[]): string[] {
  const gestures: string[] = [];
  const tracker = new GestureTracker(systemClock, (gesture) => gestures.push(gesture));
  for (const { fingers = 1, dx = 0, dy = 0, ms = 50, size = 10, end = 'up', after = 50 } of strokes) {
    const ids = Array.from({ length: fingers }, (_, id) => id);
    // The height stays at 9, so `size` alone decides whether a contact is a palm.
    const moved = (pointerId: number) => ({ pointerId, clientX: 100 + dx, clientY: 100 + dy, width: size, height: 9 });
    vi.advanceTimersByTime(after);
    for (const pointerId of ids) tracker.down({ pointerId, clientX: 100, clientY: 100 });
    for (const id of ids) tracker.move(moved(id));
    // The time passes after the move, so the long-press timer at 600 ms already sees how far the
    // finger has travelled.
    vi.advanceTimersByTime(ms);
    for (const id of ids) tracker[end](moved(id));
  }
  return gestures;
}

// Many rows sit on a limit. The slow taps end 301 + 50 = 351 ms apart, one more than a double tap
// allows, and a held finger may travel 24 but not 25.
it.each<[string, Stroke[], string[]]>([
  ['mostly sideways', [{ dx: 60, dy: 59 }, { dx: -50 }], ['right', 'left']],
  ['as far down as sideways', [{ dx: 50, dy: 50 }, { dy: -80 }], ['down', 'up']],
  ['too far for a tap, too short for a swipe', [{ dx: 30 }, { dx: 30 }], []],
  ['three taps', [{}, {}, {}], ['double-tap']],
  ['two slow taps', [{}, { after: 301 }], []],
  ['a held finger', [{ ms: 650, dx: 24 }], ['long-press']],
  ['a held finger that has moved', [{ ms: 650, dx: 25 }], []],
  ['two held fingers', [{ fingers: 2, ms: 650 }], []],
  ['two fingers sideways', [{ fingers: 2, dx: -80 }], ['two-left']],
  ['two fingers up', [{ fingers: 2, dy: -80 }], []],
  ['three fingers', [{ fingers: 3, dx: 80 }], []],
  ['five fingers', [{ fingers: 5, dx: 80 }], ['palm']],
  ['a contact that grows', [{ size: 69 }, { size: 70, dx: 80, ms: 700 }], ['palm']],
  ['a swipe that the system takes over', [{ dx: 80, end: 'cancel' }, { dy: 80 }], ['down']],
])('%s', (_, strokes, expected) => {
  expect(gesturesOf(strokes)).toEqual(expected);
});
