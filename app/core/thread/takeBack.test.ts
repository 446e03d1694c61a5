/*
 * Checks which request takes a message back, and what then remains of the pending send. A send is
 * added to thread t, brought to the step a case needs with markSent or markFailed, and taken back.
 * Fake timers let the log be polled without real waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// The number is how long after sending the log starts to show the echo. At 3,000 ms that falls
// within the 10 seconds of polling, so the echo is unsent by its id; at 60,000 ms polling ends
// first and the text is retracted.
test.each([
  ['an agent', 'claude', 0, ['/session/retract']],
  ['people, who have it soon', 'matrix', 3_000, ['/session/unsend']],
  ['people whose thread doesn’t show it', 'matrix', 60_000, ['/session/retract']],
])('a message from outside its thread is taken back from %s', async (_, harness, echoMs, expected) => {
  const sentAt = Date.now();
  const echo = { id: '7', role: 'user', at: sentAt / 1_000, parts: [{ type: 'text', text: 'Yes' }] };
  const { sent } = await startCore(pairedWithBoth(), ({ path }) =>
    path.startsWith('/conversation/log') ? { messages: Date.now() - sentAt < echoMs ? [] : [echo] } : {},
  );
  const { keepRows } = await import('~/core/sessions/rows/rowStore');
  const { addSend, loadPendingSends, markSent } = await import('~/core/sessions/sends/sends');
  const { takeBackUnseen } = await import('./takeBack');
  keepRows([{ session: 't', harness } as never]);
  const id = addSend('t', { text: 'Yes' });
  markSent('t', id);
  const undone = takeBackUnseen('t', id, home);
  // Nothing is awaited before this, so the mark has to be set synchronously.
  expect(loadPendingSends('t')).toMatchObject([{ takenBack: true }]);
  await vi.advanceTimersByTimeAsync(15_000);
  await undone;
  expect(sent.flatMap(({ method, path }) => (method === 'POST' ? path : []))).toEqual(expected);
});

test('of a message that got no answer, nothing is claimed when it can’t be taken back either', async () => {
  await startCore(pairedWithBoth(), () => 500);
  const { addSend, loadPendingSends, markFailed } = await import('~/core/sessions/sends/sends');
  const { takeBackSend } = await import('./takeBack');
  const id = addSend('t', { text: 'Ship it' });
  const undone = takeBackSend('t', id);
  // Lands while the retraction is still under way, so its catch block finds an unanswered send and
  // marks it failed.
  markFailed('t', id, { error: '', unanswered: true });
  await expect(undone).rejects.toThrow();
  expect(loadPendingSends('t')).toMatchObject([{ state: 'failed', unanswered: true }]);
});

test('a refused message that is given up is no longer offered to other devices', async () => {
  await startCore(pairedWithBoth());
  const { readDraft } = await import('~/core/sessions/drafts/drafts');
  const { addSend, markFailed } = await import('~/core/sessions/sends/sends');
  const { takeBackSend } = await import('./takeBack');
  const id = addSend('t', { text: 'Ship it' });
  markFailed('t', id, { error: 'No' });
  expect(readDraft('t').offered).toBe('Ship it');
  await takeBackSend('t', id);
  expect(readDraft('t').offered).toBeUndefined();
});
