/*
 * Follows a request to the phone from asking to its end: by a new message, by a new conversation,
 * by time running out or by a 404. The server is faked and so are the timers. Each test starts
 * from a request that has just been opened, then changes what the server answers or how the
 * conversation stands, and lets time pass.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '~/core/model/apiError';
import { systemClock } from '~/lib/time';
import { PhoneMicAsk } from './phoneMic';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());
const base = 'https://boat.example';
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

async function asked(session?: string, lastOwnMessageId = 'm1') {
  // Both fakes answer with this same object, so a test that changes it changes what the next poll
  // finds.
  const ask = { id: 'a1', taken: false, chat: '' };
  const server = {
    askPhoneMic: vi.fn(async () => ({ ask })),
    fetchMicAsk: vi.fn(async () => ({ ask })),
    cancelMicAsk: vi.fn(async () => ({})),
  };
  const asker = { session, server: base, lastOwnMessageId, openChat: vi.fn() };
  const request = new PhoneMicAsk({ clock: systemClock, ...server });
  // Has to come before `ask`, which does nothing until it knows the conversation.
  request.follow(asker);
  await request.ask();
  return { ask, server, asker, request, state: request.state.get };
}

test('is followed every 2 s on the conversation’s server, and withdrawn when the user’s new message shows', async () => {
  const { ask, server, asker, request, state } = await asked('s1');
  ask.taken = true;
  // Long enough for two polls, at 2,000 and 4,000 ms.
  await wait(4_000);
  // What was sent before arrives.
  for (const lastOwnMessageId of ['', 'm1']) request.follow({ ...asker, lastOwnMessageId });
  // An id that turns empty and then comes back as "m1" is not a new message, because `follow`
  // needs both the former id and the present one to be filled.
  expect([state(), server.fetchMicAsk.mock.calls.length]).toMatchObject([{ open: true, taken: true }, 2]);
  expect(server.fetchMicAsk).toHaveBeenLastCalledWith('a1', expect.objectContaining({ server: base }));
  request.follow({ ...asker, lastOwnMessageId: 'm2' });
  // No timer may be left: closing stops the poller and the wait for giving up.
  expect([state().open, server.cancelMicAsk.mock.calls, vi.getTimerCount()]).toEqual([
    false,
    [['a1', { server: base }]],
    0,
  ]);
});

test('is withdrawn when the first message of all shows', async () => {
  // "none" counts as a filled id, unlike an empty one, so the change to "m1" is a new message.
  const { asker, request, state } = await asked('s1', 'none');
  request.follow({ ...asker, lastOwnMessageId: 'm1' });
  expect(state().open).toBe(false);
});

test.each([
  [false, 90_000],
  [true, 182_000],
])('taken %s: is given up after %i ms without telling the server', async (taken, ms) => {
  const { ask, server, state } = await asked('s1');
  // Found by the first poll at 2,000 ms, which starts a new wait of 180,000 ms, hence 182,000 in
  // all. Untaken, the first wait of 90,000 ms runs out.
  ask.taken = taken;
  await wait(ms - 1);
  expect(state().open).toBe(true);
  await wait(1);
  expect([state().open, server.cancelMicAsk.mock.calls]).toEqual([false, []]);
});

test('from a new chat it leads to the conversation that the words began', async () => {
  const { ask, asker } = await asked();
  ask.chat = 's9';
  // Time for several polls, yet the first one that finds the chat closes the request, so it is
  // opened only once.
  await wait(10_000);
  expect(asker.openChat).toHaveBeenCalledExactlyOnceWith('s9', base);
});

test('outlasts a failed poll but not a 404, and shows why asking failed', async () => {
  const { server, request, state } = await asked('s1');
  // Used up in order: the poll at 2,000 ms gets status 0 and the one at 4,000 ms gets 404, the
  // only status that ends the request.
  server.fetchMicAsk.mockRejectedValueOnce(new ApiError('down', 0)).mockRejectedValueOnce(new ApiError('gone', 404));
  await wait(2_000);
  expect(state().open).toBe(true);
  await wait(2_000);
  expect(state().open).toBe(false);
  server.askPhoneMic.mockRejectedValueOnce(new ApiError('no phone', 409));
  await request.ask();
  expect(state()).toMatchObject({ open: false, asking: false, error: 'no phone' });
});
