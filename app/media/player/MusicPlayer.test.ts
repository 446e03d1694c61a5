import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { MusicAnswer, MusicState } from '~/core/api/media/music';
import { createTransport } from '~/core/music/transport';
import { isLiked, MusicPlayer } from './MusicPlayer';
import { isPaused } from './playback';
import { musicState } from './testMusic';
import { voteKey } from './votes';

const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });

function setVisibility(visibilityState: string) {
  Object.assign(page, { visibilityState }).dispatchEvent(new Event('visibilitychange'));
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('document', page);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function setUp() {
  const polls: { signal: AbortSignal; answer: (state: MusicState) => void }[] = [];
  const request = vi.fn(async (): Promise<MusicAnswer> => ({ ...musicState(), device: '' }));
  const logDropped = vi.fn();
  const player = new MusicPlayer({
    fetchState: (signal) => new Promise((answer) => polls.push({ signal, answer })),
    transport: createTransport(request, logDropped),
  });
  player.take(musicState());
  return { player, polls, request, logDropped };
}

test('hiding the page aborts the poll; showing it starts one loop at once', async () => {
  const { player, polls } = setUp();
  const stop = player.start();
  setVisibility('hidden');
  expect(polls[0]?.signal.aborted).toBe(true);
  polls[0]?.answer(musicState({ title: 'Too late' }));
  await vi.advanceTimersByTimeAsync(10_000);
  expect([polls.length, player.state.get().data?.now?.title]).toEqual([1, 'Night Ferry']);

  setVisibility('visible');
  polls[1]?.answer(musicState());
  await vi.advanceTimersByTimeAsync(2_999);
  expect(polls).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(polls).toHaveLength(3);
  stop();
});

test('a failure while the page is hidden still shows after the poll on return', async () => {
  const { player, polls } = setUp();
  const stop = player.start();
  const errorAfterPoll = async () => {
    polls.at(-1)?.answer(musicState());
    await vi.advanceTimersByTimeAsync(3_000);
    return player.state.get().error;
  };
  setVisibility('hidden');
  player.fail(new Error('refused'));
  setVisibility('visible');
  expect(await errorAfterPoll()).not.toBe('');
  expect(await errorAfterPoll()).toBe('');
  stop();
});

test('a tap during an action is dropped, and a failure takes the expected outcome back', async () => {
  const { player, request, logDropped } = setUp();
  request.mockRejectedValueOnce(new Error('refused'));
  const paused = player.act('pause');
  const dropped = player.act('play', { uri: 'album:1' });
  expect(isPaused(player.state.get())).toBe(true);
  expect(await Promise.all([paused, dropped])).toEqual([false, false]);
  expect(request).toHaveBeenCalledOnce();
  expect(logDropped).toHaveBeenCalledWith('play album:1', 'still waiting on the answer to pause');
  expect(isPaused(player.state.get())).toBe(false);
  expect(player.state.get().error).not.toBe('');
});

test('the heart stays on through polls for that song alone, until a vote from anywhere takes it back', async () => {
  const { player } = setUp();
  const key = voteKey('https://www.youtube.com/watch?v=NightFerry_');
  const likedWith = (state: MusicState) => {
    player.take(state);
    return isLiked(player.state.get());
  };
  await player.act('like');
  expect(player.state.get().votes.get(key)).toMatchObject({ liked: true });
  expect([musicState({ uri: 'yt:SlackTide__' }), musicState()].map(likedWith)).toEqual([false, true]);

  player.learnVotes(key, { liked: false, disliked: true });
  expect(likedWith(musicState())).toBe(false);

  await player.act('like');
  player.forgetLike(voteKey('yt:SlackTide__'));
  expect(likedWith(musicState())).toBe(true);
  player.forgetLike(key);
  expect(likedWith(musicState())).toBe(false);
});

test('a poll keeps the identity of what did not change', () => {
  const { player } = setUp();
  const before = player.state.get().data;
  player.take(musicState({ pos_ms: 13_000 }));
  expect(player.state.get().data?.downloads).toBe(before?.downloads);
  expect(player.state.get().data?.now?.pos_ms).toBe(13_000);
});
