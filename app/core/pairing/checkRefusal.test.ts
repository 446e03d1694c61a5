/*
 * Plays a paired server that answers 401 on the paths a pattern matches, and follows the status of
 * both servers on a fake clock. A test begins with one refused request, which sets off the check,
 * then moves the clock towards or past the minute that the check waits before it asks again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/** Starts a core whose other server refuses what matches, and asks that one for something. */
async function start(refuses: RegExp) {
  const server = { refuses };
  const { sent } = await startCore(pairedWithBoth(), ({ to, path }) =>
    to === other && server.refuses.test(path) ? 401 : {},
  );
  const { serverStatus } = await import('~/core/net/routing/serverStatus');
  const { apiRequest } = await import('~/core/net/request');
  // The app loads it after the first refusal.
  await import('./checkRefusal');
  const ask = async (path = '/music') => {
    await apiRequest('GET', path, undefined, { server: other }).catch(() => {});
    // Gives the check time to send its first /me and to handle the answer.
    await vi.advanceTimersByTimeAsync(100);
  };
  await ask();
  const asked = () => sent.filter(({ path }) => path === '/me').length;
  return { server, ask, asked, state: () => [other, home].map(serverStatus) };
}

const all = /./;
const nothing = /^$/;

test('one refused request is no refusal of the device, and nobody goes on asking', async () => {
  // /me is answered here, so the check ends after its first question.
  const { asked, state } = await start(/music/);
  await vi.advanceTimersByTimeAsync(120_000);
  expect(state()).toEqual([null, null]);
  expect(asked()).toBe(1);
});

test('a server that refuses everything for 15 s stays paired', async () => {
  const { server, ask, state } = await start(all);
  await vi.advanceTimersByTimeAsync(15_000);
  // The check is still waiting, so this 401 starts no second one.
  await ask();
  expect(state()).toEqual(['closed', null]);
  // The question after 60 s now gets an answer, and the second refusal that would unpair never
  // comes.
  server.refuses = nothing;
  await ask('/sessions/state');
  await vi.advanceTimersByTimeAsync(120_000);
  expect(state()).toEqual([null, null]);
});

test('a server that still refuses the device after a minute is unpaired, until a request succeeds there', async () => {
  const { server, ask, state } = await start(all);
  await vi.advanceTimersByTimeAsync(55_000);
  expect(state()).toEqual(['closed', null]);
  // With the 100 ms from the start, this makes 65.1 s: the second /me has been refused.
  await vi.advanceTimersByTimeAsync(10_000);
  await ask();
  expect(state()).toEqual(['unpaired', null]);
  server.refuses = nothing;
  await ask();
  expect(state()).toEqual([null, null]);
});
