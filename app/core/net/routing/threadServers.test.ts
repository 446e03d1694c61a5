import { expect, test, vi } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a burst of threads is one write, and the oldest of too many are forgotten', async () => {
  vi.useFakeTimers();
  const { storage } = await startCore({ ...pairedWithBoth(), 'mivora.chat.threadServers': '{"old":"x","bad":1}' });
  const { rememberThreadServer, moveThreadServers } = await import('./threadServers');
  const written = () => Object.entries(JSON.parse(storage.get('mivora.chat.threadServers') ?? '{}'));
  for (let at = 0; at < 2_000; at++) rememberThreadServer(`t${at}`, other);
  rememberThreadServer('t0', 'https://new.test');
  vi.advanceTimersByTime(299);
  expect(written()).toHaveLength(2);
  vi.advanceTimersByTime(1);
  expect(written()).toHaveLength(2_000);
  expect([written()[0], written().at(-1)]).toEqual([
    ['t1', other],
    ['t0', 'https://new.test'],
  ]);
  vi.mocked(localStorage.setItem).mockClear();
  moveThreadServers(other, 'https://moved.test');
  rememberThreadServer('t0', null);
  vi.runAllTimers();
  expect(localStorage.setItem).toHaveBeenCalledOnce();
  expect(written()).toHaveLength(1_999);
  expect(new Set(written().map(([, base]) => base))).toEqual(new Set(['https://moved.test']));
});
