import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a burst of threads is one write of the newest', async () => {
  const { storage } = await startCore({ ...pairedWithBoth(), 'mivora.chat.threadServers': '{"old":"x","bad":1}' });
  const { rememberThreadServer, moveThreadServers } = await import('./threadServers');
  const written = (): Record<string, string> => JSON.parse(storage.get('mivora.chat.threadServers') ?? '{}');
  rememberThreadServer('mine', home);
  for (let at = 0; at < 10_000; at++) rememberThreadServer(`t${at}`, other);
  await Promise.resolve();
  expect(localStorage.setItem).toHaveBeenCalledOnce();
  const kept = Object.keys(written());
  expect([kept.length, kept[0], kept.at(-1)]).toEqual([10_000, 't0', 't9999']);

  const { moveServer, pairingForServer } = await import('~/core/pairing/pairings');
  const moved = 'https://moved.test';
  const pairing = pairingForServer(other);
  if (pairing) await moveServer(pairing, moved, () => {});
  moveThreadServers(other, moved);
  await Promise.resolve();
  expect(new Set(Object.values(written()))).toEqual(new Set([moved]));
});

test.each([
  ['no longer has it', other, () => Response.json({ error: 'no such thread' }, { status: 404 })],
  ['is gone', null, () => new Response('Not found', { status: 404, headers: { 'Content-Type': 'text/html' } })],
])('when the server of an open thread %s, the thread belongs to %s', async (_, holder, refusal) => {
  const stream = () => new Response('', { headers: { 'Content-Type': 'text/event-stream' } });
  await startCore(pairedWithBoth(), ({ to }) => (to === home ? refusal() : stream()));
  const { rememberThreadServer, threadServer } = await import('./threadServers');
  const { openThreadStream } = await import('~/core/net/events');
  rememberThreadServer('t', home);
  await openThreadStream('t', { onEvent: () => {} }, new AbortController().signal).catch(() => {});
  expect(threadServer('t')).toBe(holder);
});
