import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import type { StandIn } from '../server/StandIn';
import { go, openPaired, pairingPath, startServer } from './driver';

/** A server's authenticated requests, except `/device/…`, which may name a thread of another server. */
const authenticated = ({ requests }: StandIn) =>
  requests.filter(({ path, bearer }) => bearer && !path.startsWith('/device/'));

test('with two servers, neither gets the other’s requests or token', async () => {
  const there = sampleThread('Boats', numberedMessages(4));
  const other = await startServer([there], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer([sampleThread('Tides', numberedMessages(4))]);
  const page = await openPaired(other);
  await go(page, pairingPath(home));
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.getByText('Tides').waitFor();
  // The app reports its version to a server as soon as that becomes the current one.
  await expect.poll(() => home.seen('/device/app').length).toBe(1);

  await page.getByText('Boats').click();
  await page.getByText('Message 4').waitFor();
  await page.getByRole('textbox').fill('Are they dry?');
  await expect.poll(() => there.draft.text).toBe('Are they dry?');
  await page.getByRole('textbox').press('Control+Enter');
  await page.getByText('You said: Are they dry?').waitFor();
  await expect.poll(() => there.draft.text).toBe('');

  for (const server of [home, other]) {
    expect(new Set(authenticated(server).map(({ bearer }) => bearer))).toEqual(new Set([server.token]));
  }
  expect(JSON.stringify(authenticated(home))).not.toContain(there.row.session);
});
