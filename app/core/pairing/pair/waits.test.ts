/*
 * Checks the device's side of a pairing against a fake server. Each test has `startCore` answer
 * the calls, requests a pairing, and in the polling tests stores the ask before waiting on it. The
 * clock is frozen, so expiry times can be compared exactly.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { startCore } from '~/core/net/testCore';

const desk = 'https://10.0.0.5:8781';
const now = 1_000_000;

beforeEach(() => {
  vi.useFakeTimers({ now });
  // No platform pattern matches this agent, so `platformName` falls back to "Computer". It would
  // count as a TV in a page, but without a `window` the kind is "phone".
  vi.stubGlobal('navigator', { userAgent: 'Tizen Safari/1' });
});

const granted = { ok: true, id: 'r1', secret: 's1', code: 'K7Q2MX', approve: `${desk}/approve?id=r1`, expires_in: 60 };

// Only an https address with a public host name that answers replaces the asked one; a path such
// as `/desk` is kept.
test.each([
  ['https://desk.test/', 'https://desk.test'],
  ['https://host.test/desk', 'https://host.test/desk'],
  ['https://away.test', desk],
  ['http://desk.test', desk],
  ['https://10.0.0.6', desk],
  ['https://desk.some-tail.ts.net', desk],
  ['', desk],
])('a server that reports the address %j is polled at %s', async (publicUrl, base) => {
  const answer = { ...granted, server: { name: 'Desk', base: publicUrl } };
  const { sent } = await startCore({}, ({ to }) => (to === 'https://away.test' ? 'down' : answer));
  const { requestPairing } = await import('./waits');
  const ask = await requestPairing(desk);
  expect(ask).toMatchObject({ base, approve: `${base}/approve?id=r1`, expires: now + 60_000, serverName: 'Desk' });
  expect(sent[0]).toMatchObject({ path: '/pair/request', body: { platform: 'computer', kind: 'phone' } });
});

test('a request expires after ten minutes by default', async () => {
  const { expiryAfter } = await import('./waits');
  // Zero and NaN are falsy and take the default 600 seconds; -5 is clamped to 0 and expires at
  // once.
  expect([0, Number.NaN, -5].map(expiryAfter)).toEqual([now + 600_000, now + 600_000, now]);
});

test.each([
  [429, 'limited', true],
  [403, 'denied', false],
  [410, 'lapsed', false],
  [404, 'unknown', false],
  [500, 'error', true],
  ['down', 'error', true],
] as const)('%s means %s', async (reply, status, goesOn) => {
  let answer: object | number | 'down' = granted;
  await startCore({}, () => answer);
  const { keepPairAsk, readPairAsk, requestPairing, waitForPairing } = await import('./waits');
  const ask = await requestPairing(desk);
  // A poll compares its id with the stored ask; without this, every reply would come out as
  // "unknown".
  await keepPairAsk(ask);
  answer = reply;
  expect(await waitForPairing(ask)).toMatchObject({ status });
  // Final refusals erase the stored ask, while passing failures keep it for the next poll.
  expect(readPairAsk() !== null).toBe(goesOn);
});

test('cancelling during a poll prevents the pairing', async () => {
  await startCore({}, ({ path }) => (path === '/pair/wait' ? { status: 'approved', token: 'new' } : granted));
  const { clearPairAsk, keepPairAsk, requestPairing, waitForPairing } = await import('./waits');
  const { isPaired } = await import('~/core/servers/pairings');
  const ask = await requestPairing(desk);
  await keepPairAsk(ask);
  // Deliberately not awaited, so that the ask is cleared while the poll is under way.
  const answer = waitForPairing(ask);
  await clearPairAsk();
  expect(await answer).toEqual({ status: 'unknown' });
  expect(isPaired()).toBe(false);

  const again = await requestPairing(desk);
  await keepPairAsk(again);
  expect(await waitForPairing(again)).toMatchObject({ status: 'approved' });
  expect(isPaired()).toBe(true);
});

test('a server that knows itself as “localhost” is approved at the address that was asked', async () => {
  const own = 'http://localhost:8781';
  const approve = `${own}/approve?${new URLSearchParams({ server: own, pair: 'r1' })}`;
  await startCore({}, () => ({ ...granted, approve, server: { base: own } }));
  const { requestPairing } = await import('./waits');
  // The address also stands percent-encoded in the query, and both places must change.
  const asked = `${desk}/approve?${new URLSearchParams({ server: desk, pair: 'r1' })}`;
  expect(await requestPairing(desk)).toMatchObject({ base: desk, approve: asked });
});
