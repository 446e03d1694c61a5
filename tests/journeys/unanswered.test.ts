/*
 * Cuts off single requests of a paired page, and checks that the part of the screen which needed
 * them can still be had afterwards. One test goes through Retry, the other expects the page to
 * recover by itself.
 */
import { expect, test } from 'vitest';
import { sampleServer } from '../server/samples';
import { go, openPaired, startForTest } from './driver';

/**
 * Only reading is cut off, and without limit, so the app's own further attempts can't succeed
 * before the test clears the faults.
 */
const cutOff = (path: string) => ({ path, method: 'GET', times: Number.POSITIVE_INFINITY, do: 'cut' as const });

test('a part of a screen that the server did not answer for says so, and Retry brings it', async () => {
  const server = await startForTest(sampleServer());
  const page = await openPaired(server);
  await page.evaluate(() => localStorage.setItem('mivora.chat.threadFilter', '{"show":"drafts"}'));
  const retry = page.getByRole('button', { name: 'Retry' });
  // Each row has a screen, the request it loses, and a selector for the part that depends on that
  // request.
  for (const [screen, path, part] of [
    ['/', '/org/view', '.dash-more[href="/organiser"]'],
    ['/new', '/drafts/saved', '[data-testid=saved-draft]'],
    ['/threads', '/drafts/saved', '[data-testid=saved-draft]'],
    ['/settings/agents', '/setup', '[data-testid=setup-machine]'],
    ['/settings/agents', '/usage', '[data-testid=plan-usage]'],
    ['/settings?q=feedback', '/feedback/settings', 'main [role=switch]'],
    ['/settings/music', '/speech/balance', '#balance [type=range]'],
  ] as const) {
    server.faults = [cutOff(path)];
    await go(page, screen);
    await retry.waitFor();
    server.faults = [];
    await retry.click();
    await page.locator(part).first().waitFor();
    expect(await retry.count(), `${screen} without ${path}`).toBe(0);
  }
});

test('an admin whose role could not be read can change the services once the server answers', async () => {
  const server = await startForTest(sampleServer());
  const page = await openPaired(server);
  // The role is lost only after the pairing. No Retry is pressed later: the key for picking a
  // service must come by itself.
  server.faults = [cutOff('/me')];
  await go(page, '/settings/services-view');
  await page.getByTestId('service-home').first().waitFor();
  server.faults = [];
  await page.getByTestId('service-home-pick').first().waitFor();
});
