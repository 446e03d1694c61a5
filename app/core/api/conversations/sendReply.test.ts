/*
 * Checks what becomes of messages whose answer is lost or whose server has no address: they must
 * neither vanish nor arrive twice. Each test fakes the clock, starts the core with a handler that
 * plays the servers, starts sending, then moves the clock so that waits and retries can run. The
 * thread that the handler returns decides whether a send counts as done, is repeated or fails.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

afterEach(() => vi.useRealTimers());

const lookup = 'https://lookup.test';
const moved = 'https://moved.test';
const unknown = 'It isn’t known whether this arrived.';
/**
 * `at` is in seconds while the fake clock is in milliseconds: at 1_000_000, `yes(1_000)` dates
 * from the moment of sending and `yes(900)` from 100 seconds before it.
 */
const yes = (at: number) => ({ id: `${at}`, role: 'user', at, parts: [{ type: 'text', text: 'Yes' }] });

// Columns after the title: the thread's answer, whether the user still wants the message, how many
// replies reach the new address, and the error. Signs of unfinished work in the thread rule out a
// second send, as the first may still turn up.
test.each([
  ['has it', { messages: [yes(1_000)] }, true, 0, undefined],
  ['has only the same words from before', { messages: [yes(900)] }, true, 1, undefined],
  ['lacks it, and the agent works', { messages: [], pending: true }, true, 0, unknown],
  ['lacks it, and the user took it back', { messages: [] }, false, 0, 'Not sent.'],
  ['lacks it, and waits for a session', { messages: [], held: [{ session: 't' }] }, true, 0, unknown],
  ['lacks it, and the server is about to restart', { messages: [], restart: { state: 'waiting' } }, true, 0, unknown],
])('a message whose answer got lost while the server moved: the thread %s', async (_, log, isWanted, times, error) => {
  vi.useFakeTimers({ now: 1_000_000 });
  const { sent } = await startCore(pairedWithBoth({ [home]: `${lookup}/where` }), ({ to, path }) => {
    if (to === lookup) return { url: moved };
    if (to === home) return 'down';
    return path === '/reply' ? {} : log;
  });
  const { sendReply } = await import('./conversations');
  // Both handlers are attached before the clock moves, so a rejection during the wait is not
  // reported as unhandled.
  const outcome = sendReply('t', 'Yes', { isWanted: () => isWanted }).then(
    () => undefined,
    (failure) => failure.message,
  );
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await outcome).toBe(error);
  expect(sent.filter(({ to, path }) => to === moved && path === '/reply')).toHaveLength(times);
});

test('of two messages with the same words, only the one that has arrived is not sent again', async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const { sent } = await startCore(pairedWithBoth({ [home]: `${lookup}/where` }), ({ to, path }) => {
    if (to === lookup) return { url: moved };
    if (to === home) return 'down';
    return path === '/reply' ? {} : { messages: [yes(1_000)] };
  });
  const { sendReply } = await import('./conversations');
  const { addSend, followSend, markSent } = await import('~/core/thread/sends');
  const send = async () => {
    const id = addSend('t', { text: 'Yes' }, { messages: [] });
    await sendReply('t', 'Yes', followSend('t', id));
    markSent('t', id);
  };
  // Both sends are registered before either gets an answer. The thread holds one "Yes", which may
  // vouch for only one of them.
  const both = Promise.all([send(), send()]);
  await vi.advanceTimersByTimeAsync(20_000);
  await both;
  expect(sent.filter(({ to, path }) => to === moved && path === '/reply')).toHaveLength(1);
});

test('whoever takes back a message whose answer got lost learns that it never arrived', async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  await startCore(pairedWithBoth(), ({ path }) => (path === '/reply' ? 'down' : { messages: [yes(900)] }));
  const { sendReply } = await import('./conversations');
  // The old "Yes" of 900 must not pass for this one, sent at 1000.
  const outcome = expect(sendReply('t', 'Yes', { isWanted: () => false })).rejects.toThrow('Not sent.');
  await vi.advanceTimersByTimeAsync(10_000);
  await outcome;
});

test.each(['down', 401] as const)(
  'messages to a server without an address leave by themselves, in their order, once it has one; its old one: %s',
  async (gone) => {
    vi.useFakeTimers({ now: 1_000_000 });
    let place = home;
    const { sent } = await startCore(pairedWithBoth({ [home]: `${lookup}/where` }), ({ to }) => {
      // Read at each lookup, so the later change of `place` is found by the next one.
      if (to === lookup) return { url: place };
      return to === home ? gone : { messages: [] };
    });
    const { askNewChat, sendReply } = await import('./conversations');
    const leave = Promise.all([sendReply('t', 'Yes'), sendReply('t', 'No'), askNewChat('New', { server: home })]);
    await vi.advanceTimersByTimeAsync(10_000);
    place = moved;
    await vi.advanceTimersByTimeAsync(30_000);
    await leave;
    const textsAt = (base: string, path: string) =>
      sent.flatMap((one) => (one.to === base && one.path === path ? (one.body as { text: string }).text : []));
    // Replies tried at the old address are not checked, but a new chat must never be asked for
    // there.
    expect([textsAt(moved, '/reply'), textsAt(home, '/ask'), textsAt(moved, '/ask')]).toEqual([
      ['Yes', 'No'],
      [],
      ['New'],
    ]);
  },
);

test.each([
  ['has it', { messages: [yes(1_000)] }, 0, undefined],
  ['lacks it', { messages: [] }, 1, undefined],
  ['is too long to tell', { messages: [yes(1_100)].map((one) => ({ ...one, parts: [] })), older: true }, 0, unknown],
])('a message whose page ended before the answer: the thread %s', async (_, log, times, error) => {
  vi.useFakeTimers({ now: 1_200_000 });
  const { sent } = await startCore(pairedWithBoth(), ({ path }) => (path === '/reply' ? {} : log));
  const { sendReply } = await import('./conversations');
  // Sent 200 seconds before the clock's 1200. In the last row the oldest message shown is from
  // 1100 and earlier ones exist, so the reply from 1000 could be among those.
  const outcome = sendReply('t', 'Yes', { sentAt: 1_000 }).then(
    () => undefined,
    (failure) => failure.message,
  );
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await outcome).toBe(error);
  expect(sent.filter(({ path }) => path === '/reply')).toHaveLength(times);
});
