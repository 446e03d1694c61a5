import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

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
  const { addSend, loadPendingSends, markSent } = await import('./sends');
  const { takeBackUnseen } = await import('./takeBack');
  keepRows([{ session: 't', harness } as never]);
  const id = addSend('t', { text: 'Yes' });
  markSent('t', id);
  const undone = takeBackUnseen('t', id, home);
  expect(loadPendingSends('t')).toMatchObject([{ takenBack: true }]);
  await vi.advanceTimersByTimeAsync(15_000);
  await undone;
  expect(sent.flatMap(({ method, path }) => (method === 'POST' ? path : []))).toEqual(expected);
});
