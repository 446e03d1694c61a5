/*
 * Walks a new user away from the welcome page: out of the app by the back key, and through the
 * demo to a pairing with a server. The second test keeps the path of the demo's thread and opens
 * it again after pairing, to show that its messages are gone.
 */
import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { go, openApp, startServer } from './driver';

test('the phone’s back key leaves the app from the welcome page', async () => {
  const page = await openApp('/');
  await page.getByRole('button', { name: 'Just look around' }).waitFor();
  // Until the app has set its handler the call gives undefined, so polling for false also waits
  // for the handler.
  const back = () => page.evaluate(() => window.__mivoraBack?.());
  await expect.poll(back).toBe(false);
  await page.getByText('Connect to my server').click();
  await page.waitForURL(/\/pairing/);
  await page.getByRole('link', { name: 'Back' }).click();
  await page.waitForURL(/\/welcome/);
  // The visit to the pairing page must leave no step behind that the back key would take first.
  await expect.poll(back).toBe(false);
});

test('a first visit leads through the demo to the user’s own threads, and no demo data remains', async () => {
  const page = await openApp('/');
  await page.getByRole('button', { name: 'Just look around' }).click();

  await page.getByRole('link', { name: 'What can Mivora do?' }).click();
  const box = page.getByRole('textbox');
  await box.fill('What is next?');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.locator('.working').waitFor();
  await page.locator('.msg.user', { hasText: 'What is next?' }).waitFor();
  const replies = page.locator('.msg:not(.user)');
  // Replies may already be there, so only a count above this one proves an answer.
  const before = await replies.count();
  await expect.poll(() => replies.count(), { timeout: 10_000 }).toBeGreaterThan(before);

  await page.locator('.demo-bar').getByRole('button').click();
  await page.waitForURL(/\/pairing/);
  const demoPath = await page.evaluate(() => localStorage.getItem('mivora.lastRoute') ?? '');
  expect(demoPath).toContain('/t/');

  const server = await startServer([sampleThread('Tides')]);
  await page.getByLabel('Server address').fill(server.base);
  await page.getByTestId('pair-code').fill(server.code);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.getByText('Tides').waitFor();
  expect(await page.locator('.dash-recap').count()).toBe(1);
  await go(page, demoPath);
  await page.getByText('Nothing from this session yet').waitFor();
  expect(await page.locator('.msg').count()).toBe(0);
});
