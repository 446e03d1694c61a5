import { beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from './testCore';

beforeEach(() => void vi.useFakeTimers());

const lookup = 'https://lookup.test/where';

test('a credential stays with its server when another one moves to the same address and on', async () => {
  const evil = 'https://evil.test';
  const pairing = (token: string, base: string, id: string) => ({ token, server: { base, id } });
  let place = other;
  const { sent, storage } = await startCore(
    {
      'mivora.chat.baseUrl': home,
      'mivora.chat.device': JSON.stringify({ token: 'home-token', server: { base: home, id: 'home', lookup } }),
      'mivora.chat.otherPairings': JSON.stringify([pairing('other-token', other, 'other')]),
    },
    ({ to }) => (to === 'https://lookup.test' ? { url: place } : to === evil ? {} : 'down'),
  );
  const { apiRequest } = await import('./request');
  const { serversInUse } = await import('~/core/pairing/pairings');
  const ask = async (at?: string) => {
    const asked = apiRequest('POST', '/reply', {}, { at }).catch(() => {});
    await vi.runAllTimersAsync();
    await asked;
  };
  await ask();
  place = evil;
  await ask();
  for (const { base, current } of serversInUse()) if (!current) await ask(base);
  expect(sent.filter(({ to }) => to === evil).map(({ token }) => token)).toEqual(['home-token']);
  expect(storage.get('mivora.chat.otherPairings')).toContain(other);
});

test('a server linked without a scheme is requested directly, not through the page’s host', async () => {
  const near = 'http://192.168.1.5:8781';
  const { sent } = await startCore({
    ...pairedWithBoth(),
    'mivora.chat.otherPairings': JSON.stringify([{ token: 'near-token', server: { base: near } }]),
  });
  const { apiRequest } = await import('./request');
  await apiRequest('GET', '/me', undefined, { at: '192.168.1.5:8781' });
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
  const { requestHooks, setRequestHooks } = await import('./requestHooks');
  setRequestHooks({ choice: { ...requestHooks.choice, serverFor: () => other } });
  const { openSpeechFramesStream } = await import('./events');
  const { currentServerBase } = await import('~/core/pairing/serverBase');
  await openSpeechFramesStream(0, { onFrame: () => {} }, new AbortController().signal);
  await vi.runAllTimersAsync();
  expect([sent[0]?.to, currentServerBase()]).toEqual([other, home]);
});
