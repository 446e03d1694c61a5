import { expect, test } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a code from a server that knows itself as “localhost” leads other devices to its address', async () => {
  const own = 'http://localhost:8781';
  const link = (base: string) => `${base}/pairing?${new URLSearchParams({ server: base, code: 'ABCD' })}`;
  await startCore(pairedWithBoth(), () => ({ code: 'ABCD', links: { app: link(own) }, server: { base: own } }));
  const { mintPairCodeRetrying } = await import('./pairCodes');
  const code = await mintPairCodeRetrying({ device: 'Tablet', enrol: false }, { at: home });
  expect(code).toMatchObject({ links: { app: link(home) }, server: { base: home } });
});
