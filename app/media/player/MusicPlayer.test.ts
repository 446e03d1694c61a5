/*
 * Drives a `MusicPlayer` through polls and actions with a fake clock and a stubbed `document`, and
 * reads the outcome from its stores. `setUp` gives a player whose polls hang until a test answers
 * them, so no state arrives that the test did not send. Its actions are answered at once, unless
 * `holdNext` or a queued mock decides otherwise. An answer takes effect only once the pending
 * promises have run, which is why advancing the clock by 0 ms often comes before a check.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MusicAnswer, MusicState } from '~/core/api/media/music';
import { ApiError } from '~/core/model/apiError';
import { isLiked, MusicPlayer } from './MusicPlayer';
import { isPaused, positionAt } from './playback';
import { musicState } from './testMusic';
import { voteKey } from './votes';

let page: EventTarget;

/**
 * The property is assigned before the event is dispatched, so a listener that reads the page's
 * visibility finds the new value.
 */
function setVisibility(visibilityState: string) {
  Object.assign(page, { visibilityState }).dispatchEvent(new Event('visibilitychange'));
}

beforeEach(() => {
  // The clock starts at 0, which is also the player's initial `at`, so times in the tests can be
  // compared directly with the age of its state.
  vi.useFakeTimers({ now: 0 });
  page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('document', page);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A player whose polls wait until the test answers them. The first one has been answered. */
async function setUp() {
  const polls: { signal: AbortSignal; answer: (state: MusicState) => void }[] = [];
  const request = vi.fn(async (_action: string, _fields: object) => musicState());
  const logDropped = vi.fn();
  const tellLate = vi.fn();
  const player = new MusicPlayer({
    fetchState: (signal) => new Promise((answer) => polls.push({ signal, answer })),
    sendAction: request,
    logDropped,
  });
  // Records the name given at the start of a change together with the message of its failure, so
  // that a test can check the pair.
  const stop = player.start((tried) => (failure) => tellLate(tried, failure.message));
  /** Answers the poll under way, or else a new one. */
  const poll = async (state = musicState()) => {
    player.refresh();
    polls.at(-1)?.answer(state);
    await vi.advanceTimersByTimeAsync(0);
  };
  await poll();
  return { player, polls, poll, request, logDropped, stop, tellLate };
}

/** Holds the next action until its answer is given. */
function holdNext({ request }: Awaited<ReturnType<typeof setUp>>) {
  // These stand in only until the promise's executor runs, which happens synchronously, so the
  // returned pair already settles the promise.
  let answer = (_: MusicState) => {};
  let fail = (_: Error) => {};
  const held = new Promise<MusicAnswer>((resolve, reject) => {
    answer = (state) => resolve(state);
    fail = reject;
  });
  request.mockReturnValueOnce(held);
  return { answer, fail };
}

test('a first answer that takes long is reported, and still shown when it comes', async () => {
  let answer = (_: MusicState) => {};
  const fetchState = () => new Promise<MusicState>((resolve) => (answer = resolve));
  const player = new MusicPlayer({ fetchState, sendAction: async () => musicState() });
  const stop = player.start();
  await vi.advanceTimersByTimeAsync(5_000);
  // No state has come since 0, so at 5 s the age is past the 4.5 s within which a failure is kept
  // quiet.
  expect(player.state.get().pollError?.message).toMatch(/slow to answer/);
  answer(musicState());
  await vi.advanceTimersByTimeAsync(0);
  expect(player.state.get()).toMatchObject({ pollError: undefined, data: musicState() });
  stop();
});

test('one lost answer says nothing of the player, a second one does', async () => {
  let isAway = false;
  const fetchState = async () => {
    if (isAway) throw new Error('away');
    return musicState();
  };
  const player = new MusicPlayer({ fetchState, sendAction: async () => musicState() });
  const stop = player.start();
  const errorAfterPoll = () => vi.advanceTimersByTimeAsync(3_000).then(() => player.state.get().pollError?.message);
  expect(await errorAfterPoll()).toBeUndefined();
  isAway = true;
  // The last good answer came at 3 s. The failure at 6 s finds it 3 s old, under the limit of 4.5
  // s, and stays silent; the one at 9 s finds it 6 s old and is shown.
  expect([await errorAfterPoll(), await errorAfterPoll()]).toEqual([undefined, 'away']);
  isAway = false;
  expect(await errorAfterPoll()).toBeUndefined();
  stop();
});

test('what was chosen is expected until it plays, fails or takes too long', async () => {
  const { player, poll, request, stop } = await setUp();
  const idle = { ...musicState(), now: undefined };
  const isExpected = () => player.state.get().startsBy !== undefined;
  const choose = () => {
    // The action succeeds but its answer has nothing playing yet, which is the state in which a
    // start is still expected.
    request.mockResolvedValueOnce(idle);
    return player.act('play', { uri: 'album:1' });
  };
  await poll(idle);
  await choose();
  expect(isExpected()).toBe(true);
  await poll();
  expect(isExpected()).toBe(false);

  await choose();
  request.mockRejectedValueOnce(new Error('refused'));
  await player.act('play', { uri: 'album:2' });
  expect(isExpected()).toBe(false);

  await choose();
  await vi.advanceTimersByTimeAsync(15_000);
  // Time alone does not end the expectation. It is dropped when a state is adopted at or after the
  // deadline, so an idle poll is needed here.
  await poll(idle);
  expect(isExpected()).toBe(false);
  stop();
});

test('hiding the page aborts the poll; showing it starts one loop at once', async () => {
  const { player, polls, stop } = await setUp();
  player.refresh();
  const asked = polls.length;
  setVisibility('hidden');
  expect(polls.at(-1)?.signal.aborted).toBe(true);
  // The poll's signal is aborted by now, so this answer must be ignored and the old title must
  // stay.
  polls.at(-1)?.answer(musicState({ title: 'Too late' }));
  await vi.advanceTimersByTimeAsync(9_000);
  expect([polls.length, player.state.get().data?.now?.title]).toEqual([asked, 'Night Ferry']);

  setVisibility('visible');
  polls.at(-1)?.answer(musicState());
  await vi.advanceTimersByTimeAsync(2_999);
  expect(polls).toHaveLength(asked + 1);
  // The poll that starts after 3 s is never answered, and the loop waits for it, so the long wait
  // adds one poll and not several.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(polls).toHaveLength(asked + 2);
  stop();
});

test('a poll from before a pause was answered does not take the pause back', async () => {
  const setting = await setUp();
  const { player, polls } = setting;
  player.refresh();
  const pause = holdNext(setting);
  const paused = player.act('pause');
  await vi.advanceTimersByTimeAsync(3_000);
  pause.answer(musicState({ paused: true }));
  await paused;
  // Each of these answers says that the music plays. The player discards an answer whose signal
  // was aborted, and it restarts the poller both when it sends an action and when that is
  // answered.
  for (const { answer } of polls) answer(musicState());
  await vi.advanceTimersByTimeAsync(0);
  expect(isPaused(player.state.get())).toBe(true);
});

test('why a tap failed stays through the polls until it was visible for 6 s, or until the next action', async () => {
  const { player, poll, request } = await setUp();
  const failure = () => player.state.get().failure;
  request.mockRejectedValueOnce(new Error('refused'));
  await player.act('play', { uri: 'album:1' });
  setVisibility('hidden');
  // A minute in the background must not use up any of the 6 s, which count only while the page is
  // visible.
  await vi.advanceTimersByTimeAsync(60_000);
  setVisibility('visible');
  await poll();
  await vi.advanceTimersByTimeAsync(5_900);
  expect(failure()).toMatch('refused');
  await vi.advanceTimersByTimeAsync(100);
  expect(failure()).toBe('');

  player.fail(new Error('refused'));
  await player.act('pause');
  expect(failure()).toBe('');
});

test('an action without an answer frees the keys after 5 s, and its late answer counts until a newer one', async () => {
  const setting = await setUp();
  const { player, poll, request } = setting;
  const late = holdNext(setting);
  const failure = () => player.state.get().failure;
  const paused = player.act('pause');
  await vi.advanceTimersByTimeAsync(4_999);
  expect([player.pending.get(), failure()]).toEqual(['pause', '']);
  await vi.advanceTimersByTimeAsync(1);
  // Giving up also removes the expected outcome, so the player no longer shows as paused although
  // the request is still open.
  expect([await paused, player.pending.get(), isPaused(player.state.get())]).toEqual([false, '', false]);
  expect(failure()).toMatch('slow to answer');
  // The wait was given up, not the request. This is still the newest action, so its state is
  // adopted, and the message about slowness goes.
  late.answer(musicState({ paused: true }));
  await vi.advanceTimersByTimeAsync(0);
  expect([failure(), isPaused(player.state.get())]).toEqual(['', true]);

  const older = holdNext(setting);
  void player.act('resume');
  await vi.advanceTimersByTimeAsync(5_000);
  request.mockResolvedValueOnce(musicState({ paused: true }));
  await player.act('pause');
  // This is the answer to the second action, but the third has been answered already, so its state
  // must not undo the later pause.
  older.answer(musicState());
  await vi.advanceTimersByTimeAsync(0);
  expect(isPaused(player.state.get())).toBe(true);

  const lost = holdNext(setting);
  void player.act('like');
  await vi.advanceTimersByTimeAsync(5_000);
  await poll();
  // A late refusal replaces the message about slowness with the real reason.
  lost.fail(new ApiError('the radio is busy', 409));
  await vi.advanceTimersByTimeAsync(0);
  expect(failure()).toMatch('the radio is busy');
});

test('a tap during an action is dropped, and a failure takes the expected outcome back', async () => {
  const { player, request, logDropped } = await setUp();
  request.mockRejectedValueOnce(new Error('refused'));
  const paused = player.act('pause');
  const dropped = player.act('play', { uri: 'album:1' });
  // Checked before anything is awaited: the pause shows at the tap, and the dropped `play` does
  // not disturb it.
  expect(isPaused(player.state.get())).toBe(true);
  expect(await Promise.all([paused, dropped])).toEqual([false, false]);
  expect(request).toHaveBeenCalledOnce();
  expect(logDropped).toHaveBeenCalledWith('play album:1', 'still waiting on the answer to pause');
  expect(isPaused(player.state.get())).toBe(false);
});

test('of the seeks during an action the latest is sent next, and shows meanwhile', async () => {
  const setting = await setUp();
  const { player, request } = setting;
  const first = holdNext(setting);
  const second = holdNext(setting);
  const seeks = [20, 30, 40].map((to) => player.act('seek', { to }));
  const position = () => positionAt(player.state.get(), Date.now());
  expect(position()).toBe(40_000);
  first.answer(musicState({ pos_ms: 20_000 }));
  await vi.advanceTimersByTimeAsync(0);
  // The first answer reports 20 s, but the overlay of the seek to 40 s is still in place and an
  // action clears only its own.
  expect(position()).toBe(40_000);
  second.answer(musicState({ pos_ms: 41_000 }));
  // The seek to 30 was replaced by the one to 40 before it could be sent, so it alone resolves to
  // false.
  expect(await Promise.all(seeks)).toEqual([true, false, true]);
  expect(request.mock.calls).toEqual([
    ['seek', { to: 20 }],
    ['seek', { to: 40 }],
  ]);
  expect(position()).toBe(41_000);

  void player.act('next');
  expect(await player.act('seek', { to: 50 })).toBe(false);
});

test('the heart stays on through polls for that song alone, until a vote from anywhere takes it back', async () => {
  const { player, poll } = await setUp();
  // The address of the video and the `yt:` form of the playing item must give the same key, or the
  // lookup below would find nothing.
  const key = voteKey('https://www.youtube.com/watch?v=NightFerry_');
  const likedWith = async (state: MusicState) => {
    await poll(state);
    return isLiked(player.state.get());
  };
  await player.act('like');
  expect(player.state.get().votes.get(key)).toMatchObject({ liked: true });
  expect([await likedWith(musicState({ uri: 'yt:SlackTide__' })), await likedWith(musicState())]).toEqual([
    false,
    true,
  ]);

  player.learnVotes(key, { liked: false, disliked: true });
  expect(await likedWith(musicState())).toBe(false);

  await player.act('like');
  // A key of another song must leave the heart of the playing one alone.
  player.forgetLike(voteKey('yt:SlackTide__'));
  expect(await likedWith(musicState())).toBe(true);
  player.forgetLike(key);
  expect(await likedWith(musicState())).toBe(false);
});

const mix = { mix_song: { key: 'a', start: 312 }, whole: {} };
const radio = { on: true, available: true, next: [], more: 0, kind: '', note: '' };

// In a mix, `like` names the song by the `start` where it begins, 312, while `bed` names the whole
// recording without one. A station, or a dislike during the radio, names nothing.
test.each<[string, Parameters<typeof musicState>, object]>([
  ['like', [], { uri: 'yt:NightFerry_' }],
  ['like', [{ uri: 'radio:harbour' }], {}],
  ['like', [{}, mix], { uri: 'yt:NightFerry_', start: 312 }],
  ['bed', [{}, mix], { uri: 'yt:NightFerry_' }],
  ['dislike', [{}, { radio }], {}],
])('the vote “%s” on %j names %j', async (action, state, fields) => {
  const { player, poll, request } = await setUp();
  await poll(musicState(...state));
  await player.act(action);
  expect(request.mock.calls).toEqual([[action, fields]]);
});

test('a poll keeps the identity of what did not change', async () => {
  const { player, poll } = await setUp();
  const before = player.state.get().data;
  await poll(musicState({ pos_ms: 13_000 }));
  // `toBe` compares references: equal contents would not be enough to spare the components that
  // read `downloads` a new render.
  expect(player.state.get().data?.downloads).toBe(before?.downloads);
  expect(player.state.get().data?.now?.pos_ms).toBe(13_000);
});

test('a refused vote or setting is told of by name, in case the page has gone; what only plays is not', async () => {
  const { player, request, tellLate } = await setUp();
  // Every request fails from here on, so the calls recorded below depend only on whether the
  // action was given a name.
  request.mockRejectedValue(new ApiError('busy', 409));
  await player.act('pause');
  await player.attempt(() => player.send('play'));
  expect(tellLate).not.toHaveBeenCalled();
  await player.act('like');
  await player.attempt(() => player.send('mood'), 'Mood');
  expect(tellLate.mock.calls).toEqual([
    ['Night Ferry', 'busy'],
    ['Mood', 'busy'],
  ]);
});
