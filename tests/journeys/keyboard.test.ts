/*
 * Checks that the app can be used without a pointer, with a television’s remote or with a
 * keyboard. The tests press real keys and then ask the browser which element has the focus and
 * whether it lies inside the window. `goTo` steps with one arrow key until the focused control has
 * a given name, so a path through a menu is written as a few targets and not as a count of
 * presses. Where focus has to be placed first, `focusOn` tries until the page accepts it.
 */
import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { go, openPaired, type Page, startServer, threadPath } from './driver';

/** Opens a page on a television, where a remote drives the app. */
async function openOnTelevision(threads: Parameters<typeof startServer>[0], path: string) {
  const server = await startServer(threads);
  const page = await openPaired(server, '/', { viewport: { width: 960, height: 540 } });
  // The setting is stored after a first load, because local storage belongs to the app’s own
  // address. Only then is the wanted path opened.
  await page.evaluate(() => localStorage.setItem('mivora.dpad', '1'));
  await go(page, path);
  return { server, page };
}

const focusedText = (page: Page) =>
  page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent ?? '');

/** Whether what has the focus can be seen. */
const isFocusInSight = (page: Page) =>
  page.evaluate(() => {
    // The fallback of -1 makes a missing focus count as out of sight. An element that is higher
    // than the window fails too, since both of its edges have to be inside.
    const { top, bottom } = document.activeElement?.getBoundingClientRect() ?? { top: -1, bottom: -1 };
    return top >= 0 && bottom <= innerHeight;
  });

/** Presses an arrow key until a control has the focus. */
const goTo = (page: Page, key: string, name: RegExp) =>
  expect
    .poll(async () => {
      // Looks before pressing, so a control that already has the focus isn’t stepped past. Each
      // round presses once at most, and a name that is never reached ends in a timeout.
      if (name.test(await focusedText(page))) return true;
      await page.keyboard.press(key);
      return name.test(await focusedText(page));
    })
    .toBe(true);

/**
 * The exact match matters: without it “Message 6” would also find “Message 60”.
 */
const message = (page: Page, n: number) =>
  page.getByRole('article').filter({ has: page.getByText(`Message ${n}`, { exact: true }) });

/** Focuses a link. Under the boot screen nothing can have the focus. */
const focusOn = (link: Locator) =>
  expect
    .poll(() =>
      link.evaluate((element: HTMLElement) => {
        element.focus();
        return element === document.activeElement;
      }),
    )
    .toBe(true);

const asked = (options: number) => ({
  key: 'k1',
  id: 'r1',
  kind: 'question',
  questions: [
    {
      question: 'Which pier comes first?',
      options: Array.from({ length: options }, (_, at) => ({ n: at + 1, label: `Pier ${at + 1}` })),
    },
  ],
});

test('Back leads to the very link that was pressed, also where another section has one to the same thread', async () => {
  const tides = sampleThread('Tides', numberedMessages(4));
  tides.ask(asked(8));
  const { page } = await openOnTelevision([tides], '/');
  const recent = page.getByRole('region', { name: 'Recaps' }).getByRole('link', { name: 'Tides' });
  await recent.waitFor();
  // Makes sure of the case under test: with several links of the same name on the page,
  // remembering just the name or the target would not tell which one was pressed.
  expect(await page.getByRole('link', { name: 'Tides' }).count()).toBeGreaterThan(1);
  // What remembers the pressed link loads after the first screen, together with the place for notices.
  await page.locator('.notices').first().waitFor({ state: 'attached' });
  await focusOn(recent);
  await page.keyboard.press('Enter');
  await page.waitForURL(`**${threadPath(tides)}`);
  await expect.poll(() => page.title()).toBe('Chat · Mivora');
  await page.goBack();
  await expect.poll(() => recent.evaluate((link) => link === document.activeElement)).toBe(true);
  expect(await isFocusInSight(page)).toBe(true);
  expect(await page.title()).toBe('Home · Mivora');
});

test('with a remote, a held OK opens a chat’s menu, and three chats are selected, archived and taken back', async () => {
  const threads = ['One', 'Two', 'Three', 'Four'].map((name) => sampleThread(`Chore ${name}`, [], { live: false }));
  const { server, page } = await openOnTelevision(threads, '/chats');
  const rows = page.locator('.thread-row');
  await expect.poll(() => rows.count()).toBe(4);
  await focusOn(rows.first());

  // The key is held down without a release, and the dialog has to open while it is still down.
  await page.keyboard.down('Enter');
  await page.getByRole('dialog').waitFor();
  // A second `down` without an `up` is a repeat, as a real held key sends. Neither it nor the
  // release may press something in the menu that has just opened.
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await goTo(page, 'ArrowDown', /^Share into/);
  await goTo(page, 'ArrowRight', /^Select$/);
  await page.keyboard.press('Enter');
  await page.getByText('1 selected').waitFor();
  // The first chat was selected through the menu. From then on a plain OK adds the row in focus,
  // one row down each time, and doesn’t open it.
  for (const count of [2, 3]) {
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await page.getByText(`${count} selected`).waitFor();
  }
  await goTo(page, 'ArrowUp', /^Select all$/);
  await goTo(page, 'ArrowRight', /^Actions$/);
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor();
  await goTo(page, 'ArrowDown', /^Pin to top$/);
  await goTo(page, 'ArrowRight', /^Archive$/);
  await page.keyboard.press('Enter');
  await expect.poll(() => rows.count()).toBe(1);
  expect(server.seen('/session/archive')).toHaveLength(3);

  await page.getByText('Undo').waitFor();
  await goTo(page, 'ArrowRight', /^New chat$/);
  // The notice with Undo has to be reachable with the arrows alone, as a remote has no other way
  // to it.
  await goTo(page, 'ArrowDown', /^Undo$/);
  await page.keyboard.press('Enter');
  await expect.poll(() => rows.count()).toBe(4);
});

test('on a keyboard, the arrows lead through a thread’s menu', async () => {
  const page = await openPaired(await startServer([sampleThread('Tides')]), '/chats');
  await page.locator('.thread-row').press('Shift+F10');
  await page.getByRole('dialog').waitFor();
  await goTo(page, 'ArrowDown', /^Pin to top$/);
  await page.keyboard.press('ArrowRight');
  expect(await focusedText(page)).toBe('Mark unread');
});

test('over a question that is higher than the window, every arrow leaves the focus in sight', async () => {
  const tides = sampleThread('Tides', numberedMessages(30));
  tides.ask(asked(14));
  const { page } = await openOnTelevision([tides], threadPath(tides));
  await page.getByText('Pier 1', { exact: true }).waitFor();
  for (const key of ['ArrowDown', 'ArrowUp', 'ArrowUp', 'ArrowUp', 'ArrowRight', 'ArrowLeft', 'ArrowUp']) {
    await page.keyboard.press(key);
    // The key and the focused text are compared too, so that a failure tells after which press the
    // focus was lost and where it was.
    expect([key, await focusedText(page), await isFocusInSight(page)]).toEqual([key, expect.anything(), true]);
  }
});

test('the text box is a few presses of Tab away, whether a thread was opened from a list or anew', async () => {
  const tides = sampleThread('Tides', numberedMessages(60));
  const page = await openPaired(await startServer([tides]), '/chats');
  // Presses Tab four times at most, looking for the link “To the text box”, and follows it. The
  // result is whether the text box then has the focus, and false if the link wasn’t among the
  // four.
  const toTextBox = async () => {
    await message(page, 60).waitFor();
    for (let presses = 1; presses <= 4; presses += 1) {
      await page.keyboard.press('Tab');
      if ((await focusedText(page)) !== 'To the text box') continue;
      await page.keyboard.press('Enter');
      return page.getByRole('textbox').evaluate((box) => box === document.activeElement);
    }
    return false;
  };
  await page.locator('.thread-row').press('Enter');
  // Opened from the list, the thread puts the focus on its heading, and Tab goes on from there.
  // After the reload below it starts afresh, and the link has to be as near.
  await expect.poll(() => page.evaluate(() => document.activeElement?.localName)).toBe('h1');
  expect(await toTextBox()).toBe(true);
  await page.reload();
  expect(await toTextBox()).toBe(true);
});

test('after “Load earlier”, Tab goes on from where the reader is', async () => {
  const tides = sampleThread('Tides', numberedMessages(120));
  const page = await openPaired(await startServer([tides]), threadPath(tides));
  // Of 120 messages the last 60 are shown at first, so 61 is the topmost. The earlier ones are put
  // in above it, and the focus has to land on 61, where the reader was, not on message 1.
  const first = message(page, 61);
  await message(page, 120).waitFor();
  await page.getByRole('button', { name: 'Load earlier' }).press('Enter');
  await message(page, 1).waitFor({ state: 'attached' });
  await expect.poll(() => first.evaluate((row) => row === document.activeElement)).toBe(true);
  await page.keyboard.press('Tab');
  // The next Tab goes to a control inside message 61, which shows that the row’s focus is also
  // where the browser counts from.
  expect(await first.evaluate((row) => row.contains(document.activeElement))).toBe(true);
  expect(await isFocusInSight(page)).toBe(true);
});
