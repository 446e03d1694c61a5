/*
 * Runs a SpeechStore on fake time against a server made of mocks. startWith builds and starts the
 * store and lets its first read arrive; a test then swaps what fetchNow or send answers, moves the
 * clock with pass, and looks at the state or at the commands sent. The times in the tests matter:
 * while a reply is live, polls go out 1.5 s apart, so many cases place a press just before, during
 * or after one. The tables for speedStep and playingState need no store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type FinishedReply, idleSpeech, type SpeechRecord } from '~/core/speech/speechState';
import { createStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { type SpeechDeps, SpeechStore } from './SpeechStore';
import { speedStep } from './speedStep';
import { speechRecord } from './testSpeech';
import { playingState } from './useSpeech';

// Must come before startWith, whose store sets timers. Date is faked as well, so Date.now() moves
// along with pass.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  // The test with the locked phone replaces the global document, which must not leak into the
  // tests after it.
  vi.unstubAllGlobals();
});

/**
 * The async variant also lets promises settle between timers. With 0 it moves no time, but lets
 * answers that are ready arrive.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * setTimeout hands its third argument to resolve. The promise hangs on the fake clock, so awaiting
 * it without a pass that covers its time would hang the test.
 */
const later = <T>(ms: number, value: T) => new Promise<T>((resolve) => setTimeout(resolve, ms, value));

/**
 * A command that went well has an empty error. The history tests override `out`, which the store
 * takes over as histIdx.
 */
const done = { out: 0, error: '', lifted: false };
/**
 * The reply that most tests start from: thread “a”, turn 7. A plain speechRecord() serves as the
 * answer of a server that reads nothing.
 */
const reading = (fields: Partial<SpeechRecord> = {}) =>
  speechRecord({ live: true, session: 'a', title: 'Tides', turn: { id: 7, at: 1 }, ...fields });

async function startWith(record: SpeechRecord, isDark = false) {
  // Each read gets a fresh copy, as from a real server. With a shared object, the test on identity
  // would pass even if the store kept nothing.
  const fetchNow = vi.fn<SpeechDeps['fetchNow']>(async () => structuredClone(record));
  const send = vi.fn<SpeechDeps['send']>(async () => done);
  const lastLine = vi.fn<SpeechDeps['lastLine']>();
  // The user has not touched a thread at all, unless a test says otherwise.
  const lastTouchAt = vi.fn(() => Number.NEGATIVE_INFINITY);
  const kept = createStore<FinishedReply | null>(null);
  const state = createStore(idleSpeech);
  const store = new SpeechStore({
    state,
    clock: systemClock,
    fetchNow,
    send,
    kept,
    onRecord() {},
    onSpeedCommand() {},
    isPausedHere: () => undefined,
    pauseHere: () => false,
    isScreenDark: async () => isDark,
    lastTouchAt,
    lastLine,
  });
  // The first read is answered without a delay, so after a pass of 0 the store already shows the
  // record, and the time of the test still stands at 0.
  const stop = store.start();
  await pass(0);
  // `state` is the getter, not a snapshot: each call gives what the store holds at that time.
  return { store, state: store.state.get, fetchNow, send, kept, lastLine, lastTouchAt, stop };
}

// Speeds stay within 0.3 and 3. With a step, the result is the next multiple of it, not the sum:
// 1.1 goes up to 1.25 by 0.25, and down to 1. The row with 1.2 and 0.1 guards against rounding:
// 1.2 / 0.1 comes out just below 12, so a plain floor would find 1.2 again as the next multiple.
test.each([
  [1, 1, 0, 1.2],
  [3, 1, 0, 3],
  [0.95, 1, 0, 1],
  [1, -1, 0, 0.9],
  [1.1, -1, 0, 1],
  [0.3, -1, 0, 0.3],
  [1.1, 1, 0.25, 1.25],
  [1.1, -1, 0.25, 1],
  [1.25, -1, 0.25, 1],
  [1.2, 1, 0.1, 1.3],
  [3, 1, 0.25, 3],
])('speed %d in direction %d with step %d becomes %d', (speed, direction, step, expected) => {
  expect(speedStep(speed, direction, step)).toBe(expected);
});

test.each([
  ['before the pause, which is answered at once', 0],
  ['while the pause is on its way', 4_000],
])('no poll undoes a pause that was asked for %s', async (_, pauseTakes) => {
  const { store, state, fetchNow, send } = await startWith(reading());
  fetchNow.mockImplementation(() => later(100, reading()));
  // The poll of 1.5 s is 10 ms under way. Its answer arrives at 1.6 s, after the press, and still
  // says that nothing is paused.
  await pass(1_510);
  send.mockImplementationOnce(() => later(pauseTakes, done));
  store.toggle();
  // 290 ms after the command was answered, the press must still outweigh the records that
  // contradict it. A read in the next 20 ms reports the pause, and only that clears pausePress.
  await pass(pauseTakes + 290);
  expect(state()).toMatchObject({ now: { paused: true }, pausePress: { paused: true } });
  fetchNow.mockResolvedValue(reading({ paused: true }));
  await pass(20);
  expect(state()).toMatchObject({ now: { paused: true }, pausePress: null });
});

test('the player is right again within 15 s after a lost poll or a lost command', async () => {
  const { store, state, fetchNow, send } = await startWith(reading());
  const lost = () => later(10_000, null).then(() => Promise.reject(new Error('No answer')));
  fetchNow.mockImplementationOnce(lost).mockResolvedValue(reading({ pos: 9 }));
  // The lost poll leaves at 1.5 s and fails at 11.5 s; the next one leaves 1.5 s later, at 13 s.
  await pass(1_500 + 10_000 + 1_500);
  expect(state().now?.pos).toBe(9);

  send.mockImplementationOnce(lost);
  store.toggle();
  fetchNow.mockResolvedValue(reading({ title: 'Harbour' }));
  // The command is still unanswered. Polls go on meanwhile and bring the new title, but don't undo
  // the pause that the user sees.
  await pass(2_000);
  expect(state().now).toMatchObject({ title: 'Harbour', paused: true });
  // Now 10.3 s after the press: the command failed at 10 s, so the pause is taken back and the
  // reason shown.
  await pass(8_300);
  expect(state()).toMatchObject({ now: { paused: false }, error: 'No answer' });
});

test('quick presses build on each other, and a failure rolls all of them back with its message', async () => {
  const { store, state, send } = await startWith(reading());
  const settled = vi.fn();
  store.onSettled(settled);
  void store.ctl('speed+');
  void store.ctl('speed+');
  store.toggle();
  store.toggle();
  // No time has passed since the presses, so this is what the page expects, not what the server
  // said: two steps up in speed, and two toggles that cancel out.
  expect(state().now).toMatchObject({ speed: 1.5, paused: false, speaking: true });

  send.mockImplementation(async (action) => (action === 'mute' ? Promise.reject(new Error('No player')) : done));
  expect(await store.ctl('mute')).toBeNull();
  // The four commands before it succeeded, yet the failed one drops what they had shown too: the
  // speed is back at the 1 of the server's record.
  expect(state()).toMatchObject({ now: { speed: 1, muted: false }, error: 'No player' });
  await pass(5_999);
  expect(state().error).toBe('No player');
  await pass(1);
  expect(state().error).toBe('');
  // Two speed steps, two toggles and the mute: a command that fails counts as settled too.
  expect(settled).toHaveBeenCalledTimes(5);
});

test('what a poll does not change keeps its identity', async () => {
  const lists = { up_next: [{ session: 'b', title: 'Harbour' }], sentences: ['One.', 'Two.'] };
  const { state, fetchNow } = await startWith(reading(lists));
  const before = state().now;
  await pass(1_500);
  // toBe compares references. The poll brought an equal copy, and the store kept the object it
  // had.
  expect(state().now).toBe(before);

  fetchNow.mockResolvedValue(reading({ ...structuredClone(lists), pos: 3 }));
  await pass(1_500);
  expect(state().now?.pos).toBe(3);
  // The record is a new one since `pos` changed, but the parts that are equal are carried over
  // from the old one.
  expect(state().now?.up_next).toBe(before?.up_next);
  expect(state().now?.turn).toBe(before?.turn);
});

test('a reply that ends is finished for 90 s and kept until it is dismissed', async () => {
  const { store, state, fetchNow, kept } = await startWith(reading());
  fetchNow.mockResolvedValue(speechRecord());
  // The poll at 1.5 s notices the end, and the 90 s count from there. This is 1 ms before they are
  // over.
  await pass(1_500 + 89_999);
  expect(state().finished).toMatchObject({ title: 'Tides', session: 'a', turn: { id: 7 } });
  await pass(1);
  expect(state()).toMatchObject({ finished: null, kept: { title: 'Tides' } });
  expect(kept.get()).toEqual(state().kept);
  store.dismissFinished();
  // Dismissing must clear the store that was passed in, not just the state.
  expect([state().kept, kept.get()]).toEqual([null, null]);
});

test('a live record survives failed polls for 20 s; then polls are slow until the phone begins to speak', async () => {
  const { store, state, fetchNow } = await startWith(reading());
  fetchNow.mockRejectedValue(new Error('offline'));
  // The last good answer came at 0 s, so this is half a second before the record is given up.
  await pass(19_500);
  expect(state().now?.live).toBe(true);
  await pass(1_500);
  // A reply that was lost from sight is not taken for one that ended, so it isn't offered as
  // finished.
  expect(state()).toMatchObject({ now: null, finished: null });

  // The first answer after the wake still shows nothing. The voice is found only if the wake also
  // makes the polls quick again, rather than causing a single read.
  fetchNow.mockClear().mockResolvedValueOnce(speechRecord()).mockResolvedValue(reading());
  await pass(10_000);
  expect(fetchNow).not.toHaveBeenCalled();
  store.wake();
  await pass(1_500);
  expect(state().now?.live).toBe(true);
});

test('the replay keys walk through the history', async () => {
  const { store, state, send } = await startWith(speechRecord());
  send.mockResolvedValueOnce({ ...done, out: 2 });
  await store.prevTurn();
  expect(state().histIdx).toBe(2);
  // From 2, the first step replays 1. The second finds nothing newer to replay, and becomes a jump
  // to the end.
  store.nextTurn();
  store.nextTurn();
  await pass(0);
  // Nothing is being read, so there is nothing to pause: toggling a thread replays its reply.
  store.toggle('a');
  await pass(0);
  // A command can also fail by an answer that carries an error, without a rejection.
  send.mockResolvedValueOnce({ ...done, error: 'Too late' });
  expect(await store.gotoSentence('a', 0)).toBe(false);
  expect(state().error).toBe('Too late');
  // Arguments that are undefined are dropped, so the list shows only what each command really
  // carries.
  expect(send.mock.calls.map((call) => call.filter((value) => value !== undefined))).toEqual([
    ['prev', 1],
    ['replay', 1],
    ['jump-end'],
    ['replay', 1, { session: 'a' }],
    ['goto-sentence', 0, { session: 'a' }],
  ]);
});

test('after a new reply has begun, the replay keys start from there', async () => {
  const { store, state, fetchNow, send } = await startWith(reading());
  send.mockResolvedValue({ ...done, out: 2 });
  // The first read still shows the old reply; from the second on, the server replays turn 6. Being
  // a replay, that must not reset the place in the history.
  fetchNow.mockResolvedValueOnce(reading()).mockResolvedValue(reading({ replay: true, turn: { id: 6, at: 0 } }));
  await store.prevTurn();
  await pass(2_000);
  expect(state().histIdx).toBe(2);
  // Turn 8 comes without the replay flag, so it counts as new, and histIdx returns to 1.
  fetchNow.mockResolvedValue(reading({ turn: { id: 8, at: 2 } }));
  await pass(2_000);
  expect(state().histIdx).toBe(1);
});

test('a press goes out at once, but for what ends a reply: the server may have gone on to the next', async () => {
  const { store, state, fetchNow, send } = await startWith(reading());
  // A server that can't be read proves that these five commands don't wait for a look at it.
  fetchNow.mockRejectedValue(new Error('No answer'));
  for (const action of ['skip+', 'mute', 'stop'] as const) void store.ctl(action);
  store.setPaused(true);
  void store.gotoSentence('a', 2);
  // Nothing was awaited since the presses, so all five left in the same turn of the event loop, in
  // order.
  expect(send.mock.calls.map(([action]) => action)).toEqual(['skip+', 'mute', 'stop', 'toggle', 'goto-sentence']);
  fetchNow.mockResolvedValue(reading({ session: 'b', title: 'Harbour', turn: { id: 8, at: 2 } }));
  // This one looks first, finds thread “b”, and resolves to null without being sent. The page
  // shows what it found.
  expect(await store.ctl('jump-end')).toBeNull();
  expect([send.mock.calls.length, state().now?.title]).toEqual([5, 'Harbour']);
});

test.each([
  [0.4, 0],
  [0.6, 1],
])('after %d s of a reply that the page does not know of, a double tap on its end ends %d', async (pos, sent) => {
  const { store, fetchNow, send } = await startWith(reading());
  await pass(1_000);
  // The page still shows “a” when the taps come. At 0.4 s, “b” is too new for the user to have
  // meant it; at 0.6 s, it was what they heard.
  fetchNow.mockResolvedValue(reading({ session: 'b', turn: { id: 8, at: 2 }, pos }));
  // Ending “b” starts “c” at once. The second tap of the pair must find that out, or it would end
  // “c” too.
  send.mockImplementation(async () => {
    fetchNow.mockResolvedValue(reading({ session: 'c', turn: { id: 9, at: 3 }, pos: 0 }));
    return done;
  });
  await Promise.all([store.ctl('jump-end'), store.ctl('jump-end')]);
  expect(send).toHaveBeenCalledTimes(sent);
});

test('“End”, pressed twice, ends one reply, though the server goes on naming it for a moment', async () => {
  const { store, fetchNow, send } = await startWith(reading());
  await pass(1_000);
  send.mockImplementation(async () => {
    setTimeout(() => fetchNow.mockResolvedValue(reading({ turn: { id: 8, at: 2 }, pos: 0 })), 200);
    return done;
  });
  void store.ctl('jump-end');
  // The record moves on 200 ms after the command, so at 150 ms it still names the reply that was
  // just ended. Comparing the record with the page is not enough here.
  await pass(150);
  void store.ctl('jump-end');
  await pass(1_000);
  expect(send).toHaveBeenCalledOnce();
  // Turn 8 has been read for 950 ms by now, so this press is meant for it.
  void store.ctl('jump-end');
  await pass(0);
  expect(send).toHaveBeenCalledTimes(2);
});

test('a jump to a sentence doesn’t move the next reply, which the page does not know of', async () => {
  const { store, fetchNow, send } = await startWith(reading({ pos: 9, dur: 10 }));
  fetchNow.mockResolvedValue(reading({ turn: { id: 8, at: 2 } }));
  // With 9 s of 10 read at the start, the reply is over at 1 s. The press falls between that and
  // the poll at 1.5 s, which would have told the page.
  await pass(1_100);
  expect([await store.gotoSentence('a', 2), send.mock.calls]).toEqual([false, []]);
});

test('“Next sentence” doesn’t skip the next reply, which the page does not know of', async () => {
  const { store, fetchNow, send } = await startWith(reading({ offsets: [0, 5, 10], pos: 4 }));
  for (let press = 0; press < 3; press++) void store.ctl('skip+');
  // From 4 s, two sentences are ahead, at 5 s and 10 s, so two steps can't leave the reply. The
  // third could, and must look at the server first.
  expect(send).toHaveBeenCalledTimes(2);
  fetchNow.mockResolvedValue(reading({ turn: { id: 8, at: 2 } }));
  await pass(100);
  expect(send).toHaveBeenCalledTimes(2);
});

test.each([
  [8, 1],
  [9.5, 0],
])(
  'on a slow server, at %d s of 10 the end is asked for %d times: the next reply must not be ended',
  async (pos, sent) => {
    const { store, fetchNow, send } = await startWith(reading());
    // The look takes 300 ms, and the command may take as long again, so 600 ms must be left. At 8
    // s there are 2 s, at 9.5 s only half a second.
    fetchNow.mockImplementation(() => later(300, reading({ pos, dur: 10 })));
    void store.ctl('jump-end');
    await pass(300);
    expect(send).toHaveBeenCalledTimes(sent);
  },
);

const next = (pos: number) => reading({ session: 'b', turn: { id: 8, at: 2 }, pos });

test.each<[string, SpeechRecord | null, number, string]>([
  ['the next reply', next(9), 1_400, 'b'],
  ['the reply before one that has just begun', next(0.2), 0, 'a'],
  ['none after the last', speechRecord(), 0, ''],
  ['the last one known of a server that is silent for a moment', null, 1_000, 'a'],
  ['none if it has been for longer', null, 9_000, ''],
])('a key outside the page answers %s', async (_, record, laterMs, expected) => {
  const { store, fetchNow } = await startWith(reading());
  await pass(1_500);
  // Null makes a server that never answers.
  fetchNow.mockImplementation(() => (record ? later(100, record) : new Promise(() => {})));
  await pass(laterMs);
  const asked = store.spokenUnseen();
  // The store must settle within this second even if the server is silent, as nothing moves the
  // clock after it.
  await pass(1_000);
  expect(await asked).toBe(expected);
});

test.each([
  [0.3, 'a'],
  [0.7, 'b'],
])('%d s after a reply has begun, a key answers “%s”, however slow the server is', async (afterS, expected) => {
  // The same store runs both rounds, so each one first puts the server back to “a”.
  const { store, fetchNow } = await startWith(reading());
  // The page may learn of it before the press, or by it.
  for (const pollsFirst of [true, false]) {
    fetchNow.mockResolvedValue(reading());
    await pass(1_500);
    const beganAt = Date.now();
    // The record is made halfway through the server's wait.
    const halfMs = pollsFirst ? 0 : 450;
    // If the press itself asks at 0.3 s, the record is made at 0.75 s and arrives at 1.2 s.
    // Neither may be taken for how long “b” had been heard at the press, or the key would answer
    // “b”.
    fetchNow.mockImplementation(() =>
      later(halfMs, null).then(() => later(halfMs, next((Date.now() - beganAt) / 1_000))),
    );
    await pass(afterS * 1_000);
    if (pollsFirst) store.refresh();
    await pass(0);
    const asked = store.spokenUnseen();
    await pass(1_000);
    expect(await asked).toBe(expected);
  }
});

test.each([
  ['that is over for 12 s', speechRecord(), Number.NEGATIVE_INFINITY, 'a'],
  ['before one that has just begun', next(0.2), Number.NEGATIVE_INFINITY, 'a'],
  ['that was over 8 s before the user touched a thread', speechRecord(), 9_500, 'a'],
  ['unless they have touched a thread long after it', speechRecord(), 11_900, ''],
])('with the screen dark, a key answers a reply %s', async (_, record, touchedAfterMs, expected) => {
  const { store, fetchNow, lastTouchAt } = await startWith(reading(), true);
  // The poll at 1.5 s notices the end of “a”. A touch at 9.5 s comes 8 s after that and changes
  // nothing; one at 11.9 s comes 10.4 s after, and the key no longer answers “a”.
  lastTouchAt.mockReturnValue(Date.now() + touchedAfterMs);
  fetchNow.mockResolvedValue(speechRecord());
  await pass(12_000);
  fetchNow.mockResolvedValue(record);
  expect(await store.spokenUnseen()).toBe(expected);
});

test('with the phone locked, a key answers what was heard last, however long ago', async () => {
  // It has to be in place before the store starts, and needs real events, since show announces
  // each change by one.
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('document', page);
  const show = (visibilityState: string) => {
    page.visibilityState = visibilityState;
    page.dispatchEvent(new Event('visibilitychange'));
  };
  const { store, fetchNow } = await startWith(reading(), true);
  fetchNow.mockResolvedValue(speechRecord());
  await pass(5_000);
  show('hidden');
  // Ten minutes are far beyond what still counts while the phone isn't locked.
  await pass(600_000);
  fetchNow.mockImplementation(() => later(500, speechRecord()));
  const asked = store.spokenUnseen();
  // The press lights the screen for a moment.
  show('visible');
  // The answer takes 500 ms, so the screen goes on and off while it is awaited. What counts is
  // that the phone was locked at the press.
  show('hidden');
  await pass(500);
  expect(await asked).toBe('a');
});

test('a short reply after “Not sent.” counts from its own end, not from when the page learns of that', async () => {
  const { store, fetchNow, lastLine } = await startWith(speechRecord(), true);
  lastLine.mockReturnValue({ session: 'unsent', line: 'Not sent.', began: Date.now(), ended: Date.now() + 1_000 });
  await pass(3_000);
  fetchNow.mockResolvedValue(reading({ pos: 1, dur: 2 }));
  store.refresh();
  // By its own position and length, the reply ended at 4 s. The press comes at 4.45 s, while the
  // page learns of the end only at 4.65 s.
  await pass(1_450);
  fetchNow.mockImplementation(() => later(200, speechRecord()));
  const asked = store.spokenUnseen();
  await pass(200);
  expect(await asked).toBe('a');
});

test('a reply that no poll has seen was read once it no longer waits', async () => {
  const waits = { session: 'b', title: '', at: 2, urgent: false };
  const last = { session: 'c', title: '', at: 3, urgent: false };
  const { store, fetchNow } = await startWith(reading({ queued: [waits, last], pos: 2, dur: 3 }), true);
  // The last poll, at 3 s, showed “a” with 1 s left and “b” waiting. The next is due at 4.5 s, so
  // what happened in between is known only from the queue.
  await pass(4_400);
  // “c” is just 0.3 s old, too new to be meant, so the key falls back to “b”, which must have been
  // read in between.
  fetchNow.mockResolvedValue(reading({ session: 'c', turn: { id: 9, at: 3 }, pos: 0.3 }));
  expect(await store.spokenUnseen()).toBe('b');
  // Now “c” has been heard for 0.6 s.
  await pass(300);
  expect(await store.spokenUnseen()).toBe('c');
});

test.each([
  ['as another one was broken off', { live: true, pos: 2, dur: 60 }],
  ['while nothing was read here', { live: false }],
])('what was taken off the queue %s was not heard', async (_, fields) => {
  const queued = [{ session: 'b', title: '', at: 2, urgent: false }];
  const { store, fetchNow } = await startWith(reading(), true);
  // With 58 s of “a” left, the server can't have come to “b” by itself within a few seconds. In
  // the other case, nothing was being read that could have led on to it.
  fetchNow.mockResolvedValue(reading({ queued, ...fields }));
  await pass(4_400);
  fetchNow.mockResolvedValue(speechRecord());
  expect(await store.spokenUnseen()).toBe('a');
});

test.each([
  ['though another reply is read', true, 3_000, 'unsent'],
  ['until that has been read for a while', true, 11_000, 'a'],
  ['unless a reply has ended since', true, 7_000, 'b', next(1)],
  ['unless the screen is on', false, 3_000, 'a'],
])(
  'after “Not sent.”, a key speaks to the thread of that message %s',
  async (_, isDark, laterMs, expected, then = reading()) => {
    const { store, fetchNow, lastLine } = await startWith(reading(), isDark);
    lastLine.mockReturnValue({ session: 'unsent', line: 'Not sent.', began: Date.now() - 1_000, ended: Date.now() });
    // Leaves one poll interval, so that the store has seen the new record by the time of the
    // press.
    await pass(laterMs - 1_500);
    fetchNow.mockResolvedValue(then);
    await pass(1_500);
    expect(await store.spokenUnseen()).toBe(expected);
  },
);

test('replay does not break off a reply that has just begun', async () => {
  const { store, state, fetchNow, send } = await startWith(speechRecord());
  fetchNow.mockResolvedValue(reading());
  // The page believes that nothing is read, so this would replay “b”. The look beforehand finds
  // “a” live, and the command is dropped.
  store.toggle('b');
  await pass(0);
  expect([send.mock.calls, state().now?.live]).toEqual([[], true]);
});

test('a voice that begins as a poll is under way shows at once, though the phone tells of each sentence', async () => {
  const { store, state, fetchNow } = await startWith(reading());
  fetchNow.mockImplementationOnce(() => later(100, speechRecord())).mockResolvedValue(reading({ title: 'Harbour' }));
  // The poll of 1.5 s is halfway, and will answer that nothing is read. The wake must not wait for
  // it.
  await pass(1_550);
  store.wake();
  await pass(0);
  expect(state().now?.title).toBe('Harbour');
  // An answer now takes 5 s, and a wake comes every 2 s. If each wake dropped the read under way,
  // none would arrive within these 6 s.
  fetchNow.mockImplementation(() => later(5_000, reading({ title: 'Ferry' })));
  await pass(1_000);
  for (let sentence = 0; sentence < 3; sentence++) {
    store.wake();
    await pass(2_000);
  }
  expect(state().now?.title).toBe('Ferry');
});

test('after a stop, nothing of that server comes back', async () => {
  const { state, fetchNow, stop } = await startWith(reading());
  fetchNow.mockImplementation(() => later(100, reading()));
  await pass(1_500);
  // The poll of 1.5 s is still on its way, and its answer must be ignored.
  stop();
  await pass(10_000);
  expect(state().now).toBeNull();
});

test('a thread’s mark prefers being read over waiting, and waiting over having been left paused', () => {
  const queued = ['read', 'waits'].map((session) => ({ session, title: '', at: 0, urgent: false }));
  // “read” and “waits” are each in two places, which is what puts the order of preference to the
  // test.
  const now = speechRecord({ live: true, session: 'read', queued, left_paused: ['waits', 'left'] });
  const states = ['read', 'waits', 'left', 'other', ''].map((session) => playingState(now, session));
  expect(states).toEqual(['speaking', 'queued', 'paused', null, null]);
  // Pausing outweighs the queue as well: “read” is still listed there.
  expect(playingState({ ...now, paused: true }, 'read')).toBe('paused');
});
