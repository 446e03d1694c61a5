import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { startCore } from '~/core/net/testCore';
import type { ThreadDoors } from './LiveThread';

type OpenStream = ThreadDoors['openStream'];

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  vi.spyOn(Math, 'random').mockReturnValue(0);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const message = { id: 'm1', role: 'assistant', at: 1, parts: [] };

/** A thread whose streams go as `play` says, with the seconds at which each was opened and the log was asked for. */
async function follow(play: OpenStream) {
  await startCore({});
  const { LiveThread } = await import('./LiveThread');
  const opened: number[] = [];
  const asked: number[] = [];
  const thread = new LiveThread('t', {
    openStream(...given) {
      opened.push(Date.now() / 1_000);
      return play(...given);
    },
    async fetchLog() {
      asked.push(Date.now() / 1_000);
      return { messages: [message] };
    },
    isScreenOff: async () => false,
  });
  return { thread, stop: thread.start(), opened, asked };
}

test('a stream that will not stay up is opened ever later, and the thread is asked for meanwhile', async () => {
  let stays = false;
  const { thread, stop, opened, asked } = await follow(async (_, { onEvent }, signal) => {
    if (!stays) return;
    onEvent({ type: 'snapshot', data: { messages: [message] } });
    await new Promise((end) => signal.addEventListener('abort', end));
  });
  await vi.advanceTimersByTimeAsync(32_000);
  expect(opened).toEqual([0, 1, 3]);
  expect(thread.view.get()).toMatchObject({ transport: 'poll', loaded: true });
  expect(asked[0]).toBe(3);
  // Every second while something has just happened, then every 15.
  expect(asked.slice(-3)).toEqual([21, 22, 23]);

  stays = true;
  await vi.advanceTimersByTimeAsync(1_000);
  expect(opened.at(-1)).toBe(33);
  expect(thread.view.get().transport).toBe('stream');
  asked.length = 0;
  // It has gone silent: after 45 s it is given up, and as it had been sound the next one comes soon.
  await vi.advanceTimersByTimeAsync(45_500);
  expect(opened.slice(-2)).toEqual([33, 78.5]);
  expect(asked).toEqual([]);
  stop();
  await vi.advanceTimersByTimeAsync(120_000);
  expect(opened).toHaveLength(5);
});

test('a thread that was sealed elsewhere leaves none of its words on this device', async () => {
  let refusal: Error | undefined;
  const { thread, stop } = await follow(async (_, { onEvent }) => {
    if (refusal) throw refusal;
    onEvent({ type: 'snapshot', data: { messages: [message] } });
  });
  const { ApiError } = await import('~/core/net/apiError');
  const { cachedThreadNow } = await import('~/core/cache/threads');
  stop();
  expect(cachedThreadNow('t')?.messages).toHaveLength(1);
  refusal = new ApiError('sealed', 423);
  const end = thread.start();
  await vi.advanceTimersByTimeAsync(500);
  end();
  expect(thread.view.get()).toMatchObject({ sealed: true, messages: [] });
  expect(cachedThreadNow('t')).toBeUndefined();
});
