/*
 * Runs a `LiveThread` against scripted streams and logs on a fake clock, and checks what its view,
 * the cache and the stores of sends, drafts and rows then hold. Each test goes through `follow`,
 * whose `play` acts as the server's end of the stream: it feeds events to the thread until it
 * returns, fails or is aborted. Many tests keep the event callback in a variable such as `emit` or
 * `tell`, to send events later. Polls, back-off and delayed cache writes happen only as a test
 * advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';
import type { ThreadDeps } from './ThreadConnection';

type OpenStream = ThreadDeps['openStream'];

// The clock starts at 0, so the seconds that `follow` notes count from the start of a test. With
// `Math.random` at 0, a delay that draws on it is the same in each run, which the exact times
// below need.
beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  vi.spyOn(Math, 'random').mockReturnValue(0);
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const message = { id: 'm1', role: 'assistant', at: 1, parts: [] };

/**
 * Starts a thread whose streams behave as `play` says. Records when (in seconds) streams were opened and the log was
 * polled.
 */
async function follow(play: OpenStream, answer?: Parameters<typeof startCore>[1], fetchLog?: ThreadDeps['fetchLog']) {
  // `answer` replies to requests that don't go through `openStream` or `fetchLog`, such as those
  // for earlier pages, and `sent` lists them.
  const { sent } = await startCore(pairedWithBoth(), answer);
  const { LiveThread } = await import('./LiveThread');
  const opened: number[] = [];
  const asked: number[] = [];
  const thread = new LiveThread('t', {
    openStream(...given) {
      // Noted before `play` runs, so an attempt that fails at once counts, too.
      opened.push(Date.now() / 1_000);
      return play(...given);
    },
    async fetchLog(...given) {
      // Noted before there is an answer, so a poll that hangs or is lost counts, too. Inside
      // `fetchLog`, `asked.length` is therefore the number of the current poll.
      asked.push(Date.now() / 1_000);
      return fetchLog ? fetchLog(...given) : { messages: [message] };
    },
    isScreenOff: async () => false,
  });
  // The thread is already started when a test gets it. Tests that call their `emit` right after
  // `follow` rely on the stream being open by then, as `emit` does nothing before.
  return { thread, stop: thread.start(), opened, asked, sent };
}

test('a failing stream reconnects with back-off, and the thread is polled meanwhile', async () => {
  let stays = false;
  // While `stays` is false the stream ends at once without an event, which counts as a failure
  // just as an error does.
  const { thread, stop, opened, asked } = await follow(async (_, { onBytes, onEvent }, signal) => {
    if (!stays) return;
    onEvent({ type: 'snapshot', data: { messages: [message] } });
    setTimeout(() => onBytes?.(), 40_000);
    await new Promise((end) => signal.addEventListener('abort', end));
  });
  await vi.advanceTimersByTimeAsync(32_000);
  // The waits grow from 1 s to 2 s, and then to 30 s: the fourth attempt is due at 33 s. Polling
  // starts with the third, at 3 s.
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
  // A ping keeps it alive. It is dropped 45 s after the last one and, having been healthy, reopens quickly.
  await vi.advanceTimersByTimeAsync(85_500);
  // The stream opened at 33 s and its ping came 40 s later, at 73 s. Another 45 s of silence end
  // at 118 s, and half a second later the next one opens. Had the earlier failures still counted,
  // the wait would be longer.
  expect(opened.slice(-2)).toEqual([33, 118.5]);
  expect(asked).toEqual([]);
  stop();
  await vi.advanceTimersByTimeAsync(120_000);
  // The five are those at 0, 1, 3, 33 and 118.5 s. Two minutes after `stop`, no timer has opened
  // another.
  expect(opened).toHaveLength(5);
});

test('the stream opens again as soon as the server is back', async () => {
  let away = true;
  const lost = async () => {
    const { ApiError } = await import('~/core/model/apiError');
    throw new ApiError('away', 0);
  };
  const { thread, stop, opened } = await follow(
    async (_, { onEvent }, signal) => {
      if (away) return lost();
      onEvent({ type: 'snapshot', data: { messages: [message] } });
      await new Promise((end) => signal.addEventListener('abort', end));
    },
    undefined,
    async () => (away ? lost() : { messages: [message] }),
  );
  await vi.advanceTimersByTimeAsync(10_000);
  expect(thread.view.get()).toMatchObject({ transport: 'poll', error: 'away' });
  away = false;
  // In the test above the fourth stream has to wait until 33 s. Here polls go on meanwhile, and
  // one that gets through brings the stream back by 12 s and clears the error.
  await vi.advanceTimersByTimeAsync(2_000);
  expect(thread.view.get()).toMatchObject({ transport: 'stream', error: '' });
  expect(opened).toHaveLength(4);
  stop();
});

test('a reply shows though the stream is blocked and one poll is lost', async () => {
  const { ApiError } = await import('~/core/model/apiError');
  // A poll that hangs for 20 s before it fails, as on a connection that has silently gone.
  const lost = () => new Promise<never>((_, fail) => setTimeout(() => fail(new ApiError('lost', 0)), 20_000));
  const reply = { ...message, id: 'reply' };
  const answers = [async () => ({ messages: [message] }), lost, async () => ({ messages: [message, reply] })];
  // This stream neither sends a byte nor ends by itself; it fails only when the thread gives it
  // up. So whatever shows here has come from the log.
  const { thread, stop } = await follow(
    (_, __, signal) => new Promise((_resolve, fail) => signal.addEventListener('abort', () => fail(signal.reason))),
    undefined,
    async () => answers.shift()?.() ?? { messages: [message, reply] },
  );
  const shown = () => [thread.view.get().messages.at(-1)?.id, thread.view.get().error];
  thread.sending({ text: 'When does it turn?' });
  // By 5 s the first poll has answered. The second hangs and has failed by 26 s, which shows as
  // the error. The third must follow within a second, not after a long pause, and its success
  // removes the error.
  await vi.advanceTimersByTimeAsync(5_000);
  expect(shown()).toEqual(['m1', '']);
  await vi.advanceTimersByTimeAsync(21_000);
  expect(shown()).toEqual(['m1', 'lost']);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(shown()).toEqual(['reply', '']);
  stop();
});

/**
 * Ends the stream without an error once the thread drops it. Until then it stays open and silent,
 * apart from what a test sends.
 */
const untilAborted = (signal: AbortSignal) => new Promise<void>((end) => signal.addEventListener('abort', () => end()));

test('a proxy that passes events on every 30 s doesn’t delay replies', async () => {
  const log = [message];
  const { thread, stop } = await follow(
    (_, { onBytes, onEvent }, signal) => {
      // The log is copied when the stream opens, so the reply added at 31 s is not in it. A stream
      // opened after that would pass on its snapshot at 61 s at the earliest. What shows by 46 s
      // has therefore come from a poll, although the events at 30 s made the stream look healthy.
      const data = { messages: [...log] };
      let type = 'snapshot';
      const passOn = setInterval(() => {
        onBytes?.();
        onEvent({ type, data });
        type = 'ping';
      }, 30_000);
      return untilAborted(signal).then(() => clearInterval(passOn));
    },
    undefined,
    async () => ({ messages: [...log] }),
  );
  await vi.advanceTimersByTimeAsync(31_000);
  log.push({ ...message, id: 'reply' });
  // The longest pause between two polls.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(thread.view.get().messages).toHaveLength(2);
  stop();
});

test('a long thread on a slow line is loaded once', async () => {
  const { thread, stop, opened, asked } = await follow(async (_, { onBytes, onEvent }, signal) => {
    // Bytes come every 4 s from 0 to 56 s, but the first whole event only at 60 s. The bytes alone
    // have to count as a sign of life. Otherwise the thread would be polled or the stream
    // reopened, and the same long list would be loaded again on a line that is slow already.
    for (let part = 0; part < 15; part += 1) setTimeout(() => onBytes?.(), part * 4_000);
    setTimeout(() => onEvent({ type: 'snapshot', data: { messages: [message] } }), 60_000);
    await untilAborted(signal);
  });
  await vi.advanceTimersByTimeAsync(60_000);
  expect([thread.view.get().transport, opened, asked]).toEqual(['stream', [0], []]);
  stop();
});

test('a stream that knows nothing of a message that the log has gives way to polling, also once a poll is lost', async () => {
  const { ApiError } = await import('~/core/model/apiError');
  // The log has the user's message from 2 s on. The stream calls this once, on opening, and so
  // never learns of it, while each poll gets the current state.
  const log = () => ({ messages: [message, ...(Date.now() < 2_000 ? [] : [written])] });
  const written = { id: 'u', role: 'user', at: 2, parts: [{ type: 'text', text: 'Ahoy' }] };
  vi.setSystemTime(1);
  const { thread, stop, opened, asked } = await follow(
    (_, { onEvent }, signal) => {
      onEvent({ type: 'snapshot', data: log() });
      return untilAborted(signal);
    },
    undefined,
    async () => {
      // The third poll fails. That must not send the thread back to the stream, which still lacks
      // the message.
      if (asked.length === 3) throw new ApiError('lost', 0);
      return log();
    },
  );
  const { markSent } = await import('~/core/sessions/sends/sends');
  markSent('t', thread.sending({ text: 'Ahoy' }));
  await vi.advanceTimersByTimeAsync(40_000);
  expect(thread.view.get()).toMatchObject({ transport: 'poll', messages: [{}, written] });
  // The one stream is not opened again within these 40 s, and more than four polls show that
  // polling went on after the lost one.
  expect([opened.length, asked.length > 4]).toEqual([1, true]);
  stop();
});

test('a poll from before the user’s answer does not bring the question back', async () => {
  const approval = { key: 'a', kind: 'permission', question: 'Run it?', options: [] };
  const answers: ((answer: Record<string, unknown>) => void)[] = [];
  const { thread, stop } = await follow(
    async () => {},
    undefined,
    () => new Promise((resolve) => answers.push(resolve)),
  );
  // Three streams have ended by now, at 0, 1 and 3 s, so the first poll is out and waits.
  await vi.advanceTimersByTimeAsync(3_000);
  const { noteAnswered } = await import('~/core/sessions/reads/answered');
  noteAnswered('t', 'a', null);
  answers[0]?.({ messages: [message], approval });
  await vi.advanceTimersByTimeAsync(0);
  // The single poll was asked before the user answered, so the question in it is out of date. Its
  // messages may be used, but the approval has to stay null.
  expect([answers.length, thread.view.get().approval]).toEqual([1, null]);
  stop();
});

test('the cached copy shows immediately and is fully replaced by the server’s', async () => {
  let emit: (type: string, data: object) => void = () => {};
  const { thread, stop } = await follow(async (_, { onEvent }, signal) => {
    emit = (type, data) => onEvent({ type, data });
    await new Promise((end) => signal.addEventListener('abort', end));
  });
  const { cachedThreadNow, cacheThread } = await import('~/core/cache/threads');
  // The thread is stopped so that a copy can be stored and found by the next start. That start
  // also opens a new stream, which points `emit` at the one now in use.
  stop();
  await cacheThread('t', [{ ...message, id: 'gone' }, message] as never, true);
  const end = thread.start();
  await vi.advanceTimersByTimeAsync(0);
  const shown = () => thread.view.get().messages.map(({ id }) => id);
  // There is nothing to page back from while only the cached copy is shown, so `loadEarlier` gives
  // false.
  expect([shown(), await thread.history.loadEarlier()]).toEqual([['gone', 'm1'], false]);

  // `gone` is no longer on the server. Merging the snapshot into the cached list would keep it for
  // good.
  emit('snapshot', { messages: [message] });
  expect(shown()).toEqual(['m1']);
  // A continuous stream of changes does not postpone the cache write.
  await vi.advanceTimersByTimeAsync(1_999);
  // The snapshot at 0 set the write for 2 s later, and this change comes 1 ms before that. If each
  // change started the wait anew, the cache would still hold `gone` at 2 s. The write takes the
  // state of that moment, so `m2` is in it, too.
  emit('message', { message: { ...message, id: 'm2' } });
  expect(cachedThreadNow('t')?.messages[0]?.id).toBe('gone');
  await vi.advanceTimersByTimeAsync(1);
  expect(cachedThreadNow('t')?.messages.map(({ id }) => id)).toEqual(['m1', 'm2']);
  end();
});

test('a thread that is open while its user signs out is not stored again', async () => {
  const { thread, stop } = await follow(async (_, { onEvent }) =>
    onEvent({ type: 'snapshot', data: { messages: [message] } }),
  );
  const { cachedThreadNow } = await import('~/core/cache/threads');
  const { signOutOf } = await import('~/core/pairing/forgetServer');
  await vi.advanceTimersByTimeAsync(0);
  expect(thread.view.get().messages).toHaveLength(1);
  await signOutOf();
  // Stopping stores the thread at once, without the 2 s wait, as the test of the sealed thread
  // relies on. After the sign-out it must store nothing, or the messages would be back on the
  // device.
  stop();
  expect(cachedThreadNow('t')).toBeUndefined();
});

test('a send records its outcome even after its view has unmounted', async () => {
  const { thread, stop } = await follow(async () => {});
  const { markFailed, pendingSends } = await import('~/core/sessions/sends/sends');
  const id = thread.sending({ text: 'Hello' });
  stop();
  // The request can end after the user has left the thread. The outcome finds its message by
  // thread and id in the store of sends, not through the stopped `thread`.
  markFailed('t', id, { error: 'No' });
  expect(pendingSends('t').get()).toMatchObject([{ text: 'Hello', state: 'failed', error: 'No' }]);
});

test('a message written elsewhere while the page was hidden is not taken as the echo of a later send', async () => {
  let emit: (messages: object[]) => void = () => {};
  const { thread, stop } = await follow(async (_, { onEvent }, signal) => {
    emit = (messages) => onEvent({ type: 'snapshot', data: { messages } });
    await new Promise((end) => signal.addEventListener('abort', end));
  });
  const { pendingSends } = await import('~/core/sessions/sends/sends');
  const written = (text: string, at: number) => ({ id: `u${at}`, role: 'user', at, parts: [{ type: 'text', text }] });
  const first = written('Begin', 1);
  emit([first]);
  // The clock moves on two hours, to 7,200 s. Messages carry their times in seconds, unlike the
  // clock.
  vi.setSystemTime(7_200_000);
  thread.sending({ text: 'Continue' });
  // The words are those of the send, so only the time can tell them apart: 3,600 s is an hour
  // before the send and 7,201 s a second after it. Taking the first for the echo would drop a
  // message that may not have arrived.
  emit([first, written('Continue', 3_600)]);
  expect(pendingSends('t').get()).toHaveLength(1);
  emit([first, written('Continue', 3_600), written('Continue', 7_201)]);
  expect(pendingSends('t').get()).toEqual([]);
  stop();
});

test('a reply has come, though an earlier message still waits for its photo', async () => {
  let emit: (messages: object[]) => void = () => {};
  const { thread, stop } = await follow(async (_, { onEvent }, signal) => {
    emit = (messages) => onEvent({ type: 'snapshot', data: { messages } });
    await new Promise((end) => signal.addEventListener('abort', end));
  });
  const { addSend, markSent } = await import('~/core/sessions/sends/sends');
  // This send stays pending to the end, as its photo never comes. If `awaiting` required all sends
  // to be settled, the reply to the second one would never count as come.
  addSend('t', { text: 'Look at this', waitsFor: ['quay.png'] });
  markSent('t', thread.sending({ text: 'Ahoy' }));
  emit([{ id: 'u', role: 'user', at: 2, parts: [{ type: 'text', text: 'Ahoy' }] }]);
  expect(thread.view.get().awaiting).toBe(true);
  emit([
    { id: 'u', role: 'user', at: 2, parts: [{ type: 'text', text: 'Ahoy' }] },
    { ...message, at: 3 },
  ]);
  expect(thread.view.get().awaiting).toBe(false);
  stop();
});

test('a jump to an earlier time reads page after page, and gives up after twelve', async () => {
  let pages = 0;
  const { thread, stop, sent } = await follow(
    async (_, { onEvent }, signal) => {
      onEvent({ type: 'snapshot', data: { messages: [message], older: true } });
      await new Promise((end) => signal.addEventListener('abort', end));
    },
    () => {
      pages += 1;
      // The first thirteen pages hold a message at 1 s, later than the time that is looked for,
      // and the fourteenth holds one at 0. The id `gone` is on no page, so only the time can end
      // the search.
      return { messages: [{ ...message, id: `p${pages}`, at: pages < 14 ? 1 : 0 }], older: true };
    },
  );
  const jump = async () => {
    // Emptied so that each jump counts its own requests.
    sent.length = 0;
    const shown = thread.history.loadAround('gone', 0);
    await vi.advanceTimersByTimeAsync(12 * 60);
    return [await shown, sent.filter(({ path }) => path.includes('&limit=500')).length];
  };
  // The first jump stops after twelve pages at `p12`, the earliest message it has reached. The
  // second goes on from there instead of starting over, and finds the time on its second page,
  // `p14`.
  expect([await jump(), await jump()]).toEqual([
    ['p12', 12],
    ['p14', 2],
  ]);
  stop();
});

test.each([
  ['another page has come first', [{ ...message, id: 'p2' }, { ...message, id: 'p1' }, message]],
  ['a snapshot has replaced the list', [{ ...message, id: 'm99' }]],
])('a page of earlier messages is dropped, and paging goes on, when %s', async (_name, messages) => {
  let emit: (messages: object[]) => void = () => {};
  const { thread, stop } = await follow(
    async (_, { onEvent }, signal) => {
      emit = (messages) => onEvent({ type: 'snapshot', data: { messages, older: true } });
      await new Promise((end) => signal.addEventListener('abort', end));
    },
    () => ({ messages: [{ ...message, id: 'p1' }], older: true }),
  );
  emit([message]);
  const loading = thread.history.loadEarlier();
  // The list changes while the page is still on its way. In the first case the page would add `p1`
  // a second time; in the second it would stand before `m99`, with no sign that the two adjoin.
  // Either way the list stays as it is, but `loading` must end and `older` must stay true, or
  // nobody could page on.
  emit(messages);
  await loading;
  expect(thread.view.get()).toMatchObject({ messages, older: true, earlier: { loading: false } });
  stop();
});

test.each([
  ['is cut off', new Response('{"messages": [{"id": "p')],
  ['has no messages', {}],
])('earlier messages can be loaded again after a page that %s', async (_name, page) => {
  const { thread, stop } = await follow(
    async (_, { onEvent }, signal) => {
      onEvent({ type: 'snapshot', data: { messages: [message], older: true } });
      await new Promise((end) => signal.addEventListener('abort', end));
    },
    () => page,
  );
  // The failure comes back as false and as a text in `earlier`, not as a rejection. `older` stays
  // true, so the same page can be asked for again.
  expect(await thread.history.loadEarlier()).toBe(false);
  const error = 'The server’s answer could not be understood';
  expect(thread.view.get()).toMatchObject({ messages: [message], older: true, earlier: { loading: false, error } });
  stop();
});

test('a thread sealed elsewhere leaves none of its text on this device', async () => {
  let refusal: Error | undefined;
  const { thread, stop } = await follow(async (_, { onEvent }) => {
    if (refusal) throw refusal;
    onEvent({ type: 'snapshot', data: { messages: [message] } });
  });
  const { ApiError } = await import('~/core/model/apiError');
  const { cachedThreadNow } = await import('~/core/cache/threads');
  stop();
  // This shows that there is a stored copy to lose; without it, the last check would pass for
  // nothing.
  expect(cachedThreadNow('t')?.messages).toHaveLength(1);
  refusal = new ApiError('sealed', 423);
  const end = thread.start();
  await vi.advanceTimersByTimeAsync(500);
  // The thread is stopped before the cache is checked, because stopping is what stored it above.
  // With the sealed thread it must not store anything again.
  end();
  expect(thread.view.get()).toMatchObject({ sealed: true, messages: [] });
  expect(cachedThreadNow('t')).toBeUndefined();
});

test.each([
  ['is released', { released: true }, 1],
  ['is refused', { released: false }, 2],
  ['fails', 500, 2],
])('a held stream reopens unless its replies are released: the release %s', async (_name, response, streams) => {
  const { thread, stop, opened, sent } = await follow(
    (_, __, signal) => new Promise((end) => signal.addEventListener('abort', () => end())),
    () => response,
  );
  const { threadsHeld } = await import('./held');
  threadsHeld.set(true);
  thread.restart();
  // Keeps just the first entry, whatever was opened before and during the hold. From here on, a
  // count of 1 means that no stream has been opened since, and 2 that one has.
  opened.splice(1);
  threadsHeld.set(false);
  await vi.waitFor(() => expect(sent.at(-1)?.path).toBe('/threads/t/release'));
  // Time enough for a stream to reopen after a release that was refused or failed, and to show
  // that none does after one that succeeded.
  await vi.advanceTimersByTimeAsync(5_000);
  expect(opened).toHaveLength(streams);
  stop();
});

const late = { id: 'u', role: 'user', at: 2, parts: [{ type: 'text', text: 'Ahoy' }] };
const asks = { key: 'a', kind: 'permission', question: 'Run it?', options: [] };
test('what the stream tells while the log is asked counts, and the stream stays', async () => {
  vi.setSystemTime(1);
  const { thread, stop } = await follow(
    (_, { onEvent }, signal) => {
      onEvent({ type: 'snapshot', data: { messages: [message] } });
      // An answer of the log takes 3 s. One that arrives between 6 and 8.5 s was asked for between
      // 3 and 5.5 s, before the stream told these two things, and lacks both. It must neither
      // remove the question nor make the stream look as if it missed something.
      setTimeout(() => {
        onEvent({ type: 'message', data: { message: late } });
        onEvent({ type: 'approval', data: asks });
      }, 6_000);
      return untilAborted(signal);
    },
    undefined,
    () => new Promise((done) => setTimeout(() => done({ messages: [message] }), 3_000)),
  );
  const { markSent } = await import('~/core/sessions/sends/sends');
  markSent('t', thread.sending({ text: 'Ahoy' }));
  await vi.advanceTimersByTimeAsync(8_500);
  expect([thread.view.get().transport, thread.view.get().approval?.key]).toEqual(['stream', 'a']);
  stop();
});
test('a log that fails beside a working stream is no error', async () => {
  vi.setSystemTime(1);
  const { thread, stop } = await follow(
    (_, { onEvent }, signal) => {
      onEvent({ type: 'snapshot', data: { messages: [message] } });
      setTimeout(() => onEvent({ type: 'message', data: { message: late } }), 7_000);
      return untilAborted(signal);
    },
    undefined,
    async () => {
      throw new Error('away');
    },
  );
  const { markSent } = await import('~/core/sessions/sends/sends');
  markSent('t', thread.sending({ text: 'Ahoy' }));
  await vi.advanceTimersByTimeAsync(30_000);
  // In the test where the server is away, a failing poll shows as an error, because nothing else
  // works there. Here the stream has told of the message at 7 s, so the user lacks nothing.
  expect([thread.view.get().transport, thread.view.get().error]).toEqual(['stream', '']);
  stop();
});
test('a stream that was opened since the message went out is given its time', async () => {
  vi.setSystemTime(1);
  let n = 0;
  const { thread, stop, opened } = await follow(
    (_, { onEvent }, signal) => {
      // The first stream never tells of the message, which the log has from 6 s on. The second
      // tells of it 1 s after it was opened.
      n += 1;
      if (n === 1) onEvent({ type: 'snapshot', data: { messages: [message] } });
      else setTimeout(() => onEvent({ type: 'snapshot', data: { messages: [message, late] } }), 1_000);
      return untilAborted(signal);
    },
    undefined,
    async () => ({ messages: [message, ...(Date.now() > 6_000 ? [late] : [])] }),
  );
  const { markSent } = await import('~/core/sessions/sends/sends');
  markSent('t', thread.sending({ text: 'Ahoy' }));
  await vi.advanceTimersByTimeAsync(14_800);
  // The new stream opens at 14.8 s and is silent until 15.8 s. If the log is compared with it in
  // that second, it lacks the message only because it has said nothing yet. It must not give way
  // to polling for that, nor be replaced by a third.
  thread.restart();
  await vi.advanceTimersByTimeAsync(5_000);
  expect([thread.view.get().transport, opened.length]).toEqual(['stream', 2]);
  stop();
});

test.each(['taken back', 'refused'])('after Stop, nothing runs once the next message is %s', async (outcome) => {
  let emit = (_type: string, _data: object) => {};
  const { thread, stop } = await follow((_, { onEvent }, signal) => {
    emit = (type, data) => onEvent({ type, data });
    return untilAborted(signal);
  });
  const { isThreadRunning } = await import('./useThreadLive');
  const { discardSend } = await import('~/core/sessions/sends/sends');
  const running = () => isThreadRunning(thread.view.get());
  emit('snapshot', { messages: [late], state: 'working', live: true });
  thread.stopping();
  emit('state', { state: 'waiting', live: true });
  const { hasJustStopped } = await import('./replyDue');
  expect(hasJustStopped('t')).toBe(true);
  const ids = ['And then?', 'Go on'].map((text) => thread.sending({ text }));
  // How their turn ends is news.
  expect(hasJustStopped('t')).toBe(false);
  const runs = ids.map((id) => {
    // The send is removed before the thread is told, so that the thread judges by the sends that
    // are left.
    discardSend('t', id);
    if (outcome === 'refused') thread.failed();
    else thread.noteTakenBack();
    return running();
  });
  // After the first is gone, the second message still waits for its turn, so the thread counts as
  // running. Once that is gone, too, the earlier Stop holds again and nothing runs.
  expect(runs).toEqual([true, false]);
  // An agent that has begun again is not about to stop.
  thread.sending({ text: 'Yes' });
  // Here the agent reports work before the message is taken back, so the thread goes on running
  // though no send is left.
  emit('state', { state: 'working', live: true });
  thread.noteTakenBack();
  expect([running(), thread.view.get().noReply]).toEqual([true, null]);
  stop();
});

// The draft was written at 100. It goes only if the sent message is newer and begins with it, and
// if it is long enough to tell: `Buy milk an` goes though its last word is unfinished, while the
// two words of `Buy milk` stay. Text without blanks can't be judged by its number of words.
test.each([
  ['was finished and sent elsewhere', 'Buy milk an', 'Buy milk and eggs', 200, false],
  ['is older than the message with its beginning', 'Buy milk and', 'Buy milk and eggs', 50, true],
  ['has too few words to tell', 'Buy milk', 'Buy milk and eggs', 200, true],
  ['ends otherwise', 'Buy milk and rice', 'Buy milk and eggs', 200, true],
  ['has no blanks between its words', '明日の朝に牛乳', '明日の朝に牛乳を買って', 200, false],
])('a draft that %s, on a server that forgets emptied ones', async (_, text, sentText, at, stays) => {
  let emit = (_data: object) => {};
  const { thread, stop } = await follow(
    (_, { onEvent }, signal) => {
      emit = (data) => onEvent({ type: 'snapshot', data });
      // An emptied draft comes back as no text at time 0, so the server's answer doesn't tell that
      // the words were sent. The message in the thread has to.
      return untilAborted(signal);
    },
    ({ path }) => (path.startsWith('/draft') ? { text: '', at: 0 } : {}),
  );
  const { draftStore, takenStore, waitingStore } = await import('~/core/sessions/drafts/drafts');
  const { openBox } = await import('~/core/sessions/drafts/serverDraft');
  takenStore('t').set([text]);
  draftStore('t').set({ id: 'd', text, at: 100 });
  openBox('t');
  const waiting = () =>
    waitingStore('t')
      .get()
      .map((one) => one.text);
  // The draft doesn't reach `waitingStore` at once. Unless it is seen there first, an empty list
  // below would prove nothing.
  await expect.poll(waiting).toEqual([text]);
  emit({ messages: [{ ...late, at, parts: [{ type: 'text', text: sentText }] }] });
  await vi.advanceTimersByTimeAsync(0);
  expect(waiting()).toEqual(stays ? [text] : []);
  // Whoever writes on here keeps the words, though another device sends some that begin alike.
  waitingStore('t').set([{ id: 'd', text, at: 300 }]);
  emit({ messages: [late, { ...late, id: 'v', at: 400, parts: [{ type: 'text', text: sentText }] }] });
  await vi.advanceTimersByTimeAsync(0);
  expect([waiting(), thread.view.get().messages.length]).toEqual([[text], 2]);
  stop();
});

test('whoever sees a thread at rest has seen its last reply, until the agent works again', async () => {
  let tell = (_type: string, _data: object | null) => {};
  const reply = { ...message, parts: [{ type: 'text', text: 'Done.' }] };
  const { thread, stop } = await follow(async (_, { onEvent }, signal) => {
    tell = (type, data) => onEvent({ type, data } as Parameters<typeof onEvent>[0]);
    tell('snapshot', { messages: [reply], state: 'working', live: true });
    await new Promise((end) => signal.addEventListener('abort', end));
  });
  const { hasSeenEnd } = await import('~/core/sessions/seen/seen');
  const { noteAnswered } = await import('~/core/sessions/reads/answered');
  const seen = (state: string, approval: object | null = null) => {
    // The approval goes first, so that the state is judged with the right question. Without an
    // argument it is null, which clears the one before.
    tell('approval', approval);
    tell('state', { state, live: true });
    return hasSeenEnd('t');
  };
  expect([seen('working'), seen('waiting')]).toEqual([false, true]);
  expect(seen('approval', { key: 'k', kind: 'permission' })).toBe(false);
  noteAnswered('t', 'k', null);
  // The agent has not begun to act on the answer.
  expect(seen('waiting')).toBe(false);
  expect([seen('working'), seen('waiting')]).toEqual([false, true]);
  thread.sending({ text: 'Thanks' });
  // Sending alone doesn't make the last reply unseen, as the agent is still at rest. The next
  // state, `working`, does.
  expect(seen('waiting')).toBe(true);
  expect(seen('working')).toBe(false);
  stop();
});

test('a name that was set here holds until the thread tells a newer one', async () => {
  let tell = (_title: string) => {};
  const { stop } = await follow(async (_, { onEvent }, signal) => {
    tell = (title) => onEvent({ type: 'title', data: { title } });
    onEvent({ type: 'snapshot', data: { messages: [], title: 'Old' } });
    await new Promise((end) => signal.addEventListener('abort', end));
  });
  const { changedFields, changeRow } = await import('~/core/sessions/rows/rowChanges');
  await vi.advanceTimersByTimeAsync(0);
  changeRow('t', {}).accept({ title: 'Mine' });
  // `Old` is what the thread had told before the change, so hearing it again is no news and `Mine`
  // holds. Then the thread confirms `Mine`. `Theirs` is neither of the two, so it must be a later
  // name and wins.
  const titles = ['Old', 'Mine', 'Theirs'].map((title) => {
    tell(title);
    return changedFields('t').title;
  });
  expect(titles).toEqual(['Mine', 'Mine', 'Theirs']);
  stop();
});
