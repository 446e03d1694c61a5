/*
 * Tests the relay's request cycle with real encryption against a fake relay, whose replies come
 * from the handler given to `startCore`. The device starts a request, the phone finds and answers
 * it, and the device polls for the result. Further tests cover swapped or unusable keys, expiry,
 * unreadable replies and the accepted forms of a code.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { startCore } from '~/core/net/testCore';
import { parseRelayCode } from './relayCode';

const relay = 'https://relay.test';
const stored = { 'mivora.relayBase': `${relay}/` };
/**
 * The space and the `&` are there to test escaping: the poll's path must hold `r%201` and `s%261`.
 */
const started = { id: 'r 1', secret: 's&1', code: 'k7q-2mx', expires_in: 60 };
const allow = { base: 'https://desk.test', code: 'ABCD1234', server_name: 'Desk' };

// The clock stands still unless a test moves it, so expiry can be tested to the millisecond.
beforeEach(() => void vi.useFakeTimers());

test('a phone finds the request by its code, and only the device that made it can read the answer', async () => {
  let request: { pub?: string; box?: string } = {};
  const { sent } = await startCore(stored, ({ method, path, body }) => {
    // Bodies are merged into one object: `start` brings `pub`, the phone's PUT adds `box`, and a
    // poll gets both back.
    if (method !== 'GET') request = { ...request, ...(body as object) };
    if (path === '/api/pair/start') return started;
    return path.startsWith('/api/pair/find') ? { id: started.id, pub: request.pub, name: 'TV' } : request;
  });
  const { answerRelayRequest, findRelayRequest, pollRelayRequest, startRelayRequest } = await import('./relay');
  const mine = await startRelayRequest('TV');

  const found = await findRelayRequest({ code: 'k7q 2mx' });
  expect(found).toMatchObject({ id: started.id, name: 'TV', created: 0, isProven: false });
  await answerRelayRequest(found, allow);
  expect(JSON.stringify(sent)).not.toContain('ABCD1234');

  // This has its own private key but the first request's public key. The derived key therefore
  // differs, and AES-GCM refuses the box.
  const others = { ...(await startRelayRequest('Another')), pub: mine.pub };
  expect(await pollRelayRequest(others)).toEqual({ status: 'error', message: 'the answer could not be opened' });
  const { server_name: serverName, ...granted } = allow;
  expect(await pollRelayRequest(mine)).toEqual({ status: 'allowed', ...granted, serverName });
  expect(sent.at(-1)?.path).toBe('/api/pair/r%201?secret=s%261');

  // `found` still holds the first device's key, although the second start has replaced `pub` in
  // the fake relay.
  await answerRelayRequest(found, { deny: true });
  expect(await pollRelayRequest(mine)).toEqual({ status: 'denied' });
});

test('the link of the new device names its key, and a relay that hands over another one is found out', async () => {
  let pub: unknown;
  const { sent } = await startCore(stored, ({ path, body }) => {
    // Keeps the first key it is sent, so lookups go on returning that one until the test clears
    // it.
    pub ??= (body as { pub: string } | undefined)?.pub;
    return path === '/api/pair/start' ? started : { id: started.id, pub };
  });
  const { findRelayRequest, startRelayRequest } = await import('./relay');
  const { relayPairLink } = await import('./relayCode');
  const link = relayPairLink(await startRelayRequest('TV'));
  const scanned = parseRelayCode(link);
  if (!scanned) throw new Error(`${link} is no code`);
  expect(await findRelayRequest(scanned)).toMatchObject({ pub, isProven: true });
  expect(sent.at(-1)?.path).toBe('/api/pair/find?code=K7Q2MX');

  // The next start now sets another key under the same id and code. Its hash doesn't match the one
  // in the scanned link.
  pub = undefined;
  await startRelayRequest('Somebody else');
  await expect(findRelayRequest(scanned)).rejects.toThrow('isn’t the one in this QR code');
});

test('a request whose key has the right length but is not on the curve is refused before it can be answered', async () => {
  // The length of 65 and the leading 4 fit an uncompressed point, so only the import of the key
  // can refuse it.
  await startCore(stored, () => ({ id: started.id, pub: btoa('\x04'.repeat(65)) }));
  const { findRelayRequest } = await import('./relay');
  await expect(findRelayRequest({ code: 'K7Q2MX' })).rejects.toThrow('that request has no usable key');
});

test('a request ends when the relay reports it gone or it expires', async () => {
  let answer: object | number | 'down' = started;
  await startCore(stored, () => answer);
  const { pollRelayRequest, startRelayRequest } = await import('./relay');
  const { keepRelayRequest, readRelayRequest } = await import('./relayRequest');
  const request = await startRelayRequest('TV');
  // Stored so that the test can see it removed: a poll clears the stored request only if the ids
  // match.
  await keepRelayRequest(request);
  const poll = async (next: typeof answer) => {
    answer = next;
    return [(await pollRelayRequest(request)).status, readRelayRequest() !== null];
  };
  // The body isn't JSON, so `askRelay` treats it as an empty answer and the status 202 decides.
  expect(await poll(new Response('OK', { status: 202 }))).toEqual(['pending', true]);
  expect(await poll(500)).toEqual(['error', true]);
  expect(await poll('down')).toEqual(['error', true]);
  // One millisecond past the end, because a request still counts as pending at exactly `expires`.
  vi.setSystemTime(request.expires + 1);
  expect(await poll(202)).toEqual(['lapsed', false]);
});

test('the page of a network in between counts as a relay that can’t be reached', async () => {
  // The reply has status 200, but its HTML is read as an empty answer, which lacks the fields of a
  // started request.
  await startCore(stored, () => new Response('<title>Welcome to our hotel</title>'));
  const { RelayError, startRelayRequest } = await import('./relay');
  await expect(startRelayRequest('TV')).rejects.toThrow(RelayError);
});

// The undefined rows are a wrong path, five characters, a doubled hyphen and seven characters.
test.each([
  ['K7Q-2MX', 'K7Q2MX'],
  ['k7q 2mx', 'K7Q2MX'],
  [' K7Q2MX ', 'K7Q2MX'],
  [`${relay}/pair/?code=k7q2mx`, 'K7Q2MX'],
  [`${relay}/other?code=K7Q2MX`, undefined],
  [`${relay}/pair?code=K7Q2M`, undefined],
  ['K7Q--2MX', undefined],
  ['K7Q2MXY', undefined],
])('%s as a code', (text, code) => expect(parseRelayCode(text)?.code).toBe(code));
