import { expect, test } from 'vitest';
import { numberedMessages, question, sampleThread } from '../server/fixtures';
import { openPaired, ready, startServer } from './driver';

test('a question that waited before the app was opened shows on any page, covers nothing, and goes with its answer', async () => {
  const asking = ['Tides', 'Berths'].map((title) => sampleThread(title, numberedMessages(2)));
  const server = await startServer(asking);
  for (const thread of asking) thread.ask(question);
  const page = await openPaired(server, '/settings', { viewport: { width: 360, height: 430 } });
  const notices = page.locator('.notice-toast');
  await notices.getByText('Needs you').waitFor();
  expect(await notices.count()).toBe(1);
  // It would wait in vain for a field that lies under something else.
  await page.getByRole('searchbox').or(page.getByRole('textbox')).first().click({ timeout: 3_000 });

  await page.getByRole('button', { name: '+1 more' }).click();
  await expect.poll(() => notices.count()).toBe(2);
  asking[0]?.ask();
  await expect.poll(() => notices.allInnerTexts(), { timeout: 25_000 }).toEqual([expect.stringContaining('Berths')]);
});

test('a notice moves nobody who reads further down a page', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const page = await openPaired(server, '/settings/display', { viewport: { width: 360, height: 430 } });
  const lastSwitch = page.locator('main [role=switch]').last();
  // That scrolls to it.
  await ready(lastSwitch);
  expect(await page.evaluate(() => scrollY)).toBeGreaterThan(0);
  const place = () => lastSwitch.evaluate((key) => Math.round(key.getBoundingClientRect().top));
  const before = await place();
  thread.ask(question);
  await page.getByText('Needs you').waitFor();
  expect(await place()).toBe(before);
});
