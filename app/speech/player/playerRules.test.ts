/*
 * Pins down the player's pure rules without rendering anything: its texts, key drags, speed
 * presses, neighbouring replies and the choice of bar. Most tests are tables whose rows sit on
 * either side of a limit, so a changed threshold shows up as one failing row.
 */
import { expect, test } from 'vitest';
import type { RecentReply } from '~/core/api/speech/speech';
import { loadLanguage, setLanguage, type Translate, translate } from '~/i18n/runtime';
import { type BarSituation, barFace } from './bar/barFace';
import { dragMode } from './gestures/followDrag';
import { speedStepsFrom, speedStepsTo, speedStepsToStart } from './gestures/speedPresses';
import { gestureAt, gestureBadge, type KeyGestureOptions } from './gestures/usePlayerKeyGestures';
import {
  isNormalSpeed,
  progressFraction,
  remainingTime,
  speedChoiceLabel,
  speedLabel,
  timeText,
} from './kit/playerTexts';
import { isInFirstSentence, replyAfter, replyBefore, threadBefore } from './stepTargets';

test('times and speeds read as the player shows them', () => {
  // 3,690 s are left, and this format does show hours.
  expect(remainingTime(10, 3_700, 1)).toBe('−1:01:30');
  expect(remainingTime(0, 90, 1.5)).toBe('−1:00');
  // Speed 0 counts as 1, and a position past the end shows zero, not a negative time.
  expect(remainingTime(95, 90, 0)).toBe('−0:00');
  expect([remainingTime(0, 0), remainingTime(null, 90), timeText(undefined, 90)]).toEqual(['', '', '']);
  // Unlike the time left, a position keeps counting minutes past the hour.
  expect([timeText(75, 3_600), timeText(75)]).toEqual(['1:15 / 60:00', '1:15']);
  // 50 / 40 is cut to 1; a duration of 0 counts as unknown.
  expect([progressFraction(50, 40), progressFraction(0, 40), progressFraction(10, 0)]).toEqual([1, 0, null]);
  expect([1.004, 1.006, 0].map(isNormalSpeed)).toEqual([true, false, true]);
});

test('a speed to choose from has a point in every language', async () => {
  await loadLanguage('de');
  setLanguage('de');
  const texts = [speedLabel, speedChoiceLabel].map((label) => label(translate as Translate, 1.25));
  // The language is shared by the whole module, so it is set back before the assertion, which
  // could throw.
  setLanguage('en');
  expect(texts).toEqual(['1,25×', '1.25×']);
});

const nothing = () => {};
const options: KeyGestureOptions = { steps: nothing, start: nothing, heard: nothing };
/**
 * Only upward steps are allowed here, so dragging down by 100 stays at 0.
 */
const vertical = { can: (direction: number) => direction > 0, steps: nothing };

// Each row holds dx, dy, extra options and the gesture. Negative dy is up: 63 px does nothing yet,
// 64 px starts. Sideways, 100 px makes 2 notches, and even -5,000 px stops at -20.
test.each([
  [13, -13, {}, undefined],
  [100, 0, {}, { kind: 'side', n: 2 }],
  [-30, 0, {}, { kind: 'side', n: 0 }],
  [-5_000, 0, {}, { kind: 'side', n: -20 }],
  [100, 0, { canStep: (direction: number) => direction < 0 }, { kind: 'side', n: 0 }],
  [0, -63, {}, null],
  [0, -64, {}, { kind: 'start' }],
  [0, 64, {}, null],
  [80, 80, {}, { kind: 'heard' }],
  [80, -80, {}, null],
  [200, 60, {}, { kind: 'side', n: 4 }],
  [0, -100, { vertical }, { kind: 'vert', n: 2 }],
  [0, 100, { vertical }, { kind: 'vert', n: 0 }],
])('a key dragged by %i, %i', (dx, dy, more, gesture) => {
  const mode = dragMode({ dx, dy });
  // A drag without a mode yet passes its empty value through, and `gestureAt` isn't asked.
  expect(mode && gestureAt(mode, { dx, dy }, { ...options, ...more })).toEqual(gesture);
});

test('notches show with their sign', () => {
  expect([2, 0, -3].map((n) => gestureBadge({ kind: 'side', n }))).toEqual(['+2', '0', '−3']);
});

test('speed presses follow the ladder, and never pass their target', () => {
  const actions = (presses: [string, number][]) => presses.map(([action]) => action).join(' ');
  // The second argument is how many steps to list; above 3 the ladder has none.
  expect([speedStepsFrom(1, 2), speedStepsFrom(2, 5), speedStepsFrom(3, 1)]).toEqual([[1.2, 1.5], [3], []]);
  expect(actions(speedStepsTo(1, 2))).toBe('speed+ speed+ speed+');
  expect(actions(speedStepsTo(3, 2))).toBe('speed-');
  // One press gives 1.2; a second would give 1.5 and pass 1.4.
  expect(actions(speedStepsTo(1, 1.4))).toBe('speed+');
  // `speed0` returns to 1, then 1.2 and 1.5 follow.
  expect(actions(speedStepsToStart(2, 1.5))).toBe('speed0 speed+ speed+');
  expect(actions(speedStepsToStart(1.2, 1.5))).toBe('speed+');
  expect(actions(speedStepsToStart(0.8, 1))).toBe('speed0');
  expect(actions(speedStepsToStart(1, 1))).toBe('');
});

/**
 * Newest first: ids 4 to 1 at times 40, 30, 20 and 10, with two replies in a row from thread b.
 */
const recent = ['a', 'b', 'b', 'c'].map(
  (session, index): RecentReply => ({
    id: 4 - index,
    session,
    at: 40 - index * 10,
    title: '',
    text: '',
    unheard: false,
    server: '',
  }),
);

// The ids are those of the reply before, the reply after and the thread before. From id 3 the
// reply before is 2, also in b, while the thread before skips it and gives 1.
test.each([
  ['by id', { session: '', turn: { id: 3, at: 0 } }, [2, 4, 1]],
  ['by session and time', { session: 'b', turn: { at: 20.005 } }, [1, 3, 1]],
  ['not listed', { session: 'b', turn: { id: 9, at: 35 } }, [3, 4, 1]],
  ['without a turn', { session: 'a' }, [3, undefined, undefined]],
  ['the oldest', { session: 'c', turn: { id: 1, at: 10 } }, [undefined, 2, undefined]],
])('the reply before, the reply after and the thread before: %s', (_, reference, ids) => {
  expect([replyBefore, replyAfter, threadBefore].map((find) => find(recent, reference)?.id)).toEqual(ids);
});

test('the first sentence ends at the second mark, or after 3 s', () => {
  // A single mark gives no second one, so the 3 s limit decides; an unknown position is never in
  // the first sentence.
  expect([2, 4, null].map((pos) => isInFirstSentence(pos, [0.04]))).toEqual([true, false, false]);
  // The second mark itself already belongs to the next sentence.
  expect([4, 6].map((pos) => isInFirstSentence(pos, [0, 6]))).toEqual([true, false]);
});

const quiet = { live: false, finished: false, failed: false, inThread: false, sheetOpen: false, music: false };

// Each row lists only what differs from `quiet`. A live reply wins over a song, and an open sheet
// keeps the main face where music would change it.
test.each<[Partial<BarSituation>, string]>([
  [{ failed: true }, 'none'],
  [{ song: 'playing' }, 'none'],
  [{ finished: true }, 'strip'],
  [{ finished: true, failed: true }, 'main'],
  [{ finished: true, inThread: true }, 'main'],
  [{ inThread: true, song: 'playing' }, 'song'],
  [{ inThread: true, song: 'aside', finished: true }, 'main'],
  [{ inThread: true, song: 'playing', live: true }, 'main'],
  [{ live: true, music: true }, 'music'],
  [{ live: true, music: true, sheetOpen: true }, 'main'],
])('the face for %o is %s', (situation, face) => {
  // The row is spread last so that it can replace the default song.
  expect(barFace({ ...quiet, song: 'none', ...situation })).toBe(face);
});
