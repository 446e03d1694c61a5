/*
 * Checks how the app copes when its own script files come late, fail, vanish or hold the wrong
 * content. The tests take a page from the driver, then hold, abort or rewrite requests for files
 * under /assets/, cut the network, or put a small server in front of the site. After that they
 * wait for what a user would see. Such a hindrance has to be in place before the navigation or
 * press that asks for the files, which is why several tests leave the app or reload it first.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, inject, onTestFinished, test } from 'vitest';
import { go, openApp, openConversation, threadPath } from './driver';

test('locked full screen and the phone’s hooks work before the overlays have loaded', async () => {
  const { page, thread } = await openConversation();
  await page.evaluate(() => localStorage.setItem('mivora.fullScreen', '1'));
  // A handler that neither continues, fulfils nor aborts leaves the request pending, so all that
  // follows has to work without this code.
  await page.route('**/assets/overlays-*', () => {});
  await go(page, threadPath(thread));
  await page.getByText('Message 4').waitFor();
  // isVisible() answers at once instead of waiting, so the message has to be on screen before this
  // check means anything.
  expect(await page.locator('header.bar').isVisible()).toBe(false);

  expect(await page.evaluate('__mivoraBack()')).toBe(true);
  await page.waitForURL((url) => url.pathname === '/');
  expect(await page.evaluate('__mivoraOpen("/chats")')).toBe(true);
  await page.waitForURL('**/chats');
});

test('a conversation’s code is requested at once, in a few files, and the rest only after its messages show', async () => {
  const { page } = await openConversation();
  const url = page.url();
  // Leaves the app, so that the listener, the route and the observer below are all in place when
  // the conversation loads afresh.
  await page.goto('about:blank');

  const scripts: string[] = [];
  page.on('request', (request) => {
    // Cuts the folder and the eight-character suffix: “/assets/thread-Ab12Cd34.js” is noted as
    // “thread”.
    const name = /\/assets\/(.+)-[\w-]{8}\.js$/.exec(request.url())?.[1];
    if (name) scripts.push(name);
  });
  // The promise runs its callback at once, so releaseStart is the real resolver before anybody can
  // call it.
  let releaseStart = () => {};
  const startHeld = new Promise<void>((resolve) => {
    releaseStart = resolve;
  });
  // With the start script held back, a request for “thread” can’t be the work of code in that
  // script. The poll below would time out if it were.
  await page.route('**/assets/start-*.js', (route) => startHeld.then(() => route.continue()));
  // Runs before the page’s own scripts. Each later change of the document adds another mark, so
  // only the first one tells when messages appeared.
  await page.addInitScript(() => {
    new MutationObserver(() => {
      if (document.querySelector('[data-mid]')) performance.mark('messages');
    }).observe(document, { childList: true, subtree: true });
  });

  // Waiting for the usual load event could hang here, because the start script is still held.
  await page.goto(url, { waitUntil: 'commit' });
  await expect.poll(() => scripts).toContain('thread');
  releaseStart();
  await expect.poll(() => scripts).toEqual(expect.arrayContaining(['overlays', 'AppMenu']));

  const beforeMessages = await page.evaluate(() => {
    // If no message has been marked, infinity leaves the deadline below as the only limit.
    const shownAt = performance.getEntriesByName('messages')[0]?.startTime ?? Number.POSITIVE_INFINITY;
    const all = performance.getEntriesByType('resource');
    // On a slow machine the app stops waiting for the messages after three seconds.
    const deadline = (all.find(({ name }) => /start-.*js$/.test(name))?.startTime ?? 0) + 3_000;
    // Times are in milliseconds on the page’s own clock. With the start file requested at 200,
    // messages at 900 give a limit of 900, but messages at 5,000 give 3,200.
    const files = all.filter(({ startTime }) => startTime < Math.min(shownAt, deadline));
    return files.map(({ name }) => name).filter((name) => name.endsWith('.js'));
  });
  // The lookahead lets “texts-first-en” through; other files of texts would be too early here.
  expect(beforeMessages.filter((name) => /overlays|AppMenu|texts-(?!first-en)/.test(name))).toEqual([]);
  expect(beforeMessages.length).toBeLessThan(20);
  // This covers the whole load, not just the time before the messages: “texts-first-de” would be
  // caught, “texts-first-en” is not.
  expect(scripts.filter((name) => /^texts-.*-(?!en)/.test(name))).toEqual([]);
});

test('without a network the open page stays and says so, and the next one comes when there is one again', async () => {
  const { page } = await openConversation();
  // What says so loads after the first screen, together with the full-screen key.
  await page.getByTestId('bars-enter').waitFor();
  await page.context().setOffline(true);
  await page.evaluate('__mivoraOpen("/settings/voice")');
  await page.getByTestId('code-failure').waitFor();
  // Typing shows that the old page can still be used while the next one is missing.
  await page.getByRole('textbox').fill('Words on the way');
  // Nothing asks for the voice page a second time, so the earlier request has to complete by
  // itself.
  await page.context().setOffline(false);
  await page.getByRole('heading', { name: 'Voice' }).waitFor();
});

test('code that fails to load while the app opens is tried again', async () => {
  const { page } = await openConversation();
  const url = page.url();
  await page.goto('about:blank');
  // This route fails one request and then steps aside, while the one for the screen goes on
  // failing until it is removed.
  await page.route('**/assets/start-*.js', (route) => route.abort(), { times: 1 });
  const screen = '**/assets/thread-*.js';
  await page.route(screen, (route) => route.abort());
  await page.goto(url);
  await page.getByText('Something went wrong on this page.').waitFor();
  // No reload or press follows, so the page itself has to try again.
  await page.unroute(screen);
  await page.getByText('Message 4').waitFor();
});

test('if the overlays can’t be loaded, the page says so, and reloads once in ten minutes', async () => {
  const { page } = await openConversation();
  // Has to come before the reload, so that the timers of the reloaded page obey the fake clock.
  await page.clock.install();
  await page.route('**/assets/overlays-*.js', (route) => route.abort());
  let loads = 0;
  page.on('domcontentloaded', () => {
    loads += 1;
  });
  /** Lets the page ask three times whether the site answers. */
  const pass = async (ms: number) => {
    await page.getByTestId('code-failure').waitFor();
    for (let asked = 0; asked < 3; asked += 1) {
      // Starts to wait before the clock moves, or a quick answer could be missed. A pass of 15 s
      // moves in steps of 5 s, one of 60 s in steps of 20 s.
      const answer = page.waitForResponse(page.url());
      await page.clock.fastForward(ms / 3);
      await (await answer).finished();
    }
  };
  await page.reload();
  await pass(15_000);
  // One load is the test’s own reload, the other is the page’s.
  await expect.poll(() => loads).toBe(2);
  await pass(60_000);
  // The clock has moved by little more than a minute since the page reloaded itself, far less than
  // ten, so the count must stand still.
  expect(loads).toBe(2);
});

/** Serves the app while its files are still being copied: at first, it answers with the page, to be kept for a year. */
async function serveHalfCopied(): Promise<string> {
  const copiedAt = Date.now() + 2_000;
  const server = createServer(async ({ url = '/' }, response) => {
    const isFile = url.startsWith('/assets/');
    const answer = await fetch(new URL(isFile && Date.now() < copiedAt ? '/' : url, inject('site')));
    response.setHeader('Content-Type', answer.headers.get('Content-Type') ?? '');
    // The header goes out with the wrong answers too, so asking again for the same address may
    // just bring the wrong file from the browser’s cache.
    if (isFile) response.setHeader('Cache-Control', 'max-age=31536000, immutable');
    response.end(Buffer.from(await answer.arrayBuffer()));
  });
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, resolve));
  // Ties the server to the running test, so this function can be called only from within one.
  onTestFinished(() => void server.close());
  return `http://localhost:${(server.address() as AddressInfo).port}`;
}

test('who opens the app while a new build is copied gets it, although the browser may keep the wrong files', async () => {
  const page = await openApp('about:blank');
  // The browser complains about these files, some as of an error of the page.
  page.removeAllListeners('console').removeAllListeners('pageerror');
  await page.goto(await serveHalfCopied());
  const welcome = page.locator('.welcome');
  await welcome.waitFor();
  // “none” is the default of CSS, so another value proves that the style sheet was applied, and
  // not only that the markup arrived.
  expect(await welcome.evaluate((element) => getComputedStyle(element).maxWidth)).not.toBe('none');
});

test('after an update, a screen whose files are gone opens all the same, and stored words stay', async () => {
  const { page, thread } = await openConversation();
  await page.getByRole('textbox').fill('Half a sentence');
  await go(page, '/chats');
  await page.getByText('Tides').first().waitFor();
  const files = /\/assets\/voice-.*js$/;
  await page.route(files, (route) => route.fulfill({ status: 404 }));
  // The page asks for its own address's start file, which has another name by now.
  await page.route('**/settings/voice', async (route) => {
    if (route.request().isNavigationRequest()) return route.continue();
    // From here on the voice files can be had again, so a full load of the page succeeds where the
    // first attempt got a 404.
    await page.unroute(files);
    const answer = await route.fetch();
    await route.fulfill({ response: answer, body: (await answer.text()).replaceAll(/\/start-/g, '/start-newer-') });
  });
  await page.evaluate('__mivoraOpen("/settings/voice")');
  await page.getByRole('heading', { name: 'Voice' }).waitFor({ timeout: 4_500 });
  await go(page, threadPath(thread));
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('Half a sentence');
});

test('a microphone or a sheet whose code comes late gives way to somebody who types meanwhile', async () => {
  const { page, thread } = await openConversation();
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route(/\/assets\/(VoiceInput|ThreadSheets)-.*js$/, (route) => held.then(() => route.continue()));
  await go(page, threadPath(thread));
  await page.getByText('Message 4').waitFor();
  // Both presses fall while the code is held: the key shows as busy, and neither a microphone nor
  // a sheet can open yet.
  await page.getByTestId('mic').click();
  await page.locator('.badge').click();
  expect(await page.getByTestId('mic').getAttribute('aria-busy')).toBe('true');
  const box = page.getByRole('textbox');
  await box.pressSequentially('I type');
  const loaded = page.waitForResponse(/ThreadSheets-/);
  release();
  await (await loaded).finished();
  // A fixed wait, since the test is about something that must not happen once the code has
  // arrived.
  await page.waitForTimeout(500);
  await box.pressSequentially(' instead');
  expect(await box.inputValue()).toBe('I type instead');
  expect(await page.locator('.mic.listening').count()).toBe(0);
});
