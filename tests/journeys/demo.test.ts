/*
 * Drives the demo in a browser as a first-time visitor would: it enters, crawls the in-app links
 * it finds, then tries some features that need a server. `open` moves the page to a path,
 * `failuresInSight` collects the failure texts shown there, and `linksOf` feeds newly found paths
 * back into the crawl. The last two read whatever is on the page at that moment, so `open` has to
 * finish first.
 */
import { expect, test } from 'vitest';
import { openApp, type Page } from './driver';

const missing = 'Not in the demo. Connect your server to use this.';
const firstThread = '/t/de300000-0000-4000-8000-000000000001';

/** Runs in the page. Failures, and keys that would only fail again. */
function failuresInSight(): string[] {
  const isRed = (element: Element) => {
    const [red = 0, green = 0, blue = 0] =
      getComputedStyle(element)
        .color.match(/[\d.]+/g)
        ?.map(Number) ?? [];
    // The red part must clearly exceed both others: rgb(220, 38, 38) gives 182 and counts, while
    // the orange rgb(255, 200, 0) gives 55 and doesn't.
    return red - Math.max(green, blue) > 70;
  };
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const found: string[] = [];
  while (texts.nextNode()) {
    const { data, parentElement: element } = texts.currentNode as Text;
    if (!data.trim() || !element?.checkVisibility()) continue;
    if (data === 'Retry' || element.closest('[role="alert"]') || isRed(element)) found.push(data);
  }
  return found;
}

async function open(page: Page, path: string): Promise<void> {
  await page.evaluate(`__mivoraOpen(${JSON.stringify(path)})`);
  // The demo takes a moment to answer, and no request tells when it has.
  await page.waitForTimeout(800);
}

const linksOf = (page: Page) =>
  page.locator('a[href^="/"]:visible').evaluateAll((links) => links.map((link) => link.getAttribute('href') ?? ''));

test('whatever a visitor opens in the demo works, or says quietly that it needs a server', async () => {
  const page = await openApp('/', { firstInstall: true });
  const sent: string[] = [];
  // Listens from before the first click, so that the final check covers the whole visit.
  page.on('request', (request) => request.url().startsWith('https://demo.invalid') && sent.push(request.url()));
  await page.getByRole('button', { name: 'Just look around' }).click();
  const welcome = page.getByRole('dialog');
  await welcome.getByRole('button', { name: 'Got it' }).waitFor();
  expect(await welcome.getByTestId('whats-new-play').count()).toBe(0);
  await welcome.getByRole('button', { name: 'Got it' }).click();

  await page.getByTestId('menu-key').click();
  await page.getByRole('link', { name: 'Settings' }).waitFor();
  expect(await page.getByRole('button', { name: /^(Contacts|Media|Organiser)$/ }).count()).toBe(0);
  // No key leads to the last four, but a bookmark may.
  const bookmarks = ['/people', '/media', '/organiser', '/new'];
  const paths = new Set(['/', ...(await linksOf(page))]);
  await page.keyboard.press('Escape');
  const faults: string[] = [];
  // A copy, so that the bookmarks are visited without counting as found: `paths` holds only what
  // links lead to.
  const asked = new Set([...paths, ...bookmarks]);
  // A Set's loop also reaches entries added while it runs, so links found on one page are visited
  // later in the same loop. Known paths aren't added twice, which lets it end.
  for (const path of asked) {
    if (path.startsWith('/pairing')) continue;
    await open(page, path);
    faults.push(...(await page.evaluate(failuresInSight)).map((text) => `${path}: ${text}`));
    for (const link of await linksOf(page)) {
      paths.add(link);
      asked.add(link);
    }
  }
  expect(faults).toEqual([]);
  expect([...paths]).toEqual(expect.arrayContaining([firstThread, '/settings/agents']));
  expect(bookmarks.filter((path) => paths.has(path))).toEqual([]);

  await open(page, '/media');
  await page.getByText(missing).waitFor();
  await page.locator('main').getByRole('button', { name: 'Connect my server' }).click();
  await page.waitForURL(/\/pairing/);

  await open(page, firstThread);
  await page.getByTestId('mic').click();
  await page.getByTestId('hands-free').getByText(missing).waitFor();
  await page.getByRole('textbox').click();
  await page.getByRole('button', { name: 'Attach images or files' }).click();
  await page.getByRole('status').filter({ hasText: missing }).last().waitFor();
  await page.getByRole('button', { name: 'React' }).first().click();
  await page.getByRole('button', { name: '👍' }).click();
  await page.getByText(`Reaction not sent — ${missing}`).waitFor();
  // The notice that a server is needed may stand in an alert here; any other failure may not.
  expect((await page.evaluate(failuresInSight)).filter((text) => !text.includes(missing))).toEqual([]);
  expect(sent).toEqual([]);
});
