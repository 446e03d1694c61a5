/*
 * Checks that what a conversation shows stays whole while its content changes under it: filled
 * from a saved copy, grown by a running reply, rewritten by a translating browser, or extended at
 * either end. A test opens a seeded thread, changes it on the server, and then reads the page's
 * text, rows or positions. The page is not told of these changes; it has to notice them over its
 * own connection to the server.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { go, openPaired, savedText, startServer, threadPath } from './driver';

test('a conversation opens from the cache, then follows the server word by word', async () => {
  const thread = sampleThread('Tides', numberedMessages(6));
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  await page.getByText('Message 6').waitFor();
  // The copy must be saved before the thread is opened again, or there would be nothing to open
  // from.
  await expect.poll(() => savedText(page)).toContain('Message 5');

  // The thread's events are held back once, so the messages of the next opening have to come from
  // the saved copy. The reload further down meets the server as usual.
  server.faults = [{ path: `/threads/${thread.row.session}/events`, times: 1, do: 'wait' }];
  await go(page, threadPath(thread));
  await page.getByText('Message 6').waitFor();
  expect(await page.getByText('Load earlier').count()).toBe(0);

  await page.reload();
  await page.locator('.badge').waitFor();
  const reply = message('assistant', 'It turns', { turn: { running: true } });
  thread.say(reply);
  await page.getByText('It turns', { exact: true }).waitFor();
  // The spread keeps the identity of the first reply, so this replaces its text and adds no second
  // message. The two stars sit in separate pieces of code and must not be taken for emphasis.
  thread.say({ ...reply, parts: [{ type: 'text', text: 'It turns at noon: `src/*.ts` and `lib/*.ts`.' }] });
  await page.getByText('It turns at noon: src/*.ts and lib/*.ts.').waitFor();
  expect(await page.getByText('It turns').count()).toBe(1);
});

/** Does to the page what a browser does that translates it, into capitals. */
function translatePage(): void {
  const translate = () => {
    // Text inside a font element is the result of an earlier pass, and skipping it keeps words
    // from being wrapped again and again.
    const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT, ({ parentElement, nodeValue }) =>
      parentElement?.closest('font, script, [translate="no"]') || !nodeValue?.trim()
        ? NodeFilter.FILTER_REJECT
        : NodeFilter.FILTER_ACCEPT,
    );
    // All texts are gathered first, because the replacing below changes the tree that the walker
    // moves through.
    const found: Text[] = [];
    while (texts.nextNode()) found.push(texts.currentNode as Text);
    for (const text of found) {
      const element = document.createElement('font');
      // The original text node is taken out and its words land in two nested font elements. Code
      // that still holds the old node would write to something no longer on the page.
      text.before(element);
      element.append(document.createElement('font'));
      element.firstElementChild?.append(text.data.toUpperCase());
      text.remove();
    }
  };
  translate();
  // Its own replacements trigger the observer too, but the pass that follows finds only text in
  // font elements, changes nothing, and so the chain ends.
  new MutationObserver(() => setTimeout(translate, 50)).observe(document.body, {
    characterData: true,
    childList: true,
    subtree: true,
  });
}

test('a reply grows to its end while the browser translates the page', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const page = await openPaired(await startServer([thread]), threadPath(thread));
  await page.getByText('Message 2').waitFor();
  // Playwright sends the function to the page as source text, so it can use nothing from outside
  // its own body.
  await page.evaluate(translatePage);
  const reply = message('assistant', '', { turn: { running: true } });
  // Markdown on the left, what the page must show on the right. The code in the last one keeps its
  // small letters, so it must be kept from translation.
  const shown = {
    'The tide': 'THE TIDE',
    'The tide turns at': 'THE TIDE TURNS AT',
    '[Today](https://tides.test) it turns': 'TODAY IT TURNS',
    '| Tide |\n|---|\n| Low |\n\nIt is at six': 'IT IS AT SIX',
    '```\ntides --today\n```\nIt is at seven': 'tides --today',
  };
  for (const [text, words] of Object.entries(shown)) {
    thread.say({ ...reply, parts: [{ type: 'text', text }] });
    await expect.poll(() => page.locator('.msg').last().innerText()).toContain(words);
  }
});

test('loading earlier messages keeps the scroll position', async () => {
  const thread = sampleThread('Long', numberedMessages(300));
  const server = await startServer([thread]);
  const page = await openPaired(server);
  // The script has to be in place before the thread is opened, as it records the number of rows
  // from the very first ones.
  await page.addInitScript(() => {
    const counts: number[] = [];
    Object.assign(window, { rowCounts: counts });
    new MutationObserver(() => {
      const rows = document.querySelectorAll('.msg').length;
      // Only changes are noted: counts of 0, 12, 12 and 40 would leave 12 and 40.
      if (rows && counts.at(-1) !== rows) counts.push(rows);
    }).observe(document, { childList: true, subtree: true });
  });
  await go(page, threadPath(thread));
  await page.getByText('Message 300', { exact: true }).waitFor();
  const [first = 0] = await page.evaluate(() => (window as unknown as { rowCounts: number[] }).rowCounts);
  // Few rows at first keep the opening quick, even though the thread has 300 messages.
  expect(first).toBeLessThanOrEqual(20);

  const viewport = page.locator('.viewport');
  await page.waitForTimeout(1_000);
  await viewport.hover();
  await page.mouse.wheel(0, -100_000);
  const more = page.getByRole('button', { name: 'Load earlier' });
  await more.scrollIntoViewIfNeeded();
  const oldest = page.locator('.msg').first();
  // The row is found by its id from here on, since the first row will be another one once earlier
  // messages are loaded.
  const mark = page.locator(`[data-mid="${await oldest.getAttribute('data-mid')}"]`);
  const top = async () => (await mark.boundingBox())?.y ?? 0;
  const before = await top();
  const rows = await page.locator('.msg').count();
  await more.click();
  await expect.poll(() => page.locator('.msg').count()).toBeGreaterThan(rows);
  await page.waitForTimeout(500);
  expect(Math.abs((await top()) - before)).toBeLessThan(4);
});

test('a conversation opened at a message marks it, without animations too, and stays there when a new one arrives', async () => {
  const messages = numberedMessages(40, (at) => `Message ${at + 1} ${'word '.repeat(30)}`);
  const thread = sampleThread('Found', messages);
  const page = await openPaired(await startServer([thread]));
  const id = messages[2]?.id;
  await go(page, `${threadPath(thread)}?at=${id}`);
  // The class alone is not enough: the row must have a background that can be seen.
  await page.waitForFunction(() => {
    const hit = document.querySelector('.jump-hit');
    return hit && getComputedStyle(hit).backgroundColor !== 'rgba(0, 0, 0, 0)';
  });
  const row = page.locator(`[data-mid="${id}"]`);
  // The top may lie up to one window height above or below the edge.
  const isOnScreen = () => row.evaluate((element) => Math.abs(element.getBoundingClientRect().top) < innerHeight);
  await expect.poll(isOnScreen).toBe(true);
  // The jump holds the row in place for less time than it flashes.
  await page.locator('.jump-hit').waitFor({ state: 'detached' });

  thread.say(message('assistant', 'One more'));
  // The notice proves that the message has arrived, so the row is checked after the moment at
  // which it could have moved.
  await page.getByTestId('new-below').waitFor();
  expect(await isOnScreen()).toBe(true);
});

test('a conversation started elsewhere appears in the list', async () => {
  const server = await startServer([sampleThread('Tides')]);
  const page = await openPaired(server, '/threads');
  await page.getByText('Tides').waitFor();
  // The list is already open and is not reloaded, so the new entry has to be pushed to it.
  server.add(sampleThread('Boats'));
  await page.getByText('Boats').waitFor();
});
