import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { go, openPaired, type Page, startServer, threadPath } from './driver';

const nowSeconds = () => Math.floor(Date.now() / 1_000);
const bold = (page: Page) => page.locator('.thread-row.unread').allTextContents();

test.each([
  ['right', 0],
  ['three minutes ahead', 180],
  ['a day ahead', 86_400],
  ['an hour behind', -3_600],
])(
  'what an agent has written while the app was closed is unread everywhere until it was read, with a clock that is %s',
  async (_, ahead) => {
    const thread = sampleThread('Tides');
    const server = await startServer([thread, sampleThread('Berths')]);
    const page = await openPaired(server);
    // While the clock is installed, the page's time is 0.
    await page.goto('about:blank');
    await page.clock.install({ time: Date.now() + ahead * 1_000 });
    await go(page, '/');
    await page.getByText('Berths').first().waitFor();
    await page.waitForTimeout(1_100);

    const at = nowSeconds();
    thread.row.recap = { text: 'High water is at noon.', at };
    thread.say(message('assistant', 'High water is at noon.', { at }));
    await go(page, '/');
    await page.getByText('Unread replies').waitFor();
    await go(page, '/threads');
    await expect.poll(() => bold(page)).toEqual([expect.stringContaining('Tides')]);
    await go(page, '/chats');
    await expect.poll(() => bold(page)).toEqual([expect.stringContaining('Tides')]);

    await go(page, threadPath(thread));
    await page.getByRole('textbox').waitFor();
    await page.waitForTimeout(1_100);
    await go(page, '/threads');
    await page.getByText('Tides').waitFor();
    expect(await bold(page)).toEqual([]);
    await go(page, '/');
    await page.getByText('Berths').first().waitFor();
    expect(await page.getByText('Unread replies').count()).toBe(0);
  },
);
