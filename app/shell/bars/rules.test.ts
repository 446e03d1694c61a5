/*
 * Checks the number rules behind folding, pulling, peeking and hiding the bars, using plain
 * objects in place of page elements. Many cases sit on both sides of a limit, such as 48 and 49
 * px, so that moving a comparison by one pixel fails a test. Rules that span several events take
 * the earlier state as an argument and return the next one, so the tests feed each result into the
 * following call, in event order.
 */
import { expect, test } from 'vitest';
import { type BarsState, rootClasses, settle } from './barsState';
import { atBottomSince, type Extent } from './extent';
import { foldActionFor, scrollRunAfter } from './foldOnScroll';
import { bandOf, type PeekStart, scrollTowardsPeek } from './peek';
import { pullDown, pullUp, turnWheel, type WheelGesture } from './pulls';

/**
 * The view can scroll 3,000 - 600 = 2,400 px at most, so 500 lies well away from both ends.
 */
const list: Extent = { top: 500, height: 3_000, client: 600 };
const far = { hiddenByScroll: false, below: 1_000, inUse: false };

// A change of direction restarts the sum: 530 then 510 gives -20, not 10. Where the content grows
// or shrinks by as much as the view moves, as with 300 px each, the distance to the bottom stays
// the same and the result is undefined. With only 298 px of growth, the move counts as the user's.
test('the scrolled distance adds up the user’s scrolling in one direction', () => {
  const ways: [tops: Partial<Extent>[], way: number | undefined][] = [
    [[{ top: 530 }, { top: 549 }], 49],
    [[{ top: 530 }, { top: 510 }], -20],
    [[{ top: 500 }], undefined],
    // A new message that scrolls the view, and one that does not.
    [[{ top: 800, height: 3_300 }], undefined],
    [[{ top: 800, height: 3_298 }], 300],
    [[{ top: 400, height: 2_900 }], undefined],
    [[{ top: 400, height: 3_100 }], -100],
  ];
  for (const [moves, way] of ways) {
    let was = list;
    let sum: number | undefined = 0;
    for (const move of moves) {
      const is = { ...was, ...move };
      // An undefined result ends the run, so the next move counts from 0.
      sum = scrollRunAfter(sum ?? 0, was, is);
      was = is;
    }
    expect(sum, JSON.stringify(moves)).toBe(way);
  }
});

// Folding needs more than 48 px down, more than 220 px left below and bars not in use. Unfolding
// needs more than 48 px up, and happens even with the bars in use and nothing left below.
test.each([
  [48, far, undefined],
  [49, far, 'fold'],
  [49, { ...far, below: 220 }, undefined],
  [49, { ...far, below: 221 }, 'fold'],
  [49, { ...far, inUse: true }, undefined],
  [49, { ...far, hiddenByScroll: true }, undefined],
  [-49, far, undefined],
  [-48, { ...far, hiddenByScroll: true }, undefined],
  [-49, { ...far, hiddenByScroll: true, inUse: true, below: 0 }, 'unfold'],
] as const)('scrolling %i px with %o: %s', (way, scene, turn) => expect(foldActionFor(way, scene)).toBe(turn));

// The 9 passed to each call is the current time, so a result of 9 means that the count starts now
// and 5 that the earlier start is kept. Being 4 px short of the end clears it, and so does content
// with only 4 px to scroll.
test('a thread counts as at the bottom from when the user scrolled it there', () => {
  const foot = { ...list, top: 2_400 };
  const cases: [since: number | undefined, was: Extent | undefined, is: Extent, then: number | undefined][] = [
    [undefined, list, foot, 9],
    [5, foot, { ...foot, top: 2_396 }, undefined],
    [5, { ...foot, top: 2_398 }, foot, 9],
    // The working indicator disappears, which scrolls the view.
    [5, foot, { ...foot, top: 2_350, height: 2_950 }, 5],
    [undefined, foot, { ...foot, top: 2_350, height: 2_950 }, 9],
    [5, foot, { top: 0, height: 604, client: 600 }, undefined],
  ];
  for (const [since, was, is, then] of cases) expect(atBottomSince(since, was, is, 9)).toBe(then);
});

test('a pull counts only while it does not scroll', () => {
  const start = { y: 300, top: 0 };
  expect(pullDown(start, { y: 340, top: 1 })).toBeUndefined();
  expect(pullDown(start, { y: 341, top: 1 })).toBe('open');
  expect(pullDown(start, { y: 341, top: 2 })).toBe('off');

  // At exactly 72 or 200 px no step is added yet. Starting at level 1, a pull of 201 px would give
  // 1 + 2 = 3, which the highest level cuts to 2.
  const foot = { y: 500, top: 900, raised: 0 };
  const up = (pull: number, raised = 0, from = foot) => pullUp(from, { y: 500 - pull, top: 900, raised });
  expect([72, 73, 200, 201].map((pull) => up(pull))).toEqual([0, 1, 1, 2]);
  expect(up(201, 1, { ...foot, raised: 1 })).toBe(2);
  // Raising the composer scrolls the thread itself.
  expect(pullUp(foot, { y: 400, top: 902, raised: 0 })).toBe('off');
  // The level changed from 0 to 1 during this pull, so the 60 px of scrolling doesn't cancel it,
  // and 210 px upwards gives both steps.
  expect(pullUp(foot, { y: 290, top: 960, raised: 1 })).toBe(2);
});

test('one turn of the wheel raises one step', () => {
  // An infinitely old last event makes the first turn start a new gesture.
  let gesture: WheelGesture = { at: Number.NEGATIVE_INFINITY, armed: false };
  const turn = (at: number, atBottom = true, down = true) => {
    const turned = turnWheel(gesture, { at, atBottom, down });
    gesture = turned.gesture;
    return turned.raises;
  };
  // The first event comes before the bottom is reached, and only a 250 ms pause ends a gesture.
  const raising = [0, 100, 349, 599, 700, 949, 1_199].filter((at) => turn(at, at > 0));
  // The gap from 349 to 599 is exactly 250 ms, which arms the gesture again, now at the bottom.
  // Raising at 599 disarms it, so 700 and 949 do nothing until the next full pause.
  expect(raising).toEqual([599, 1_199]);
  // An upward turn at the bottom arms the gesture without using it up, so a downward turn 100 ms
  // later still raises.
  expect([turn(2_000, true, false), turn(2_100)]).toEqual([false, true]);
});

test('the root’s classes reflect why the bars are hidden', () => {
  const shown: BarsState = {
    pinned: false,
    lockedOut: false,
    hiddenByScroll: false,
    tuckable: false,
    questionUp: false,
    raised: 0,
    inBubble: false,
  };
  // Changes pass through settle before the classes are read, so each expectation covers both
  // functions together.
  const classes = (change: Partial<BarsState>) =>
    Object.entries(rootClasses(settle({ ...shown, ...change })))
      .filter(([, on]) => on)
      .map(([name]) => name.replace('bars-', ''))
      .join(' ');
  const tucked = { hiddenByScroll: true, tuckable: true };
  expect(classes({ tuckable: true, raised: 2 })).toBe('');
  expect(classes({ pinned: true })).toBe('hidden');
  expect(classes({ hiddenByScroll: true })).toBe('hidden');
  expect(classes(tucked)).toBe('hidden tucked');
  // A raised level or an open question takes the place of 'tucked', while the bars stay hidden.
  expect(classes({ ...tucked, raised: 1 })).toBe('hidden box-raised');
  expect(classes({ ...tucked, raised: 2 })).toBe('hidden box-raised player-raised');
  expect(classes({ ...tucked, questionUp: true })).toBe('hidden question-up');
  expect(classes({ ...tucked, pinned: true, questionUp: true, inBubble: true })).toBe('');
});

test('a peek begins with a scroll of more than 48 px, and shades what the keyboard had covered', () => {
  const [thread, other] = [{}, {}];
  // From 900, a move to 852 is 48 px and keeps the start; 851 and 949 are 49 px away and begin the
  // peek, in either direction.
  const start: PeekStart = { viewport: thread, top: 900 };
  const scroll = (top: number, viewport = thread) => scrollTowardsPeek(start, { viewport, top });
  expect([852, 851, 949].map((top) => scroll(top))).toEqual([start, 'peek', 'peek']);
  expect(scroll(0, other)).toEqual({ viewport: other, top: 0 });
  // The kept height rounds to 350, leaving a band of 800 - 350 = 450 px. At the bottom the band
  // starts at the top of the view instead, and a foot of 300 gives 0, not -50.
  const view = { top: 0, foot: 800, keptHeight: 350.4 };
  expect(bandOf({ ...view, atBottom: false })).toEqual({ top: 350, height: 450 });
  expect(bandOf({ ...view, atBottom: true })).toEqual({ top: 0, height: 450 });
  expect(bandOf({ ...view, foot: 300, atBottom: false }).height).toBe(0);
});
