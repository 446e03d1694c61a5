/*
 * Opens documents from a reply or by their path, and tests how they are read aloud, changed,
 * printed and returned to; the last tests cover drafts of notes and pages without a screen. `put`
 * writes a file straight onto a sample server's disk, and a second `put` plays a change made by
 * another device. The voice is moved through the server's `orgListen` state, and the page marks
 * the paragraph being read with the class `reading`. Lines count from 0 in most of these tests,
 * which ties a paragraph's number to the line in a request.
 */
import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { Bytes } from '../server/http/answers';
import { message } from '../server/SampleThread';
import type { StandIn } from '../server/StandIn';
import { files } from '../server/subjects/conversation/files';
import { documents } from '../server/subjects/documents/documents';
import { orgListen } from '../server/subjects/documents/orgListen';
import { go, openPaired, type Page, pairingPath, say, startServer, threadPath } from './driver';

const path = '/home/ada/harbour/guide.md';
/** Paragraph n is on line 2n, and takes far longer to read than the test takes. */
const paragraphs = Array.from({ length: 30 }, (_, n) => `Part ${n}. ${'and so on '.repeat(40)}`).join('\n\n');

/**
 * Replaces the whole file if the path exists, without telling any open page.
 */
const put = (server: StandIn, file: string, text: string) =>
  server.state(files).disk.set(file, new Bytes(Buffer.from(text), 'text/plain'));

const storedPlaces = (page: Page) => page.evaluate(() => JSON.parse(localStorage['mivora.reading-places'] ?? '{}'));

const isInView = (page: Page, text: string) =>
  page
    .locator('main')
    .getByText(text)
    .evaluate((block) => {
      // In view means that the block ends below the top 60 pixels and starts in the upper half of
      // the window. In a window 800 pixels high, a block starting at 500 is visible but doesn't
      // count.
      const { top, bottom } = block.getBoundingClientRect();
      return bottom > 60 && top < innerHeight / 2;
    });

test('a path in a reply opens its document, which is read aloud, followed and asked about', async () => {
  const thread = sampleThread('Guide', [message('assistant', 'I wrote guide.md for you.')]);
  const server = await startServer([thread]);
  put(server, path, paragraphs);
  const page = await openPaired(server, threadPath(thread));
  await page.getByTestId('path-link').click();
  await page.getByTestId('listen-key').click();
  await page.locator('.reading', { hasText: 'Part 0.' }).waitFor();

  server.state(orgListen).reading?.goToLine(40);
  await page.locator('.reading', { hasText: 'Part 20.' }).waitFor();
  await expect.poll(() => isInView(page, 'Part 20.')).toBe(true);
  await page.mouse.move(200, 300);
  // The browser drops a wheel turn that comes while it still scrolls by itself.
  await expect.poll(() => page.mouse.wheel(0, -1_000).then(() => isInView(page, 'Part 20.'))).toBe(false);
  // The page stopped following when the user scrolled away; the pill brings it back to the
  // paragraph being read.
  await page.getByTestId('follow-pill').click();
  await expect.poll(() => isInView(page, 'Part 20.')).toBe(true);

  // The voice goes on while the user writes.
  await page.getByRole('textbox').fill('Why?');
  server.state(orgListen).reading?.goToLine(44);
  await page.locator('.reading', { hasText: 'Part 22.' }).waitFor();
  await page.getByRole('textbox').press('Control+Enter');
  await page.getByText('You said: Why?').waitFor();
  expect(server.seen('/doc/ask')[0]?.body).toEqual({ path, action: 'ask', text: 'Why?', line: 40 });
});

test('a document is printed whole, and scrolls by keyboard before anybody has clicked into it', async () => {
  const server = await startServer();
  put(server, path, paragraphs);
  const page = await openPaired(server, `/doc?path=${path}`);
  await page.getByText('Part 0.').waitFor();
  const place = () => page.locator('main').evaluate(({ scrollTop }) => scrollTop);
  await page.keyboard.press('PageDown');
  let before = 0;
  // The page scrolls smoothly, and has to come to rest first.
  const rests = async () => {
    const last = before;
    before = await place();
    return before > 0 && before === last;
  };
  await expect.poll(rests, { interval: 200 }).toBe(true);
  // Counts the page objects in the PDF's source. The \b keeps out "/Type /Pages", the node that
  // groups them, and latin1 turns each byte into one character, so binary parts do no harm. More
  // than two sheets show that it wasn't just the visible part that was printed.
  const sheets = (await page.pdf()).toString('latin1').match(/\/Type \/Page\b/g);
  expect(sheets?.length).toBeGreaterThan(2);
  expect(await place()).toBe(before);
});

test('paragraphs are changed while the document is read aloud, and the last change is undone', async () => {
  const server = await startServer();
  put(server, path, paragraphs);
  const page = await openPaired(server, `/doc?path=${path}`);
  // A locator searches anew each time it is used, so it still finds the paragraph after an edit
  // has replaced its block.
  const part = (n: number) => page.locator('article').getByText(`Part ${n}.`);
  const choose = async (n: number, action: string) => {
    await part(n).click();
    await page.getByTestId('paragraph-menu').click();
    await page.getByRole('menuitem', { name: action }).click();
  };
  await page.getByTestId('listen-key').click();
  await page.locator('.reading', { hasText: 'Part 0.' }).waitFor();
  server.state(orgListen).reading?.goToLine(4);
  await page.locator('.reading', { hasText: 'Part 2.' }).waitFor();

  await choose(3, 'Shorten');
  await page.getByRole('link', { name: 'Open the chat' }).waitFor();
  // The sample server's shortened text is the first sentence alone, so an exact match shows that
  // the change has arrived.
  await expect.poll(() => part(3).textContent(), { timeout: 10_000 }).toBe('Part 3.');
  await page.getByTestId('undo-change').click();
  await page.getByText('Undone: ').waitFor();
  await expect.poll(() => part(3).textContent()).toContain('and so on');

  // The voice goes on with the old text and its lines.
  await choose(1, 'Delete');
  await expect.poll(() => part(1).count(), { timeout: 10_000 }).toBe(0);
  await page.locator('.reading', { hasText: 'Part 2.' }).waitFor();

  await choose(3, 'Rewrite…');
  await page.keyboard.type('Less salt');
  await page.keyboard.press('Control+Enter');
  await part(3).getByText('Less salt').waitFor();
  expect(server.seen('/doc/ask').map(({ body }) => body)).toEqual([
    { path, action: 'shorten', text: '', line: 6 },
    { path, action: 'delete', text: '', line: 2 },
    { path, action: 'rewrite', text: 'Less salt', line: 4 },
  ]);
});

test('Listen reads the chosen paragraph and marks it, although another device has changed the document', async () => {
  const server = await startServer();
  put(server, path, paragraphs);
  const page = await openPaired(server, `/doc?path=${path}`);
  await page.locator('article').getByText('Part 3.').click();
  put(server, path, `New.\n\n${paragraphs}`);
  await page.getByTestId('listen-key').click();
  await page.locator('.reading', { hasText: 'Part 3.' }).waitFor();
  expect(server.state(orgListen).reading?.report().line).toBe(8);
});

test('when another device has undone the last change, Undo says so, and the text is read again', async () => {
  const server = await startServer();
  put(server, path, 'Shortened.');
  const { edits } = server.state(documents);
  // A recorded edit makes the page offer Undo. It may be deleted only after the key has appeared,
  // as a page that finds no edit wouldn't show one.
  edits.set(path, [{ sha: 'a', at: 0, subject: 'Shorten it', before: '' }]);
  const page = await openPaired(server, `/doc?path=${path}`);
  await page.getByTestId('undo-change').waitFor();
  edits.delete(path);
  put(server, path, 'As long as before.');
  await page.getByTestId('undo-change').click();
  await page.getByText('The document has changed since.').waitFor();
  await page.getByText('As long as before.').waitFor();
  // The message has to go away by itself, and with no edit left, Undo isn't offered again.
  await expect.poll(() => page.getByText('The document has changed since.').count()).toBe(0);
  expect(await page.getByTestId('undo-change').count()).toBe(0);
});

test('a document opens where it was left, even when that block has moved', async () => {
  const server = await startServer();
  put(server, path, paragraphs);
  const page = await openPaired(server, `/doc?path=${path}`);
  await page.getByText('Part 12.').evaluate((block) => block.scrollIntoView());
  await expect.poll(() => storedPlaces(page)).toMatchObject({ [`doc:${path}`]: { line: 24 } });

  put(server, path, `${'New.\n\n'.repeat(20)}${paragraphs}`);
  await page.reload();
  await expect.poll(() => isInView(page, 'Part 12.')).toBe(true);
  // Two pixels from the top counts as the beginning, for which no place is kept.
  await page.locator('main').evaluate((area) => area.scrollTo(0, 2));
  await expect.poll(() => storedPlaces(page)).toEqual({});
});

test('a document of a second server links to documents there, and its question opens a chat there', async () => {
  const other = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  put(other, path, 'See tides.md for more.');
  put(other, '/home/ada/harbour/tides.md', 'High water at six.');
  const home = await startServer();
  const page = await openPaired(home, '/', { others: [other] });

  // The server is part of the address, and the link to the second document has to carry it on.
  await go(page, `/doc?${new URLSearchParams({ path, server: other.base })}`);
  await page.getByRole('link', { name: 'tides.md' }).click();
  await page.getByText('High water at six.').waitFor();
  await say(page, 'Why?');
  await page.getByText('You said: Why?').waitFor();
  expect([...home.seen('/doc/read'), ...home.seen('/doc/ask')]).toEqual([]);
});

test('a document keeps its server when another tab pairs with a second one', async () => {
  const thread = sampleThread('Guide', [message('assistant', 'I wrote guide.md for you.')]);
  const home = await startServer([thread]);
  const other = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  put(home, path, 'High water at six.');
  const page = await openPaired(home, threadPath(thread));
  await page.getByTestId('path-link').click();
  await page.getByText('High water at six.').waitFor();
  const tab = await page.context().newPage();
  // Pairing in the second tab changes the storage that both tabs share. The open document must
  // still send its question to the server it was read from.
  await go(tab, pairingPath(other));
  await tab.getByRole('button', { name: 'Pair', exact: true }).click();
  await tab.waitForURL(({ pathname }) => pathname === '/');
  await say(page, 'Why?');
  await page.getByText('You said: Why?').waitFor();
  expect([...other.seen('/doc/read'), ...other.seen('/doc/ask')]).toEqual([]);
});

test('each heading of a note has its own draft, and only web links open outside', async () => {
  const server = await startServer();
  put(server, '/home/ada/org/a.org', '* One\n[[https://a.test][Web]] [[javascript:alert(1)][Script]]\n* Two\nSecond');
  const page = await openPaired(server, '/organiser/note?path=a.org&at=1');
  const box = page.getByRole('textbox');
  await box.fill('About one');
  expect(await page.locator('main a').allTextContents()).toEqual(['Web']);

  // Moves to the other heading without a reload, so the app has to exchange the draft in a box
  // that may stay in place. Going back must bring the first draft again.
  await page.evaluate(() => {
    history.pushState({ idx: 1 }, '', '?path=a.org&at=3');
    dispatchEvent(new PopStateEvent('popstate'));
  });
  await page.getByText('Second').waitFor();
  expect(await box.inputValue()).toBe('');
  await page.goBack();
  await expect.poll(() => box.inputValue()).toBe('About one');
});

test('a page without a screen is in no menu, is not restored, and is skipped by Back', async () => {
  const server = await startServer([sampleThread('Tides')]);
  // The server does offer mail, so its absence from the menu below comes from the app having no
  // screen for it.
  server.features.mail = true;
  const page = await openPaired(server, '/project?name=harbour');
  const lastRoute = () => page.evaluate(() => localStorage['mivora.lastRoute']);
  // The address without a screen isn't stored as the last route; the page ends up at the chats.
  await expect.poll(lastRoute).toBe('/chats');
  await go(page, '/docs');
  await page.getByText('This page is not part of this app.').waitFor();
  expect(await lastRoute()).toBe('/chats');

  await page.locator('.menu-key').click();
  await page.getByRole('link', { name: 'Settings' }).waitFor();
  expect(
    await page
      .locator('.menu')
      .getByText(/^(Mail|Documents|All projects…?)$/)
      .count(),
  ).toBe(0);
  await page.getByRole('link', { name: 'Search' }).first().click();
  await expect.poll(lastRoute).toBe('/find');
  // The step before Search was /docs, which has no screen, so Back must pass over it and arrive at
  // the start page.
  await page.goBack();
  await page.waitForURL((url) => url.pathname === '/');
});
