import { expect, test } from 'vitest';
import { numberedMessages, permission, sampleThread } from '../server/fixtures';
import { go, openApp, openPaired, type Page, startServer, threadPath } from './driver';

async function swipe(page: Page, dx: number, dy: number): Promise<void> {
  await page.mouse.move(195, 400);
  await page.mouse.down();
  await page.mouse.move(195 + dx, 400 + dy);
  await page.mouse.up();
}

test('the chats that wait are heard, answered and opened without looking', async () => {
  const release = sampleThread('Release', numberedMessages(2), { recap: { text: 'May I **publish**?' } });
  const tides = sampleThread('Tides', numberedMessages(2), { marked_unread: true, recap: { text: 'All green.' } });
  release.ask(permission);
  const server = await startServer([tides, release, sampleThread('Moon')]);
  const page = await openPaired(server);
  await page.addInitScript(() => {
    localStorage.setItem('mivora.dictationMode', 'phone');
    Object.assign(window, { __fakeSpeech: { quiet: async () => ({ text: 'ship it' }) } });
  });
  await go(page, '/audio-mode');
  const words = () => page.getByTestId('audio-mode-words').textContent();
  const clips = () => server.seen('/speech/clip').length;

  await expect.poll(words).toBe('1 needs you, 1 unread. Release needs you. May I publish?');
  await expect.poll(clips).toBe(2);
  await swipe(page, 90, 0);
  await expect.poll(words).toBe('Tides. All green.');
  expect(await page.getByTestId('audio-mode-status').textContent()).toMatch(/ · 2 of 2$/);

  await swipe(page, 0, -90);
  await expect.poll(words).toMatch(/^You said: ship it\. Double tap to send it to Tides\./);
  expect(server.seen('/reply')).toEqual([]);
  await page.keyboard.press('Enter');
  await expect.poll(words).toBe('Sent to Tides.');
  expect(server.seen('/reply').map(({ body }) => body)).toEqual([{ session: tides.row.session, text: 'ship it' }]);

  server.faults.push({ path: '/reply', times: 1, do: 500 });
  await swipe(page, 0, -90);
  await expect.poll(words).toMatch(/^You said: ship it/);
  await page.keyboard.press('Enter');
  await expect.poll(words).toMatch(/^Not sent: .* Your words are in the chat’s text box\.$/);

  await page.mouse.down();
  await expect.poll(words).toBe('Options for Tides. Reply: on my way.');
  await page.mouse.up();
  for (const key of ['ArrowRight', 'ArrowRight', 'Enter']) await page.keyboard.press(key);
  await page.waitForURL(`**${threadPath(tides)}`);
  await expect.poll(() => page.locator('.composer textarea').inputValue()).toBe('ship it');
});

test('audio mode needs a server', async () => {
  const page = await openApp('/audio-mode');
  await page.waitForURL('**/pairing');
});
