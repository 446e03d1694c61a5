/*
 * Approves sign-ins to the shell while two are waiting, and compares what the page says with what
 * reaches the server. The first test taps the same spot twice, where the second request could have
 * moved up under the finger. The second test loses the response, once after the server has the
 * request and once before.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { shellSignins } from '../server/subjects/account/shellSignins';
import { openPaired, type Page, pauseClock, ready, startServer, threadPath } from './driver';

/** Taps the first “Approve” twice while no time passes. Then the page’s time goes on. */
async function tapTwice(page: Page): Promise<void> {
  const key = page.getByRole('button', { name: 'Approve' }).first();
  await ready(key);
  // The place is measured once, so both clicks hit the same point, whichever key is there by then.
  const { x = 0, y = 0 } = (await key.boundingBox()) ?? {};
  await page.clock.install();
  // From here no time passes for the page between the two clicks, however slow the machine is.
  await pauseClock(page);
  const answered = page.waitForResponse(/\/shell\/signin$/);
  await page.mouse.click(x + 20, y + 20);
  await answered;
  // Once this shows, the page has dealt with the first answer, so the second click meets the
  // changed list.
  await page.getByText('Approved: the sign-in page').first().waitFor();
  await page.mouse.click(x + 20, y + 20);
  await page.clock.resume();
}

test.each(['on home', 'in a thread'])('two quick taps on “Approve” let only one assistant in, %s', async (where) => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  // The id is the name, so the recorded requests tell who was let in.
  server.state(shellSignins).pending = ['Ada', 'Eve'].map((client) => ({ id: client, client, code: 'AA-11' }));
  const page = await openPaired(server, where === 'on home' ? '/' : threadPath(thread));
  const approved = () => server.seen('/shell/signin').map(({ body }) => body.id);
  await tapTwice(page);
  expect(approved()).toEqual(['Ada']);
  await page.getByText('Eve wants to use your shell').waitFor();
  await page.getByRole('button', { name: 'Approve' }).click();
  // The click returns before the request has arrived, hence the poll.
  await expect.poll(approved).toEqual(['Ada', 'Eve']);
});

test('an approval whose response gets lost says whether the server has taken it, if that can be known', async () => {
  const server = await startServer([sampleThread('Tides', numberedMessages(4))]);
  server.state(shellSignins).pending = ['Ada', 'Eve'].map((client) => ({ id: client, client, code: 'AA-11' }));
  const page = await openPaired(server);
  await page.route('**/shell/signin', async (route) => {
    // The server gets the request and answers, but the page sees only a failed connection.
    await route.fetch();
    await route.abort();
  });
  const key = page.getByRole('button', { name: 'Approve' }).first();
  await ready(key);
  await key.click();
  await page.getByText('Approved: the sign-in page').waitFor();
  expect(await page.getByText(/Could not reach/).count()).toBe(0);

  // A server that restarts forgets who has asked.
  await page.route('**/shell/signin*', (route) => route.abort());
  // The newest route goes first, and its closing star also covers addresses with a query. Neither
  // the approval nor a later enquiry there gets through, so the outcome can't be known.
  const next = page.getByRole('button', { name: 'Approve' });
  await ready(next);
  await next.click();
  await page.getByText('It isn’t known whether this arrived.').waitFor();
});
