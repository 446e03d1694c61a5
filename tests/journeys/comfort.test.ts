/*
 * Checks that the app can be read and used under special conditions: large text, another language,
 * dark or system colours, a keyboard without a mouse, and the rules of axe. Appearance is judged
 * by computed styles and measured boxes, not by pictures. Settings are written to the browser's
 * storage and take effect with the next load, so each test stores them before it opens or reloads
 * the page it measures.
 */
import { expect, test } from 'vitest';
import { numberedMessages, permission, question, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { sampleServer } from '../server/samples';
import { language } from '../server/subjects/settings/language';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { violations } from './axe';
import { go, openApp, openPaired, pairingPath, ready, say, startForTest, startServer, threadPath } from './driver';

// Each row pairs a colour scheme with the background that the root element must have in it.
test.each([
  ['light', 'rgb(246, 248, 245)'],
  ['dark', 'rgb(13, 20, 18)'],
] as const)('text size, language and the %s scheme apply from the first paint', async (colorScheme, background) => {
  const page = await openApp('/', { colorScheme });
  await page.evaluate(() => {
    localStorage.setItem('mivora.chat.textSize2', 'huge');
    localStorage.setItem('mivora.chat.language', 'de');
  });
  // The scripts never load, so the page stays as it was first painted.
  await page.route('**/*.js', () => {});
  // The load event would never come while the scripts hang, so the reload counts as done once the
  // response has begun to arrive.
  await page.reload({ waitUntil: 'commit' });
  // Styles are read after something has been painted, so they are the ones a user sees first.
  await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length > 0);
  const look = () =>
    page.evaluate(() => {
      const { lang } = document.documentElement;
      const style = getComputedStyle(document.documentElement);
      return { lang, size: style.fontSize, background: style.backgroundColor };
    });
  const first = await look();
  expect(first).toEqual({ lang: 'de', size: '23px', background });
  await page.unroute('**/*.js');
  await page.reload();
  // This key is in German and appears with the scripts running, so the second look describes the
  // started app.
  await page.getByRole('button', { name: 'Nur umsehen' }).waitFor();
  // The same values before and after the start mean that nothing jumps when the scripts take over.
  expect(await look()).toEqual(first);
});

test('with the system’s colours, the player’s line and the sentence that is heard can be seen', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread), { forcedColors: 'active' });
  await page.getByText('Message 2').waitFor();
  // The player and the marked sentence appear only while something is read aloud, so the server
  // starts that here.
  readAloud(server.state(speech), thread, thread.say(message('assistant', 'High water is at noon.')));
  const look = (selector: string, property: string) =>
    page
      .locator(selector)
      .first()
      .evaluate((element, name) => getComputedStyle(element).getPropertyValue(name), property);
  const canvas = await look('html', 'background-color');
  // With forced colours the browser replaces most backgrounds by system colours. A line drawn by
  // its background alone could take on the page's colour and vanish.
  expect(await look('.seek-line > *', 'background-color')).not.toBe(canvas);
  expect(await look('.sentence.now', 'outline-style')).toBe('solid');
});

test('the largest letters leave a thread’s title ten letters in the list, and its project’s name whole in the header', async () => {
  const server = sampleServer();
  server.state(language).language = 'de';
  // Opens a page without the list first: storage belongs to an origin, so the text size can be
  // stored only once some page of the app is open.
  const page = await openPaired(await startForTest(server), '/about', { viewport: { width: 360, height: 740 } });
  await page.evaluate(() => localStorage.setItem('mivora.chat.textSize2', 'max'));
  await go(page, '/chats');
  const titles = page.locator('.thread-row .title');
  await titles.first().waitFor();
  // Only titles that are cut off count, since a short title may be narrow without losing a letter.
  // Each width is divided by the font size: 138 pixels at 24 pixels per letter height give 5.75,
  // room for about eleven letters.
  const widths = await titles.evaluateAll((all) =>
    all
      .filter((title) => title.scrollWidth > title.clientWidth)
      .map((title) => title.clientWidth / Number.parseFloat(getComputedStyle(title).fontSize)),
  );
  // A letter is about half as wide as its font size.
  expect(Math.min(...widths)).toBeGreaterThan(5.5);

  await go(page, '/t/tide-api');
  const place = page.getByTestId('section-scroll');
  const name = place.getByRole('button', { name: 'site' });
  await page.getByTestId('section-git').waitFor();
  await expect
    .poll(async () => {
      // The key must keep 40 pixels from both ends of the row. In a row from 0 to 360 it has to
      // lie between 40 and 320. A missing box gives null, so the poll goes on until both are laid
      // out and any scrolling has ended.
      const [row, key] = [await place.boundingBox(), await name.boundingBox()];
      return row && key && key.x >= row.x + 40 && key.x + key.width <= row.x + row.width - 40;
    })
    .toBe(true);
});

test('pairing, answering and sending work with the keyboard alone', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  const page = await openApp();
  // Presses Tab until the focused element's label contains the name, and leaves the focus there
  // for the keys that follow. It starts from the present focus, so the calls follow the order of
  // the page.
  const reach = async (name: string) => {
    // The limit turns an element that Tab cannot reach into a clear error, where an open loop
    // would run into the test's timeout.
    for (let steps = 0; steps < 40; steps += 1) {
      await page.keyboard.press('Tab');
      const label = await page.evaluate(() => {
        const at = document.activeElement;
        // Without a focused element the body is active, and its text contains nearly every name on
        // the page. An empty label keeps that from counting as a match.
        if (at === document.body) return '';
        // An input has no text of its own, so its label element supplies the words.
        const field = at instanceof HTMLInputElement ? at.labels?.[0] : at;
        return at?.getAttribute('aria-label') ?? field?.textContent ?? '';
      });
      if (label.includes(name)) return;
    }
    throw new Error(`Tab does not reach “${name}”.`);
  };

  await reach('Connect to my server');
  await page.keyboard.press('Enter');
  await page.getByLabel('Server address').waitFor();
  await reach('Server address');
  await page.keyboard.type(server.base);
  await reach('Code');
  await page.keyboard.type(server.code);
  await page.keyboard.press('Enter');
  await page.getByText('Tides').waitFor();
  await reach('Tides');
  await page.keyboard.press('Enter');
  await page.getByText('Message 4').waitFor();
  thread.ask(permission);
  // The question arrives from the server, so its key must be there before Tab goes looking for it.
  await ready(page.locator('.ask-dock').getByRole('button', { name: 'No' }));
  await reach('No');
  await page.keyboard.press('Enter');
  await expect.poll(() => server.seen('/session/answer').length).toBe(1);
  await reach('Say something back');
  await page.keyboard.type('Good');
  await page.keyboard.press('Control+Enter');
  await page.getByText('You said: Good').waitFor();
});

test.each(['light', 'dark'] as const)('axe finds nothing serious in the %s scheme', async (colorScheme) => {
  const thread = sampleThread('Tides', numberedMessages(6));
  thread.ask(permission);
  const server = await startServer([thread]);
  const options = { colorScheme };
  // This page has no server yet and shows the welcome; the paired page further down shows the
  // rest. Each state is awaited before axe runs, because axe judges the page as it is at that
  // moment.
  const fresh = await openApp('/', options);
  await fresh.locator('.welcome').waitFor();
  expect(await violations(fresh)).toEqual([]);
  await fresh.getByRole('button', { name: 'Just look around' }).click();
  await fresh.getByRole('link', { name: 'What can Mivora do?' }).click();
  await fresh.getByText('What can I do with this app?').waitFor();
  expect(await violations(fresh)).toEqual([]);
  // The server does not know this code, so pairing ends in an alert, which is checked as well.
  await go(fresh, pairingPath({ base: server.base, code: 'WRONG999' }));
  await fresh.getByRole('alert').waitFor();
  expect(await violations(fresh)).toEqual([]);

  const page = await openPaired(server, '/threads', options);
  await page.getByText('Tides').waitFor();
  expect(await violations(page)).toEqual([]);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('navigation', { name: 'Views' }).waitFor();
  expect(await violations(page)).toEqual([]);
  await go(page, threadPath(thread));
  await page.locator('.ask-dock').getByRole('button', { name: 'No' }).waitFor();
  expect(await violations(page)).toEqual([]);

  thread.ask(question);
  await page.getByText('Where should the tide tables be kept?').waitFor();
  expect(await violations(page)).toEqual([]);
  // Asking nothing withdraws the open question, and the composer can then be used.
  thread.ask();
  await page.locator('.ask-dock').waitFor({ state: 'detached' });
  // One refused reply leaves an unsent message with its Discard key, the last state to check.
  server.faults = [{ path: '/reply', times: 1, do: 503 }];
  await say(page, 'Set the alarm');
  await page.getByRole('button', { name: 'Discard' }).waitFor();
  expect(await violations(page)).toEqual([]);
});
