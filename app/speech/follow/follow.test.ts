/*
 * Checks how a position in a spoken reply becomes a sentence, how a drag to another sentence lives
 * and ends, and how the reply's timeline is found. Most tests use one short reply whose sentences
 * start at 0, 4 and 9 s. The speech record, the published timelines and the current drag are
 * shared by the whole module, so a test first sets the record and publishes under a session name.
 * Requests for the conversation log go to a mock.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fetchConversationLog } from '~/core/api/conversations/log';
import { currentSentence } from '~/core/thread/spoken/followAlong';
import { loadTimeline, publishTimeline } from '~/core/thread/spoken/publishedTimelines';
import {
  barWords,
  type SentenceTimeline,
  sentenceNear,
  setTimelinePaused,
} from '~/core/thread/spoken/sentenceTimeline';
import { speech } from '~/speech/store/speech';
import { speechRecord } from '~/speech/store/testSpeech';
import { cancelSentenceDrag, dragSentence, endSentenceDrag, sentenceDrag } from './sentenceDrag';
import { SkewMeter } from './useElapsedSkew';

vi.mock('~/core/api/conversations/log', () => ({ fetchConversationLog: vi.fn() }));
// A drag left by one test would still be current in the next, and fake timers would stop its
// polling.
afterEach(() => {
  cancelSentenceDrag();
  vi.useRealTimers();
});

/**
 * The first and last sentences are the same, so words alone can't tell which one is meant.
 */
const reply = { sentences: ['Yes.', 'Why not?', 'Yes.'], offsets: [0, 4, 9] };
/**
 * With an anchor and elapsed time of 0, the clock time in seconds is also the position in the
 * reply: 5,000 ms is 5 s.
 */
const running: SentenceTimeline = { ...reply, sentence: null, elapsed: 0, delay: 0, paused: false, anchorMs: 0 };

// The nearest start wins, and the earlier one on a tie: 6.5 lies 2.5 s from both 4 and 9. A start
// without a sentence, such as 12, falls back to the last sentence. Without offsets or a timeline
// the dragged position is kept, and −1 means no sentence.
test.each([
  [reply, 6.5, { sentence: 1, pos: 4 }],
  [reply, 6.6, { sentence: 2, pos: 9 }],
  [{ ...reply, offsets: [0, 4, 9, 12] }, 12, { sentence: 2, pos: 9 }],
  [{ ...reply, offsets: [] }, 0.5, { sentence: 1, pos: 0.5 }],
  [null, 3, { sentence: -1, pos: 3 }],
])('in %j a drag to %d s chooses %o', (timeline, pos, expected) => {
  expect(sentenceNear(timeline, pos)).toMatchObject(expected);
});

// At 10 s the "Yes." that starts at 9 is nearer than the one at 0, so nothing follows it. A
// dragged sentence takes precedence over both the position and the words being spoken.
test.each([
  ['the nearer of two equal sentences', barWords(reply, 10, 'Yes.'), ['Yes.', '']],
  ['the sentence at the position', barWords(reply, 5, ''), ['Why not?', 'Yes.']],
  ['a sentence that the timeline lacks', barWords(reply, 0, 'Other.'), ['Other.', '']],
  ['the dragged sentence', barWords(reply, 10, 'Yes.', { sentence: 1, words: 'Why not?' }), ['Why not?', 'Yes.']],
])('the bar shows %s', (_, { words, next }, expected) => expect([words, next]).toEqual(expected));

// One meter takes all samples of a row, and only its last answer counts. A lone −0.9 is ignored
// unless a resync came before, while two samples that agree, −0.8 and −0.65, do count. After a
// first 0, eight samples of 1 bring the skew to 0.9.
test.each([
  [[0.7], false, 0.6],
  [[-0.9], false, 0],
  [[-0.9], true, -0.9],
  [[0.7, 0.55], false, 0],
  [[-0.8, -0.65], false, -0.6],
  [[1, -1], false, 0],
  [[0, 1, 1, 1, 1, 1, 1, 1, 1], false, 0.9],
])('the samples %j (after a resync: %s) give a skew of %d', (samples, resynced, skew) => {
  const meter = new SkewMeter();
  if (resynced) meter.resync();
  expect(samples.map((sample) => meter.add(sample)).at(-1)).toBe(skew);
});

test('a paused timeline goes on from where it stood', () => {
  // Paused at 5 s, it stays in sentence 1 however late it is asked. Resumed at 60,000 ms, it is at
  // 5 + 1 = 6 s a second later, and at 5 + 4 = 9 s, where sentence 2 starts, after four.
  const paused = setTimelinePaused(running, true, 5_000);
  const resumed = setTimelinePaused(paused, false, 60_000);
  expect([currentSentence(paused, 60_000), ...[61_000, 64_000].map((ms) => currentSentence(resumed, ms))]).toEqual([
    1, 1, 2,
  ]);
});

test('a jump stays shown until a record asked for after it arrives, or for 6 s; a failed one goes at once', async () => {
  vi.useFakeTimers({ now: 1_000 });
  const now = speechRecord({ live: true, session: 'shown' });
  const recordAskedAt = (nowAskedAt: number) => speech.state.set((state) => ({ ...state, now, nowAskedAt }));
  recordAskedAt(0);
  publishTimeline('shown', running);

  // The jump is sent at 1,000 ms. Position 5 is nearest to the start at 4, hence sentence 1. A
  // record asked for at 900 may still tell the old place, so only the one from 1,001 clears it.
  await endSentenceDrag(now, 5, async () => true);
  recordAskedAt(900);
  expect(sentenceDrag()).toMatchObject({ phase: 'sent', sentence: 1, pos: 4 });
  recordAskedAt(1_001);
  expect(sentenceDrag()).toBeNull();

  await endSentenceDrag(now, 5, async () => true);
  vi.advanceTimersByTime(6_000);
  expect(sentenceDrag()).toBeNull();

  // No time passes here: the refusal itself takes the jump off the screen.
  expect(await endSentenceDrag(now, 5, async () => false)).toBe(false);
  expect(sentenceDrag()).toBeNull();
});

test('a drag ends with its release, and counts only for the reply that it began on', async () => {
  const read = (id: number) => {
    const now = speechRecord({ live: true, session: 'shown', turn: { id, at: id } });
    speech.state.set((state) => ({ ...state, now }));
    return now;
  };
  const jump = vi.fn(async () => true);
  publishTimeline('shown', running);
  // The drag begins on reply 1, and reply 2 takes over before the release. Dragging on doesn't
  // move it to the new reply, so the release is refused.
  dragSentence(read(1), 4);
  const next = read(2);
  dragSentence(next, 4);
  expect(await endSentenceDrag(next, 4, jump)).toBe(false);
  dragSentence(next, 9);
  expect(sentenceDrag()).toMatchObject({ phase: 'drag', sentence: 2 });
  expect(await endSentenceDrag(next, 9, jump)).toBe(true);
  // A single call shows that the refused release asked for no jump.
  expect(jump.mock.calls).toEqual([[2]]);
});

test('a reply keeps its clock when one of the two views that show it closes', async () => {
  const now = speechRecord({ live: true, session: 'docked' });
  // Each view publishes under its own name, so withdrawing "page" leaves what "dock" published.
  for (const view of ['page', 'dock']) publishTimeline('docked', running, view);
  publishTimeline('docked', null, 'page');
  expect(await loadTimeline(now)).toBe(running);
});

test('a reply that no view shows is fetched once, and again only after a failure', async () => {
  const now = speechRecord({ live: true, session: 'elsewhere', turn: { id: 2, at: 0 } });
  // The second message is live but belongs to turn 3. The one with the id of the turn being read
  // must be chosen.
  const messages = [
    { id: 'a', spoken: { id: 2, timeline: reply } },
    { id: 'b', spoken: { id: 3, live: { sentences: ['Another reply.'] } } },
  ];
  const fetchLog = vi.mocked(fetchConversationLog);
  fetchLog.mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ messages });
  expect(await loadTimeline(now)).toBeNull();

  // Both drags need the timeline and must share one request, which makes two with the failed one.
  // Position 8 is nearest to the start at 9, hence sentence 2, once the log has arrived.
  dragSentence(now, 1);
  dragSentence(now, 8);
  await expect.poll(sentenceDrag).toMatchObject({ phase: 'drag', sentence: 2, pos: 9 });
  expect(fetchLog).toHaveBeenCalledTimes(2);
});
