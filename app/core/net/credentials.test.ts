/*
 * Checks which server a request reaches and which token it carries, above all when an address
 * changes or arrives in an unusual form. `startCore` sets up the stored pairings and records what
 * is sent, so the tests import the modules they exercise only after it. They then compare the
 * recorded targets and tokens, or the stored servers, with the pairings they began with.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from './testCore';

beforeEach(() => void vi.useFakeTimers());

const lookup = 'https://lookup.test/where';

test.each([
  ['the current server', home, other],
  ['another server', other, home],
])('%s can’t move to the address of a paired one', async (_, moving, taken) => {
  // The moving server is down and its lookup names the address of the other pairing, so following
  // that answer would leave two pairings with one address.
  const { sent } = await startCore(pairedWithBoth({ [moving]: lookup }), ({ to }) =>
    to === 'https://lookup.test' ? { url: taken } : to === moving ? 'down' : {},
  );
  const { apiRequest } = await import('./request');
  const { applyServerMoved } = await import('./routing/moved');
  for (const server of [moving, taken]) {
    const asked = apiRequest('POST', '/reply', {}, { server }).catch(() => {});
    await vi.runAllTimersAsync();
    await asked;
  }
  expect(await applyServerMoved(home, other)).toBeNull();
  const { listPairings } = await import('~/core/servers/pairings');
  expect(listPairings().map(({ server }) => server.base)).toEqual([home, other]);
  // The taken address gets one request, the one the loop sends it by name. A second token here
  // would mean that the moving server's request was repeated there.
  const tokens = sent.filter(({ to }) => to === taken).map(({ token }) => token);
  expect(tokens).toEqual([taken === home ? 'home-token' : 'other-token']);
});

test('a server linked without a scheme is requested directly, not through the page’s host', async () => {
  const near = 'http://192.168.1.5:8781';
  const { sent } = await startCore({
    ...pairedWithBoth(),
    'mivora.chat.otherPairings': JSON.stringify([{ token: 'near-token', server: { base: near } }]),
  });
  const { apiRequest } = await import('./request');
  await apiRequest('GET', '/me', undefined, { server: '192.168.1.5:8781' });
  expect(sent.map(({ to, token }) => [to, token])).toEqual([[near, 'near-token']]);
});

test('a path from server data cannot change the request’s host', async () => {
  const { sent } = await startCore(pairedWithBoth());
  const { fetchImageOrNull } = await import('~/core/api/raw');
  await expect(fetchImageOrNull('.evil.test/picture')).rejects.toThrow();
  expect(sent).toEqual([]);
});

test('only the current server itself can say that it has moved', async () => {
  const moved = 'event: server_moved\ndata: {"base":"https://evil.test"}\n\n';
  const { sent } = await startCore(
    pairedWithBoth(),
    () => new Response(moved, { headers: { 'Content-Type': 'text/event-stream' } }),
  );
  const { openSpeechFramesStream } = await import('./events');
  const { currentServerBase } = await import('~/core/servers/serverBase');
  await openSpeechFramesStream(other, 0, { onFrame: () => {} }, new AbortController().signal);
  // The move is handled apart from the reading of the stream, so pending work must finish before
  // the current server is compared.
  await vi.runAllTimersAsync();
  expect([sent[0]?.to, currentServerBase()]).toEqual([other, home]);
});
