/*
 * Checks what the account calls store, return and ask again, against two paired servers that
 * `startCore` stands in for. Each test starts the core with its own replies before it imports the
 * module under test, then looks at the result, the stored pairings or the requests recorded in
 * `sent`.
 */
import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('server info is stored only on that server’s pairing', async () => {
  const about = { lookup: 'https://find.test', server_name: ' Desk ', username: 'ada' };
  const { sent } = await startCore(pairedWithBoth(), () => about);
  const { fetchMe, refreshServerInfo } = await import('./account');
  const { currentPairingInfo, listPairings, switchPairing } = await import('~/core/servers/pairings');
  const asked = fetchMe(other);
  // `fetchMe` looked up its pairing before this switch, so the answer is stored with `other`
  // whatever is current when it arrives.
  await switchPairing(other);
  expect(await asked).toMatchObject({ username: 'ada', account: '' });
  expect(currentPairingInfo()?.server).toMatchObject({ base: other, name: 'Desk', lookup: about.lookup });

  sent.length = 0;
  // The first call adds the base to `askedServers` before it waits, so the second returns without
  // a request.
  await Promise.all([refreshServerInfo(home), refreshServerInfo(home)]);
  expect(sent.map(({ to, path }) => to + path)).toEqual([`${home}/me`]);
  expect(listPairings().map(({ server }) => server.name)).toEqual(['Desk', 'Desk']);
});

test('the signed-in identity is stored as the server reports it', async () => {
  let me = { account: 'ada@desk.test', username: 'ada', picture: 'https://desk.test/ada.png' };
  await startCore(pairedWithBoth(), () => me);
  const { refreshIdentity } = await import('./account');
  const { readCurrentPairing, readOtherPairings } = await import('~/core/servers/pairingStore');
  await refreshIdentity(other);
  expect([readOtherPairings()[0], readCurrentPairing()?.account]).toMatchObject([me, undefined]);
  me = { account: 'ada@desk.test', username: '', picture: 'http://desk.test/ada.png' };
  await refreshIdentity(other);
  // The `http:` picture becomes undefined, and JSON drops undefined keys. A picture left from the
  // first refresh would still be listed.
  expect(Object.keys(JSON.parse(JSON.stringify(readOtherPairings()[0])))).not.toContain('picture');
});

test('the account’s servers come from the first server that responds, after 10 s at most', async () => {
  // Only the first entry fits the schema: the second has an `ftp:` address and the third has no
  // id.
  const servers = [
    { id: '1', api: 'https://desk.test', this: true },
    { id: '2', api: 'ftp://x' },
    { api: 'https://y' },
  ];
  let homeReply: 'silent' | 'down' = 'silent';
  await startCore(pairedWithBoth(), ({ to }) => (to === home ? homeReply : { servers }));
  const { fetchMyServers } = await import('./account');
  vi.useFakeTimers();
  const found = fetchMyServers();
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  expect(await found).toEqual([{ ...servers[0], name: '' }]);

  homeReply = 'down';
  // Each failed request turns into undefined, so without the abort check this would resolve to a
  // list instead of rejecting.
  await expect(fetchMyServers(AbortSignal.abort())).rejects.toThrow();
});

test('a change of the account that is only acknowledged doesn’t empty it', async () => {
  const profile = { username: 'ada', email: 'ada@desk.test' };
  // The POST’s `{}` has neither username nor email, so the record has to come from the GET.
  await startCore(pairedWithBoth(), ({ method }) => (method === 'POST' ? {} : profile));
  const { saveMyAccount } = await import('./account');
  expect(await saveMyAccount({ action: 'username', username: 'ada' }, { server: home })).toMatchObject(profile);
});
