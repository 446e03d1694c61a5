import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** Starts a core whose other server refuses some paths, and lets that one answer a request. */
async function start(refused: string[]) {
  const refuses = new Set(refused);
  const { sent } = await startCore(pairedWithBoth(), ({ to, path }) => (to === other && refuses.has(path) ? 401 : {}));
  const { serverStatus } = await import('~/core/net/routing/serverStatus');
  const { refusals } = await import('./refusal');
  const { apiRequest } = await import('~/core/net/request');
  // The app loads it after the first refusal.
  await import('./checkRefusal');
  await apiRequest('GET', '/music', undefined, { at: other }).catch(() => {});
  await vi.advanceTimersByTimeAsync(100);
  const asked = () => sent.filter(({ path }) => path === '/me').length;
  return { refuses, asked, state: () => [...Object.values(refusals.get()), serverStatus(other), serverStatus(home)] };
}

test('one refused request is no refusal of the device, and nobody goes on asking', async () => {
  const { asked, state } = await start(['/music']);
  expect(state()).toEqual([null, null]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked()).toBe(1);
});

test('a server that refuses the device is asked every 10 s until it takes the same credential again', async () => {
  const { refuses, asked, state } = await start(['/music', '/me']);
  expect(state()).toEqual(['once', 'unpaired', null]);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked()).toBeGreaterThan(5);
  expect(state()).toEqual(['again', 'unpaired', null]);
  refuses.clear();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(state()).toEqual([null, null]);
  const before = asked();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked()).toBe(before);
});
