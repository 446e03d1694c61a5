/*
 * Runs the path lookup queue on fake timers and checks which requests go out. The tests queue
 * words, move the clock past the 30 ms gathering delay, then read batch sizes or target servers
 * from the recorded requests.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const words = (count: number) => Array.from({ length: count }, (_, at) => `src/file${at}.ts`);
const asked = (sent: { body?: unknown }[]) => sent.map(({ body }) => (body as { paths: string[] }).paths.length);

test('lookups are batched, hits are cached, and misses are retried after two minutes', async () => {
  const found = { 'src/file0.ts': { kind: 'text', path: '/srv/src/file0.ts', name: 'file0.ts' } };
  const { sent } = await startCore(pairedWithBoth(), () => ({ paths: found }));
  const { pathLookupCache, queuePathLookup } = await import('./pathLookup');
  const ask = async () => {
    for (const word of words(130)) queuePathLookup('s', word);
    await vi.advanceTimersByTimeAsync(100);
  };
  await ask();
  expect(asked(sent)).toEqual([64, 64, 2]);
  expect(pathLookupCache.get().get('s\nsrc/file0.ts')?.r).toMatchObject({ path: '/srv/src/file0.ts' });

  await ask();
  // Nothing new is sent: file0 is a cached hit, and the other 129 words are misses younger than
  // two minutes.
  expect(sent).toHaveLength(3);
  vi.setSystemTime(Date.now() + 120_000);
  await ask();
  // The hit for file0 doesn't expire, so 129 of the 130 words are asked again: 64, 64 and 1.
  expect(asked(sent).slice(3)).toEqual([64, 64, 1]);
});

test('one request waits for the other', async () => {
  const { sent } = await startCore(pairedWithBoth(), () => 'silent');
  const { queuePathLookup } = await import('./pathLookup');
  for (const word of words(65)) queuePathLookup('s', word);
  await vi.advanceTimersByTimeAsync(1_000);
  // The first request stays unanswered, so the loop that awaits it never gets to the 65th word.
  expect(asked(sent)).toEqual([64]);
});

test('a server without the endpoint is asked once, and other servers are unaffected', async () => {
  const { sent } = await startCore(pairedWithBoth(), ({ to }) => (to === home ? 404 : { paths: {} }));
  const { rememberThreadServer } = await import('~/core/net/routing/threadServers');
  const { queuePathLookup } = await import('./pathLookup');
  rememberThreadServer('far', other);
  // The second round uses a new word, so a cached miss can't be what stops it: the 404 from the
  // first round does.
  for (const word of ['a/b.ts', 'c/d.ts']) {
    for (const session of ['near', 'far']) queuePathLookup(session, word);
    await vi.advanceTimersByTimeAsync(1_000);
  }
  expect(sent.filter(({ path }) => path === '/session/paths').map(({ to }) => to)).toEqual([home, other, other]);
});
