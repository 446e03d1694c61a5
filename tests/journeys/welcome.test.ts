import { expect, test } from 'vitest';
import { openApp } from './traveller';

test('a first visit leads through the demo to the pairing page', async () => {
  const page = await openApp('/');
  await page.getByRole('button', { name: 'Just look around' }).click();

  await page.locator('.thread-row').first().click();
  const box = page.getByRole('textbox');
  await box.fill('What is next?');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.locator('.working').waitFor();
  await page.locator('.msg.user', { hasText: 'What is next?' }).waitFor();
  const replies = page.locator('.msg:not(.user)');
  const before = await replies.count();
  await expect.poll(() => replies.count(), { timeout: 10_000 }).toBeGreaterThan(before);

  await page.locator('.demo-bar').getByRole('button').click();
  await page.waitForURL(/\/pairing/);
});
