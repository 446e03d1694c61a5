/*
 * Checks how pair codes are made and looked up, with a core whose second argument to startCore
 * supplies the answer to each request. The first test covers the rewriting of a localhost address,
 * and the table runs one lookup through pairs of server and relay answers. Both import the code
 * under test only after startCore has run.
 */
import { expect, test } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';
import type { Translate } from '~/i18n/runtime';
import { newBoxKeys } from '~/shell/pairing/relay/pairingBox';

test('a code from a server that knows itself as “localhost” leads other devices to its address', async () => {
  const own = 'http://localhost:8781';
  const link = (base: string) => `${base}/pairing?${new URLSearchParams({ server: base, code: 'ABCD' })}`;
  await startCore(pairedWithBoth(), () => ({ code: 'ABCD', links: { app: link(own) }, server: { base: own } }));
  const { mintPairCodeRetrying } = await import('./pairCodes');
  const code = await mintPairCodeRetrying({ device: 'Tablet', enrol: false }, { server: home });
  expect(code).toMatchObject({ links: { app: link(home) }, server: { base: home } });
});

const relay = 'https://relay.test';
const t = ((key: string) => key) as Translate;

// Each row holds the title, the server's answer, the relay's answer and the resulting name or
// error text. With the relay at 404, a server's 403 or 500 is what gets reported, while its 405
// gives way to the relay's "no such code".
test.each([
  ['the server knows', { request: { id: 'r1', name: 'TV' } }, 'down', 'TV'],
  ['only the relay knows', 404, { id: 'r2', name: 'TV' }, 'TV'],
  ['the relay knows while the server fails', 500, { id: 'r2', name: 'TV' }, 'TV'],
  ['neither knows', { request: null }, 404, 'pairAsk.noSuchCode'],
  ['the relay doesn’t know, and the server has no requests', 405, 404, 'pairAsk.noSuchCode'],
  ['the relay doesn’t know while the server fails', 500, 404, 'HTTP 500'],
  ['the relay doesn’t know, and the server refuses to say', 403, 404, 'HTTP 403'],
  ['the server doesn’t know while the relay is away', 404, 'down', 'pairAsk.noRelay'],
] as const)('a code that %s', async (_, atServer, atRelay, outcome) => {
  const { pub } = await newBoxKeys();
  await startCore({ ...pairedWithBoth(), 'mivora.relayBase': relay }, ({ to }) => {
    if (to !== relay) return atServer;
    return typeof atRelay === 'object' ? { ...atRelay, pub } : atRelay;
  });
  const { findByCode, relayErrorText } = await import('./pairCodes');
  // A failure is turned into an object with a name as well, so one assertion serves found devices
  // and error texts.
  const found = findByCode('K7Q-2MX', home).catch((error) => ({ name: relayErrorText(t, error, 'find') }));
  expect((await found).name).toBe(outcome);
});
