/*
 * Feeds server data through the folds that build a thread's state, then checks the functions and
 * the watch that decide whether a reply is still due. The first half passes loosely typed objects
 * to `foldSnapshot` and `foldEvent`, often folding onto an earlier result to see what is kept,
 * replaced or reset. The second half builds complete views with `view` and gives them to
 * `isThreadRunning`, `ReplyWatch` and the no-reply functions. The watch runs on fake timers, so
 * minutes of silence pass at once.
 */
import { expect, test, vi } from 'vitest';
import { hasBegun, isStopping, noReplyIn, ReplyWatch, setNoReply } from './replyDue';
import { foldEvent, foldSnapshot, initialThreadState, type ThreadContent, type ThreadLiveState } from './state';
import { isThreadRunning } from './useThreadLive';

/**
 * One fixed reading for the folds, so that a result such as `anchorMs` can be compared exactly.
 */
const now = { at: 1_000, latency: 100 };
const message = (id: string, more: object = {}) => ({ id, role: 'assistant', at: 1, parts: [], ...more });
/**
 * The cast lets a test send fields of the wrong type, as a server might. The last argument is
 * `true` for data of the stream; the test of a poll calls `foldSnapshot` itself with `false`.
 */
const snapshot = (data: object, before: ThreadLiveState = initialThreadState) =>
  foldSnapshot(before, data as Record<string, unknown>, now, true);
const ids = ({ messages }: ThreadLiveState) => messages.map(({ id }) => id).join('');

// Each letter is a message. "cde" overlaps "abcd" from its second half on, so "ab" is kept in
// front together with the known `older: false`. "abcde" begins where the loaded page began, so its
// own `older` counts. "xy" shares nothing and replaces the page, since a gap might lie between
// them.
test('earlier messages survive a snapshot only if it continues from them', () => {
  const page = (text: string, older: boolean) => ({ messages: [...text].map((id) => message(id)), older });
  const loaded = snapshot(page('abcd', false));
  const cases = ['cde', 'abcde', 'xy'].map((text) => snapshot(page(text, true), loaded));
  expect(cases.map((state) => [ids(state), state.older])).toEqual([
    ['abcde', false],
    ['abcde', true],
    ['xy', true],
  ]);
});

// JavaScript dates end 8.64e15 milliseconds from the epoch, far below 1e20 in either seconds or
// milliseconds.
test('a time that no date can hold counts as unknown', () => {
  expect(snapshot({ messages: [message('a', { at: 1e20 })] }).messages).toEqual([message('a', { at: 0 })]);
});

// "constructor" is a name that plain objects inherit, so a lookup by type that does not check for
// own keys would find something for it. `toEqual` passes over undefined fields, so `answer` may be
// missing or undefined.
test('a wrong field of a part takes its default, and a part that cannot show is left out', () => {
  const parts = [{ type: 'ask', ask: null, answer: 1 }, { type: 'text', text: null }, { type: 'constructor' }, null];
  expect(snapshot({ messages: [message('a', { parts })] }).messages[0]?.parts).toEqual([{ type: 'ask', ask: [] }]);
});

// U+202E makes the text after it run from right to left, so this question would appear as "rm -rf
// ~/work #". Written out as a code point, the mark has no effect and can be seen.
test('a permission shows the marks that would make its command read as another one', () => {
  const option = { n: 1, label: 'Yes', detail: 'a\u2066b' };
  const asked = { approval: { key: 'k', question: 'Run “\u202e# krow/~ fr- mr”?', options: [option] } };
  expect(snapshot(asked).approval).toMatchObject({
    question: 'Run “⟨202E⟩# krow/~ fr- mr”?',
    options: [{ n: 1, detail: 'a⟨2066⟩b' }],
  });
});

// `toMatchObject` does not equate 7 with "7", so this holds the approval's `key`, `id` and `n` to
// their original types, while message ids become strings.
test('a server may number its messages and questions; what an answer sends back stays as it came', () => {
  const approval = { key: 7, id: 8, kind: 'permission', options: [{ n: '1', label: 'Yes' }] };
  const state = snapshot({ messages: [message('a', { id: 5, reply_to: { id: 4 } })], approval });
  expect(state.messages).toMatchObject([{ id: '5', reply_to: { id: '4' } }]);
  expect(state.approval).toMatchObject(approval);
});

// Blank replies go before the list is cut to four. The other way round, the blank second entry
// would use up a place and "Four" would be lost.
test('suggested replies come as a list, under an older name, or as one text', () => {
  const texts = (data: object) => snapshot(data).suggestions.map(({ text, source }) => `${text} ${source}`);
  const replies = ['One', ' ', 'Two', 'Three', 'Four', 'Five'].map((text) => ({ text, source: 'agent' }));
  const firstFour = ['One agent', 'Two agent', 'Three agent', 'Four agent'];
  expect([texts({ suggestions: replies, suggestion: 'Old' }), texts({ replies })]).toEqual([firstFour, firstFour]);
  expect([texts({ suggestion: 'Yes' }), texts({})]).toEqual([['Yes model'], []]);
});

// In a poll, a missing field means unchanged, while `project: null` is a value and clears the
// project. A stream snapshot without `state`, `live` or `quota` resets these three, yet keeps the
// project.
test('a poll response leaves stream-only fields unchanged', () => {
  const streamed = snapshot({ state: 'working', live: true, quota: { state: 'paused' }, title: 'Tides', project: 'p' });
  const polled = foldSnapshot(streamed, { messages: [message('a')], project: null }, now, false);
  expect(polled).toMatchObject({ state: 'working', sessionLive: true, quota: {}, title: 'Tides', project: null });
  expect(snapshot({}, streamed)).toMatchObject({ state: null, sessionLive: false, quota: null, project: 'p' });
});

test('a pause by the usage limit lasts until the agent works again', () => {
  const paused = snapshot({ state: 'waiting', quota: { state: 'paused', resets_at: 9 } });
  // Both events fold from the same `paused` state, so neither depends on the other.
  const told = (state: string) => foldEvent(paused, 'state', { state, live: true }, now).quota;
  expect([told('waiting'), told('working')]).toEqual([paused.quota, null]);
});

test('a reply that is still being written grows while it is read', () => {
  const live = { sentences: ['One.'], offsets: [0], elapsed: 0 };
  const reading = snapshot({ messages: [message('a', { spoken: { live } })] });
  const more = { sentences: ['One.', 'Two.'], offsets: [0, 2] };
  const grown = foldEvent(reading, 'message', { message: message('a', { spoken: { live: more } }) }, now);
  // Only the sentence lists grow. The clock fields stay as they were, or the position being read
  // would jump with each addition.
  expect(grown.live).toEqual({ ...reading.live, ...more });
  expect(foldEvent(grown, 'live', null, now)).toMatchObject({ live: null, liveId: null });
  // A record that is paused is anchored at the moment it arrived, without allowance for the
  // network, because its position does not move meanwhile. The 1 must come out as a real boolean.
  const paused = { id: 'a', sentences: ['One.'], paused: 1 };
  expect(foldEvent(grown, 'live', paused, now).live).toMatchObject({ paused: true, anchorMs: now.at });
});

const question = message('q', { role: 'user' });
/**
 * Defaults to an open stream on a live session that waits, so a row names only what differs;
 * `more` is spread last to win.
 */
const view = (more: object): ThreadContent => ({
  ...initialThreadState,
  transport: 'stream',
  earlier: { loading: false, error: '' },
  retracted: new Set(),
  unsent: new Set(),
  awaiting: false,
  noReply: null,
  state: 'waiting',
  sessionLive: true,
  ...more,
});

// On the stream the answer follows from the messages and the session: a last question counts even
// in the state "waiting". In a poll the server's `pending` decides, as the last two rows differ in
// nothing else.
test.each([
  ['a question that waits for its reply', { messages: [question] }, true],
  ['one that was taken back', { messages: [question], retracted: new Set(['q']) }, false],
  ['one to a session that has ended', { messages: [question], sessionLive: false }, false],
  ['one that only the device remembers', { messages: [question], stale: true }, false],
  ['a command that the user ran', { messages: [{ ...question, shell: { command: 'ls', stdout: '' } }] }, false],
  ['a reply that is complete', { messages: [question, message('a')] }, false],
  ['a reply that is being written', { messages: [message('a', { turn: { running: true } })] }, true],
  ['a poll that says a reply is due', { messages: [question], transport: 'poll', pending: true }, true],
  ['a poll that says none is', { messages: [question], transport: 'poll' }, false],
])('the agent is at work: %s', (_, more, running) => expect(isThreadRunning(view(more))).toBe(running));

const sent = { messages: [question], awaiting: true };
/**
 * `length` only sets `at`, which makes each view differ from the one before, as a reply that grows
 * would.
 */
const written = (length: number) => ({ messages: [question, message('a', { at: length, turn: { running: true } })] });
const begins = [{ ...sent, state: 'working' }, 1_000] as const;

/**
 * A pair is a view to look at and the milliseconds that pass after it; the words call the watch
 * directly.
 */
type Step = 'rest' | 'wake' | 'accepted' | readonly [object, number];

// The pairs of rows enclose the limits: an unbegun reply is given up between 119 and 121 seconds,
// one that has begun between 29 and 31. Work seen in between starts the count anew, so 29 + 1 + 29
// seconds bring no call. Time at rest does not count, but that the agent had begun is remembered
// through it. The last number is how often `onSilence` is called.
test.each<[string, Step[], number]>([
  ['has not begun yet', [[sent, 119_000]], 0],
  ['never begins', [[sent, 121_000]], 1],
  ['dies before its first word', [begins, [{ ...sent, state: 'ended', sessionLive: false }, 31_000]], 1],
  ['pauses between two steps', [begins, [sent, 29_000], begins, [sent, 29_000]], 0],
  ['asks something', [begins, [{ ...sent, state: 'approval' }, 200_000]], 0],
  ['has answered', [begins, [{ messages: [question, message('a')] }, 200_000]], 0],
  ['has gone on without this page', [begins, 'rest', [sent, 100_000], 'wake', [sent, 29_000]], 0],
  ['has ended while the stream was away', [begins, 'rest', 'wake', [sent, 31_000]], 1],
  ['answers two messages at once', [begins, 'accepted', [begins[0], 5_000], [sent, 31_000]], 1],
  [
    'writes without saying that it works',
    [
      [written(1), 100_000],
      [written(2), 100_000],
      [written(3), 100_000],
    ],
    0,
  ],
  ['was stopped', [begins, [{ messages: [question], noReply: 'stopped' }, 200_000]], 0],
])('no reply is due any more, if an agent %s', (_, steps, expected) => {
  // Must come before the watch is made and woken, so that any timer it sets is a fake one.
  vi.useFakeTimers();
  const onSilence = vi.fn();
  const watch = new ReplyWatch(onSilence);
  watch.wake();
  for (const step of steps) {
    if (step === 'rest') watch.rest();
    else if (step === 'wake') watch.wake();
    else if (step === 'accepted') watch.begin();
    else {
      watch.look(view(step[0]), false);
      // Time moves only after the look, so it measures the silence that follows this view.
      vi.advanceTimersByTime(step[1]);
    }
  }
  expect(onSilence).toHaveBeenCalledTimes(expected);
  vi.useRealTimers();
});

test('once the user has stopped the agent, a reply is due again when it begins anew', () => {
  const at = (more: object) => view({ messages: [question], noReply: 'stopped', ...more });
  const works = at({ state: 'working' });
  expect([isStopping(works), isThreadRunning(at({}))]).toEqual([true, false]);
  setNoReply('t', works, 'stopped');
  // `at` is in seconds, hence the division. The present time puts this question after the stop,
  // whereas `question` has `at: 1`.
  const written = { ...question, id: 'newer', at: Date.now() / 1_000 };
  // Inside this callback `now` is a view, not the clock reading above. The stop outlasts a reply
  // that is complete and ends only with the newer question.
  expect(
    [works, view({ messages: [question, message('a')] }), view({ messages: [question, written] })].map((now) =>
      noReplyIn('t', now),
    ),
  ).toEqual(['stopped', 'stopped', null]);
  // The earlier view comes first: going from waiting to working is a beginning, staying at work is
  // not.
  expect([hasBegun(at({}), works), hasBegun(works, works)]).toEqual([true, false]);
});
