import { expect, test } from 'vitest';
import type { StandIn } from '../server/StandIn';
import { longTalk, sampleThread } from '../server/samples';
import { go, openPaired, pairingPath, startServer } from './traveller';

/** What a server was told with a credential. It may know what this device shows, but of a thread only if it is its own. */
const told = ({ requests }: StandIn) => requests.filter(({ path, bearer }) => bearer && !path.startsWith('/device/'));

test('of two servers in use, neither hears anything that is for the other', async () => {
  const there = sampleThread('Boats', longTalk(4));
  const other = await startServer([there], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer([sampleThread('Tides', longTalk(4))]);
  const page = await openPaired(other);
  await go(page, pairingPath(home));
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.getByText('Tides').waitFor();
  // Whatever server becomes the current one hears at once what this device runs.
  await expect.poll(() => home.seen('/device/app').length).toBe(1);

  await page.getByText('Boats').click();
  await page.getByText('Message 4').waitFor();
  await page.getByRole('textbox').fill('Are they dry?');
  await expect.poll(() => there.draft.text).toBe('Are they dry?');
  await page.getByRole('textbox').press('Control+Enter');
  await page.getByText('You said: Are they dry?').waitFor();
  await expect.poll(() => there.draft.text).toBe('');

  for (const server of [home, other]) {
    expect(new Set(told(server).map(({ bearer }) => bearer))).toEqual(new Set([server.token]));
  }
  expect(JSON.stringify(told(home))).not.toContain(there.row.session);
});
