/*
 * Checks, against faked servers and a fake clock, how failed reads are repeated once their server
 * is back. A read that fails hands itself to `retryWhenBack`, which calls it again, so it can go
 * round until it succeeds. Tests steer this by changing `state` and moving the clock, then look at
 * what got done and how often a server was asked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from './testCore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** Two servers that can be switched off, and reads of them that repeat themselves. */
async function setUp() {
  // Looked up at each request, so a change counts from the next one; a silent request already sent
  // goes on hanging.
  const state: Record<string, 'down' | 'silent' | 'up' | 500> = { [home]: 'down', [other]: 'silent' };
  const core = await startCore(pairedWithBoth(), ({ to }) => {
    const now = state[to] ?? 'up';
    return now === 'up' ? {} : now;
  });
  // Imported only now because `startCore` resets the modules: an earlier import would belong to
  // another core.
  const { apiRequest } = await import('./request');
  const { retryWhenBack } = await import('./serverReturns');
  const done: string[] = [];
  const read = (base: string): void =>
    void apiRequest('GET', '/things', undefined, { server: base }).then(
      () => done.push(base),
      (error) => retryWhenBack(error, () => read(base)),
    );
  const asked = (base: string) => core.sent.filter(({ to }) => to === base).length;
  return { state, read, done, asked };
}

test('a read goes out again within 10 s of its server’s return, while another server stays silent', async () => {
  const { state, read, done, asked } = await setUp();
  for (const base of [home, other]) read(base);
  await vi.advanceTimersByTimeAsync(60_000);
  // The read itself, and then one question every 10 s. A refused connection is tried twice.
  expect(asked(home)).toBeLessThanOrEqual(2 * 7);
  // The read plus 60 s / 10 s = 6 questions makes 7.
  expect(asked(other)).toBeLessThanOrEqual(7);

  state[home] = 'up';
  await vi.advanceTimersByTimeAsync(10_000);
  expect(done).toEqual([home]);
  state[other] = 'up';
  await vi.advanceTimersByTimeAsync(10_000);
  expect(done).toEqual([home, other]);

  // Both reads are done, so their pollers must have stopped and a further minute adds no request.
  const before = asked(home) + asked(other);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked(home) + asked(other)).toBe(before);
});

test('a server that answers with an error is not asked again', async () => {
  const { state, read, asked } = await setUp();
  state[home] = 500;
  read(home);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked(home)).toBe(1);
});

test('a read that hung while its server was away goes out again, though that is back already', async () => {
  const { state, read, done } = await setUp();
  const { apiRequest } = await import('./request');
  const ask = () => apiRequest('GET', '/me', undefined, { server: other, limitMs: 5_000 }).catch(() => {});
  read(other);
  // Both run together because the limit of `ask` passes only as the fake clock moves; awaiting
  // `ask` first would never end.
  await Promise.all([ask(), vi.advanceTimersByTimeAsync(15_000)]);
  state[other] = 'up';
  await ask();
  // The read times out at 20 s, only 5 s after the return at 15 s. That is less than its own
  // limit, so it still counts as away and is repeated.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(done).toEqual([other]);
});
