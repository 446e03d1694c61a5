/*
 * Checks the scroll distance for a spoken sentence, and when the follower scrolls along with the
 * voice or leaves the user alone. A fake view records the calls, fake timers drive the delays, and
 * `state` holds what the follower last reported. Following needs the 1,200 ms after `start` to
 * have passed, so most tests advance the time before they read or detach.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { systemClock } from '~/lib/time';
import { type FollowState, notFollowing, type Reading, ReadingFollower, sentenceScroll } from './ReadingFollower';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function start() {
  // `showSentence` reports no scroll unless a test overrides it, so no rest period begins and
  // later steps aren't held back.
  const view = {
    isElsewhere: false,
    hasPressed: (id: string) => id === 'pressed',
    showSentence: vi.fn((_forced: boolean) => false),
    leaveFoot: vi.fn(),
    readingEnded: vi.fn(),
  };
  let state: FollowState = notFollowing;
  const follower = new ReadingFollower(view, systemClock, (next) => {
    state = next;
  });
  follower.start();
  // Without an `id`, nothing is being read, so `read({})` ends the current reading.
  const read = (reading: Partial<Reading>) => follower.setReading({ enabled: true, unseen: false, ...reading });
  return { view, follower, read, state: () => state };
}

test.each([
  ['leaves a sentence inside the margins alone', 100, 150, false, 0],
  ['brings one that drifted below to 38 %', 930, 960, false, 550],
  ['brings a well-placed one there when forced', 100, 150, true, -280],
  ['keeps the end of a long one in view', 900, 1_600, false, 660],
  ['leaves a tall one that starts near the top', 300, 1_300, false, 0],
  ['puts any other tall one at the top margin', 500, 1_500, false, 440],
])('scrolling %s', (_, top, bottom, forced, expected) => {
  // In a band of 1,000 px the margins are 60 px and the target is at 380. The long sentence of 700
  // px must end by 940, so it goes to 240, and the scroll is 900 - 240 = 660.
  expect(sentenceScroll({ top, bottom }, { top: 0, bottom: 1_000 }, forced)).toBeCloseTo(expected);
});

test('follows only after the view has settled, rests after a scroll, and stops while paused', () => {
  const { view, read, state } = start();
  read({ id: 'a' });
  vi.advanceTimersByTime(1_199);
  expect(view.showSentence).not.toHaveBeenCalled();
  view.showSentence.mockReturnValueOnce(true);
  // The scroll at 1,200 ms starts a rest until 1,900, so the steps at 1,450 and 1,700 don't reach
  // the view.
  vi.advanceTimersByTime(700);
  expect(view.showSentence).toHaveBeenCalledTimes(1);
  // The next step comes at 1,950, just after the rest.
  vi.advanceTimersByTime(51);
  expect(view.showSentence).toHaveBeenCalledTimes(2);

  read({ id: 'a', paused: true });
  vi.advanceTimersByTime(5_000);
  expect(view.showSentence).toHaveBeenCalledTimes(2);
  expect(state()).toEqual(notFollowing);
});

test('a user who scrolled away stays there at the end, and a seek while paused brings them back', () => {
  const { view, follower, read, state } = start();
  vi.advanceTimersByTime(1_200);
  read({ id: 'a' });
  follower.detach();
  expect(state()).toEqual({ following: false, detached: true });
  read({});
  expect(view.readingEnded.mock.calls).toEqual([[false]]);

  read({ id: 'b', paused: true });
  follower.detach();
  view.showSentence.mockClear();
  // The server's first position after the press is where the voice stopped.
  read({ id: 'b', paused: true, pausedAt: 1 });
  vi.advanceTimersByTime(900);
  expect(view.showSentence).not.toHaveBeenCalled();
  // A move from 1 to 9 is a seek. It attaches the user again and forces steps after 0, 400 and 900
  // ms, even though the reading is paused.
  read({ id: 'b', paused: true, pausedAt: 9 });
  vi.advanceTimersByTime(900);
  expect(view.showSentence.mock.calls).toEqual([[true], [true], [true]]);
  read({ id: 'b' });
  read({});
  expect(view.readingEnded).toHaveBeenLastCalledWith(true);
});

test('the next reading takes along who went with the voice or asks for it, and nobody else', () => {
  const { view, follower, read, state } = start();
  vi.advanceTimersByTime(1_200);
  read({ id: 'a' });
  view.isElsewhere = true;
  // The user is elsewhere, but the voice took them there, so the new reading is followed too.
  read({ id: 'b' });
  expect(state().following).toBe(true);
  follower.detach();
  read({ id: 'c' });
  read({});
  read({ id: 'd' });
  expect(state()).toEqual({ following: false, detached: true });
  // This does nothing yet: the sentence must have been lost since the user left it.
  follower.sentenceReached();
  expect(state().following).toBe(false);
  follower.sentenceLost();
  follower.sentenceReached();
  expect(state().following).toBe(true);
  follower.detach();
  read({ id: 'pressed' });
  expect(state().following).toBe(true);
});

test('a reply far below is followed once the user has reached it, and never with the setting off', () => {
  const { follower, read, state } = start();
  vi.advanceTimersByTime(1_200);
  read({ id: 'a', unseen: true });
  // The unseen reply has detached the follower, so showing the page doesn't resume it.
  follower.pageShown();
  expect(state().following).toBe(false);
  // With the same id and setting, the change of `unseen` alone attaches the follower.
  read({ id: 'a' });
  expect(state().following).toBe(true);
  read({ id: 'a', enabled: false });
  follower.resume();
  expect(state()).toEqual(notFollowing);
});
