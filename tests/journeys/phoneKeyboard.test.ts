/*
 * Checks typing and scrolling on a touch screen whose keyboard is open. Text goes in through the
 * DevTools protocol as a composition that is never committed, which Playwright's own typing does
 * not do. The tests then press Enter, tap or hold a row, and look at what the server received or
 * where the page is scrolled.
 */
import { expect, test } from 'vitest';
import { numberedMessages, questions, sampleThread } from '../server/fixtures';
import { openKeyboard, openPaired, type Page, startServer, threadPath } from './driver';

/**
 * The keyboard leaves the top 420 px free; the last test uses that as the border between covered
 * and in sight.
 */
const size = { width: 390, height: 740, left: 420 };
const phone = { viewport: size, hasTouch: true, isMobile: true };

/** Types as Android's keyboards do: the last word stays open, underlined, until a blank. */
async function write(page: Page, box: string, text: string): Promise<void> {
  await page.locator(box).first().tap();
  await openKeyboard(page, size);
  const keyboard = await page.context().newCDPSession(page);
  // Each round replaces the whole composition and puts the cursor at its end: k, ki, kie, kiel.
  // Nothing commits it, so the word is still open when the caller presses Enter.
  for (let end = 1; end <= text.length; end += 1) {
    const word = { text: text.slice(0, end), selectionStart: end, selectionEnd: end };
    await keyboard.send('Input.imeSetComposition', word);
  }
}

const tides = () => sampleThread('Tides', numberedMessages(2));

test.each([
  ['an answer in own words', undefined, '.own-words textarea', '/session/answer'],
  ['a person’s address', '/settings/people-view', 'main input', '/settings/people'],
  ['a project folder', '/settings/projects', 'main input', '/projects/roots'],
])('the keyboard’s Enter sends %s, though the last word is still open', async (_, path, box, call) => {
  const thread = tides();
  thread.ask({ key: 'storage', kind: 'question', questions: questions.slice(0, 1) });
  const server = await startServer([thread]);
  // The first row has no path, so it opens the thread, where the question asked above waits for
  // its answer.
  const page = await openPaired(server, path ?? threadPath(thread), phone);
  await write(page, box, 'kiel@example.org');
  await page.keyboard.press('Enter');
  await expect.poll(() => JSON.stringify(server.seen(call, 'POST'))).toContain('kiel@example.org');
});

async function searchAndScroll(): Promise<Page> {
  // All 60 threads share the title that is searched for, so the result stays long enough to scroll
  // by 1,500 px.
  const page = await openPaired(await startServer(Array.from({ length: 60 }, tides)), '/threads', phone);
  await page.getByRole('link', { name: 'Tides' }).first().waitFor();
  await write(page, '.grow-box', 'Tides');
  await page.evaluate(() => scrollTo(0, 1_500));
  return page;
}

const scrolled = (page: Page) => page.evaluate(() => Math.round(scrollY));

test('a row far below the search box is opened by a tap', async () => {
  const page = await searchAndScroll();
  await page.touchscreen.tap(150, 250);
  await page.waitForURL(/\/t\//);
});

test('a list stays in place while the menu of a row far below the search box opens and closes', async () => {
  const page = await searchAndScroll();
  const finger = await page.context().newCDPSession(page);
  // The finger stays down until the menu is there; Playwright's tap would lift it at once.
  await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 150, y: 250 }] });
  await page.getByRole('menu').waitFor();
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  expect(await scrolled(page)).toBe(1_500);
  // A quicker tap would be the second of a double tap.
  await page.waitForTimeout(500);
  await page.touchscreen.tap(5, 5);
  await page.getByRole('menu').waitFor({ state: 'detached' });
  expect(await scrolled(page)).toBe(1_500);
});

test('the search key leads to the first setting that was found', async () => {
  const page = await openPaired(await startServer([tides()]), '/settings', phone);
  await write(page, '[type=search]', 'quiet');
  const topOfHit = () =>
    page.evaluate(() => {
      // Takes the first range of all highlights on the page. The 0 for no hit fails the first poll
      // below, so Enter is not pressed before a hit lies under the keyboard.
      const [hit] = [...CSS.highlights.values()].flatMap((highlight) => [...highlight]);
      return hit instanceof Range ? hit.getBoundingClientRect().top : 0;
    });
  await expect.poll(topOfHit).toBeGreaterThan(size.left);
  await page.keyboard.press('Enter');
  await expect.poll(topOfHit).toBeLessThan(size.left);
});
