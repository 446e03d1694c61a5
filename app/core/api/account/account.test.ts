import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('server info is stored only on that server’s pairing', async () => {
  const about = { lookup: 'https://find.test', server_name: ' Desk ', username: 'ada' };
  const { sent } = await startCore(pairedWithBoth(), () => about);
  const { fetchMe, refreshServerInfo } = await import('./account');
  const { currentPairingInfo, listPairings, switchPairing } = await import('~/core/pairing/pairings');
  const asked = fetchMe();
  await switchPairing(other);
  expect(await asked).toBeNull();
  expect(listPairings().map(({ server }) => server.name)).toEqual(['', '']);

  expect(await fetchMe()).toMatchObject({ username: 'ada', account: '' });
  expect(currentPairingInfo()?.server).toMatchObject({ base: other, name: 'Desk', lookup: about.lookup });

  sent.length = 0;
  await Promise.all([refreshServerInfo(home), refreshServerInfo(home)]);
  expect(sent.map(({ to, path }) => to + path)).toEqual([`${home}/me`]);
  expect(listPairings().map(({ server }) => server.name)).toEqual(['Desk', 'Desk']);
});

test('the account’s servers come from the first server that responds', async () => {
  const servers = [
    { id: '1', api: 'https://desk.test', this: true },
    { id: '2', api: 'ftp://x' },
    { api: 'https://y' },
  ];
  await startCore(pairedWithBoth(), ({ to }) => (to === home ? 500 : { servers }));
  const { fetchMyServers } = await import('./account');
  expect(await fetchMyServers()).toEqual([{ ...servers[0], name: '' }]);
  await expect(fetchMyServers(AbortSignal.abort())).rejects.toThrow();
});
