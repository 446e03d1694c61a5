import { expect, test } from 'vitest';
import { go, openConversation, threadPath } from './driver';

test('locked full screen and the phone’s hooks work before the overlays have loaded', async () => {
  const { page, thread } = await openConversation();
  await page.evaluate(() => localStorage.setItem('mivora.fullScreen', '1'));
  await page.route('**/assets/overlays-*', () => {});
  await go(page, threadPath(thread));
  await page.getByText('Message 4').waitFor();
  expect(await page.locator('header.bar').isVisible()).toBe(false);

  expect(await page.evaluate('__mivoraBack()')).toBe(true);
  await page.waitForURL((url) => url.pathname === '/');
  expect(await page.evaluate('__mivoraOpen("/chats")')).toBe(true);
  await page.waitForURL('**/chats');
});

test('a conversation’s code is requested at once, in a few files, and the rest only after its messages show', async () => {
  const { page } = await openConversation();
  const url = page.url();
  await page.goto('about:blank');

  const scripts: string[] = [];
  page.on('request', (request) => {
    const name = /\/assets\/(.+)-[\w-]{8}\.js$/.exec(request.url())?.[1];
    if (name) scripts.push(name);
  });
  let releaseStart = () => {};
  const startHeld = new Promise<void>((resolve) => {
    releaseStart = resolve;
  });
  await page.route('**/assets/start-*.js', (route) => startHeld.then(() => route.continue()));
  await page.addInitScript(() => {
    new MutationObserver(() => {
      if (document.querySelector('[data-mid]')) performance.mark('messages');
    }).observe(document, { childList: true, subtree: true });
  });

  await page.goto(url, { waitUntil: 'commit' });
  await expect.poll(() => scripts).toContain('thread');
  releaseStart();
  await expect.poll(() => scripts).toEqual(expect.arrayContaining(['overlays', 'AppMenu']));

  const beforeMessages = await page.evaluate(() => {
    const shownAt = performance.getEntriesByName('messages')[0]?.startTime ?? Number.POSITIVE_INFINITY;
    const all = performance.getEntriesByType('resource');
    // On a slow machine the app stops waiting for the messages after three seconds.
    const deadline = (all.find(({ name }) => /start-.*js$/.test(name))?.startTime ?? 0) + 3_000;
    const files = all.filter(({ startTime }) => startTime < Math.min(shownAt, deadline));
    return files.map(({ name }) => name).filter((name) => name.endsWith('.js'));
  });
  expect(beforeMessages.filter((name) => /overlays|AppMenu|texts-(?!first-en)/.test(name))).toEqual([]);
  expect(beforeMessages.length).toBeLessThan(20);
  expect(scripts.filter((name) => /^texts-.*-(?!en)/.test(name))).toEqual([]);
});
