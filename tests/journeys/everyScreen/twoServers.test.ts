/*
 * Pairs one page with two servers, walks through the screens and opens two threads. Then it
 * searches the requests that each server has recorded for the token of the other, and for sessions
 * that only the other has.
 */
import { expect, test } from 'vitest';
import { secondSampleServer } from '../../server/samples';
import { pairingPath } from '../driver';
import { brokenOrBlank } from './faults';
import { startStillServer, Walk, walkTimeout } from './Walk';

test('with two servers, no screen sends one of them the other’s token or threads', walkTimeout, async () => {
  const home = await startStillServer();
  const other = await startStillServer(secondSampleServer);
  const walk = await Walk.start(other);
  const { page } = walk;
  await walk.load(pairingPath(home));
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.getByText('Publish version 2.4').first().waitFor();

  await walk.to('/messages');
  await page.locator('a[href*="boathouse-room-2"]').waitFor();
  for (const session of ['full-disk', 'boathouse-room-2']) {
    await walk.to(`/t/${session}`);
    await page.locator('.msg').first().waitFor();
  }
  expect(await walk.faults([brokenOrBlank])).toEqual([]);

  for (const [server, stranger] of [
    [home, other],
    [other, home],
  ] as const) {
    // A session that both servers have would prove nothing, so it is left out.
    const threads = [...stranger.threads.keys()].filter((session) => !server.threads.has(session));
    const misdirected = server.requests.filter(({ path, query, headers, raw }) => {
      const sent = `${path}?${query} ${raw}`;
      if ((sent + JSON.stringify(headers)).includes(stranger.token)) return true;
      // A device tells its own server what it shows, whichever server that is from.
      return !path.startsWith('/device/') && sent.split(/[^\w-]+/).some((word) => threads.includes(word));
    });
    // A soft check lets the second server be looked at even if the first has failed.
    expect.soft(misdirected.map(({ path, query, raw }) => `${server.name} got ${path}?${query} ${raw}`)).toEqual([]);
  }
});
