/*
 * Checks where threads are recorded as living: first how a burst of records is written, trimmed
 * and moved to a new address, then whether opening a thread's stream hands it to another server.
 * Both tests start the core first and import afterwards, because `threadServers` reads its stored
 * map while it loads.
 */
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a burst of threads is one write of the newest', async () => {
  const { storage } = await startCore({ ...pairedWithBoth(), 'mivora.chat.threadServers': '{"old":"x","bad":1}' });
  const { rememberThreadServer, moveThreadServers } = await import('./threadServers');
  const written = (): Record<string, string> => JSON.parse(storage.get('mivora.chat.threadServers') ?? '{}');
  rememberThreadServer('mine', home);
  for (let at = 0; at < 10_000; at++) rememberThreadServer(`t${at}`, other);
  // The write was queued as a microtask by the first record, so it runs before this await resumes.
  await Promise.resolve();
  expect(localStorage.setItem).toHaveBeenCalledOnce();
  const kept = Object.keys(written());
  // 10,001 paired threads exceed the limit of 10,000, so "mine", the oldest, drops out and "t0"
  // comes first.
  expect([kept.length, kept[0], kept.at(-1)]).toEqual([10_000, 't0', 't9999']);

  const { moveServer, pairingForServer } = await import('~/core/servers/pairings');
  const moved = 'https://moved.test';
  const pairing = pairingForServer(other);
  // The pairing has to move first: the write drops threads whose server is not known.
  if (pairing) await moveServer(pairing, moved, () => {});
  moveThreadServers(other, moved);
  await Promise.resolve();
  expect(new Set(Object.values(written()))).toEqual(new Set([moved]));
});

const lacksIt = () => Response.json({ error: 'no such thread' }, { status: 404 });
/**
 * As a 404 this does not count as lacking the thread, because its type is HTML.
 */
const page = (status: number) => new Response('Hello', { status, headers: { 'Content-Type': 'text/html' } });
const stream = () => new Response('', { headers: { 'Content-Type': 'text/event-stream' } });

test.each([
  ['no longer has it, and another one does', other, lacksIt, stream],
  ['no longer has it, and a hotel’s page answers for the other one', null, lacksIt, () => page(200)],
  ['is gone', null, () => page(404), stream],
])('when the server of an open thread %s, the thread belongs to %s', async (_, holder, atHome, elsewhere) => {
  await startCore(pairedWithBoth(), ({ to }) => (to === home ? atHome() : elsewhere()));
  const { rememberThreadServer, threadServer } = await import('./threadServers');
  const { openThreadStream } = await import('~/core/net/events');
  rememberThreadServer('t', home);
  await openThreadStream('t', { onEvent: () => {} }, new AbortController().signal).catch(() => {});
  // Null means that the thread is still with the home server.
  expect(threadServer('t')).toBe(holder);
});
