/*
 * Checks how a new user is welcomed and how news show up after an update. The server's news state,
 * set before the page needs it, decides the form: a conversation with the team, or else a sheet
 * during which threads are held. What the user has seen, and whether a welcome is still owed,
 * stands in localStorage, which the tests read or overwrite.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { news } from '../server/subjects/news';
import { go, openApp, openPaired, type Page, pairingPath, startServer, threadPath } from './driver';

const firstInstall = { firstInstall: true };
const stored = (page: Page, key: string) => page.evaluate((name) => localStorage.getItem(`mivora.${name}`), key);

test('a first pairing is welcomed in a conversation whose replies go to the team', async () => {
  const server = await startServer();
  server.state(news).relay = true;
  const page = await openApp('/', firstInstall);
  await expect.poll(() => stored(page, 'welcomeOwed')).toBe('1');
  const ids: string[] = JSON.parse((await stored(page, 'whatsNewSeenIds')) ?? '');
  expect(await stored(page, 'whatsNewSeen')).toBe(ids[0]);

  await go(page, pairingPath(server));
  await expect.poll(() => server.seen('/news', 'POST').length).toBe(1);
  await page.locator('.notice-toast').getByText('Welcome to Mivora').click();
  await page.getByPlaceholder('Reply to the Mivora team…').waitFor();
  // The ids are stored newest first, so the first five are those that the server must get as
  // entries.
  const newest = ids.slice(0, 5).map((id) => ({ id }));
  expect(server.seen('/news', 'POST')).toMatchObject([{ body: { intro: true, entries: newest } }]);
  expect(await stored(page, 'welcomeOwed')).toBeNull();
  await page.reload();
  await page.getByPlaceholder('Reply to the Mivora team…').waitFor();
});

test('without news conversations the welcome is a sheet, shown once', async () => {
  const server = await startServer();
  server.state(news).enabled = false;
  const page = await openApp(pairingPath(server), firstInstall);
  const sheet = page.getByRole('dialog', { name: 'Welcome to Mivora' });
  // The heading is dragged to the top of the window, and the sheet must stay open for the steps
  // that follow.
  await sheet.getByRole('heading').first().hover();
  await page.mouse.down();
  await page.mouse.move(195, 10);
  await page.mouse.up();

  await sheet.getByTestId('whats-new-play').click();
  await expect.poll(() => server.seen('/speech/say')[0]?.body.text).toMatch(/^Welcome to Mivora\n\n.*your phone$/s);
  await sheet.getByRole('button', { name: 'Got it' }).click();
  await expect.poll(() => server.seen('/threads/hold').map(({ body }) => body.held)).toEqual([true, false]);
  expect(await stored(page, 'welcomeOwed')).toBeNull();

  // Once emptied, the log holds only what the reload sends, so the empty list below means no
  // second welcome.
  server.requests = [];
  await page.reload();
  // The build report comes from the overlays, as the offer would.
  await expect.poll(() => server.seen('/device/app').length).toBe(1);
  expect([...server.seen('/news'), ...server.seen('/threads/hold')]).toEqual([]);
});

test('after an update, a conversation opens held until the news have been read', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  server.state(news).enabled = false;
  const page = await openPaired(server);
  // With no id stored as seen, the news count as unread, as after an update.
  await page.evaluate(() => localStorage.setItem('mivora.whatsNewSeenIds', '[]'));
  await go(page, threadPath(thread));
  await page.getByRole('dialog', { name: 'What’s new' }).getByTestId('news-earlier').waitFor();
  const [stream] = server.requests.filter(({ path }) => path.endsWith(`${thread.row.session}/events`));
  // The stream itself must ask for the hold as it opens, not leave it to a later request.
  expect(JSON.stringify(stream?.query)).toMatch(/h[eo]ld/);
  await page.keyboard.press('Escape');
  await expect.poll(() => server.seen('/threads/hold').at(-1)?.body.held).toBe(false);
});
