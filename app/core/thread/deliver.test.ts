/*
 * Checks what is known of a message whose delivery is cut short by the end of the page, a failed
 * copy or the user. `begin` starts delivering to a server that stays silent on `/reply`, and
 * returns ways to look at the send and the requests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const never = () => new Promise<string>(() => {});

/** Sends a message whose files are copied by `copy` first. The server never answers. */
async function begin(copy: () => Promise<string>) {
  const { sent, storage } = await startCore(pairedWithBoth(), ({ path }) => (path === '/reply' ? 'silent' : {}));
  const { addSend, findSend } = await import('~/core/sessions/sends/sends');
  const { deliver } = await import('./deliver');
  const id = addSend('t', { text: 'Look' });
  const delivered = deliver('t', id, { prepare: copy }).then(
    () => true,
    () => false,
  );
  // Lets the delivery run as far as it can: to the pending copy, or to the request without an
  // answer.
  await vi.advanceTimersByTimeAsync(0);
  return { id, delivered, storage, send: () => findSend('t', id), sentTo: () => sent.map(({ path }) => path) };
}

test.each([
  ['its files were being copied', never, { state: 'failed', unanswered: undefined }],
  ['the server had not answered', async () => 'Look', { state: 'sent', unanswered: true }],
])('nothing is said to have arrived that was left when %s and the page ended', async (_, copy, expected) => {
  const { storage } = await begin(copy);
  // The ended page must do nothing more. The next start gets only what it had stored.
  vi.clearAllTimers();
  await startCore(Object.fromEntries(storage));
  const { pendingSends } = await import('~/core/sessions/sends/sends');
  const { get } = pendingSends('t');
  await vi.advanceTimersByTimeAsync(130_000);
  expect(get()).toMatchObject([expected]);
});

test('a message whose files can’t be copied is surely unsent', async () => {
  const { delivered, send } = await begin(async () => {
    const { ApiError } = await import('~/core/model/apiError');
    // `makeReady` passes on just the text of this error, not its status, so the failure can't be
    // read as a request that may have arrived.
    throw new ApiError('No connection', 0);
  });
  expect([await delivered, send()]).toMatchObject([false, { state: 'failed', error: 'No connection' }]);
  expect(send()?.unanswered).toBeFalsy();
});

test('a message that is taken back while its files are copied never leaves', async () => {
  let copied = (_text: string) => {};
  const { id, delivered, sentTo } = await begin(
    () =>
      new Promise((done) => {
        copied = done;
      }),
  );
  const { takeBackSend } = await import('./takeBack');
  // The send is gone before the copy ends, so `makeReady` finds none and aborts ahead of
  // `sendReply`.
  await takeBackSend('t', id);
  copied('Look');
  expect([await delivered, sentTo()]).toEqual([false, []]);
});
