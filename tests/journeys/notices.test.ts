/*
 * Drives a paired page in a window of 360 by 430 pixels against a server that the test controls
 * directly. A question is put into a thread on the server, the page is made to poll, and the
 * notice is then looked for in the page. Both tests depend on what the page knew or where it stood
 * beforehand, so they settle that first.
 */
import { expect, test } from 'vitest';
import { numberedMessages, question, sampleThread } from '../server/fixtures';
import { openPaired, pollAgain, ready, startServer } from './driver';

test('a new question shows on any page, covers nothing, and goes with its answer; one from before shows on home', async () => {
  const before = sampleThread('Ropes', numberedMessages(2));
  const asking = ['Tides', 'Berths'].map((title) => sampleThread(title, numberedMessages(2)));
  const server = await startServer([before, ...asking]);
  before.ask(question);
  const page = await openPaired(server, '/', { viewport: { width: 360, height: 430 }, clock: true });
  const notices = page.locator('.notice-toast');
  await page.locator('.need-card', { hasText: 'Ropes' }).waitFor();
  // The page has to have asked for the state once before the next questions are put, or they would
  // count as old like the one in Ropes.
  await expect.poll(() => server.seen('/sessions/state').length).toBeGreaterThan(0);
  await page.evaluate(`__mivoraOpen('/settings')`);
  for (const thread of asking) thread.ask(question);
  await pollAgain(page);
  await notices.getByText('Needs you').waitFor({ timeout: 30_000 });
  // Two questions are open, yet one notice is shown; the other is behind “+1 more”.
  expect(await notices.count()).toBe(1);
  // It would wait in vain for a field that lies under something else.
  await page.getByRole('searchbox').or(page.getByRole('textbox')).first().click({ timeout: 3_000 });

  await page.getByRole('button', { name: '+1 more' }).click();
  await expect.poll(() => notices.count()).toBe(2);
  // Asking nothing withdraws the question in Tides, so only the notice for Berths may remain.
  asking[0]?.ask();
  await pollAgain(page);
  await expect.poll(() => notices.allInnerTexts(), { timeout: 25_000 }).toEqual([expect.stringContaining('Berths')]);
});

test('a notice moves nobody who reads further down a page', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const page = await openPaired(server, '/settings/display', { viewport: { width: 360, height: 430 }, clock: true });
  const lastSwitch = page.locator('main [role=switch]').last();
  // That scrolls to it.
  await ready(lastSwitch);
  // On a page that had not scrolled, the comparison below would prove little.
  expect(await page.evaluate(() => scrollY)).toBeGreaterThan(0);
  const place = () => lastSwitch.evaluate((key) => Math.round(key.getBoundingClientRect().top));
  const before = await place();
  thread.ask(question);
  await pollAgain(page);
  await page.getByText('Needs you').waitFor();
  expect(await place()).toBe(before);
});
