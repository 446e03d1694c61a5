/*
 * Follows to-dos and notes from the capture box to the server's inbox file and back into the
 * lists. The page is checked by its titles and the server by the text of inbox.org, so a test sees
 * both what the user is told and what was really written. Several tests make sending fail, by a
 * refusal or a lost connection, and then check that the words and their kind are kept. Dictation
 * goes through a fake recogniser, which is installed before a reload so that the page starts with
 * it.
 */
import { expect, test } from 'vitest';
import { realPace } from '../server/habits/pace';
import type { StandInOptions } from '../server/StandIn';
import { sampleServer } from '../server/samples';
import { readDocument } from '../server/subjects/documents/documents';
import { dayIn, orgStamp, writeOrgFile, writeTasks } from '../server/subjects/documents/orgFiles';
import { openPaired, type Page, startForTest, startServer } from './driver';
import { installRecogniser, isMicOpen, speak } from './fakeRecogniser';

/**
 * Starts a server without threads and turns the organiser on before a page is opened.
 */
async function startOrganiser(options: StandInOptions = {}) {
  const server = await startServer([], options);
  server.features.org = true;
  return server;
}

/**
 * The exact name matters: by default Playwright also accepts a button whose name merely contains
 * the text.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/**
 * A title's text starts with its state, and an entry without one starts with a space, as in “
 * Idea”. This reads the page at once without waiting, so callers poll it.
 */
const titles = (page: Page) => page.locator('.agenda-title').allTextContents();
const inbox = (server: Awaited<ReturnType<typeof startServer>>) => readDocument(server, 'inbox.org').text;

test('a to-do goes to the inbox; one that the server refuses is there after a reload, and is still a note', async () => {
  const server = await startOrganiser({ pace: { lists: realPace.lists } });
  writeTasks(server, [{ title: 'Paint the boat', state: 'NEXT', inDays: 0 }]);
  const page = await openPaired(server, '/organiser?view=inbox');
  await page.getByText('Paint the boat').waitFor();
  const box = page.getByRole('textbox', { name: 'Capture' });
  await box.fill('Call the harbour office');
  await box.press('Control+Enter');
  await page.getByText('Added to the inbox.').waitFor();
  await expect.poll(() => titles(page)).toEqual(['NEXT Paint the boat', 'TODO Call the harbour office']);

  await press(page, 'Note');
  // Only the first capture is answered with 500; the one after the reload gets through.
  server.faults.push({ path: '/org/capture', times: 1, do: 500 });
  await box.fill('The tide turns at six');
  await press(page, 'Capture');
  await page.getByRole('alert').waitFor();
  await page.reload();
  await expect.poll(() => box.inputValue()).toBe('The tide turns at six');
  await press(page, 'Capture');
  await page.getByText('Noted in the inbox.').waitFor();
  expect(inbox(server)).toMatch(/^\* The tide turns at six$/m);
});

test('what is ticked off stays away in every view, and Show brings it back', async () => {
  const server = await startOrganiser();
  // One entry is scheduled, one waits and one has no state, so the lists below can tell the three
  // apart.
  writeOrgFile(
    server,
    'inbox.org',
    ['* TODO Oars', `SCHEDULED: ${orgStamp(dayIn(0))}`, '* WAITING Rope', '* Idea'].join('\n'),
  );
  const page = await openPaired(server, '/organiser');
  await page.getByRole('checkbox', { name: 'Mark done: Oars' }).click();
  await page.getByText('Done: Oars').waitFor();
  await press(page, 'Inbox');
  // The entry was ticked off in another view, and the inbox must leave it out too.
  await expect.poll(() => titles(page)).toEqual(['WAITING Rope', ' Idea']);
  await press(page, 'Show');
  await page.getByRole('menuitemcheckbox', { name: 'Done and cancelled' }).click();
  await expect.poll(() => titles(page)).toEqual(['DONE Oars', 'WAITING Rope', ' Idea']);
  await page.keyboard.press('Escape');
  // With the filter on, all three of the three entries are shown.
  await page.getByRole('button', { name: 'Show (3/3)' }).waitFor();

  await press(page, 'Search');
  await page.getByRole('textbox').fill('rop');
  await expect.poll(() => titles(page)).toEqual(['WAITING Rope']);
  await page.getByRole('link', { name: 'Rope' }).click();
  await page.getByRole('heading', { name: 'WAITING Rope' }).waitFor();
  // The browser's way back from the entry must lead to the search with its result. The app's own
  // way back then leaves the search for the full list. If the page had no such function the call
  // would do nothing, and the list would stay at one title.
  await page.goBack();
  await expect.poll(() => titles(page)).toEqual(['WAITING Rope']);
  await page.evaluate(() => window.__mivoraBack?.());
  await expect.poll(() => titles(page)).toHaveLength(3);
});

test('what is dictated without a connection stays apart, and arrives as it was meant once each is sent again', async () => {
  const server = await startOrganiser();
  const page = await openPaired(server, '/organiser?view=inbox');
  await installRecogniser(page);
  await page.reload();
  const box = page.getByRole('textbox', { name: 'Capture' });
  await box.waitFor();
  // The connection is cut only once the page has loaded and its box is there.
  await page.context().setOffline(true);
  const dictated = [
    ['To-do', 'Call the harbour office'],
    ['Note', 'High water is at six'],
    ['To-do', 'Buy rope'],
  ] as const;
  for (const [kind, words] of dictated) {
    await press(page, kind);
    await page.getByTestId('search-mic').click();
    await speak(page, words);
    // The words arrive from the recogniser in their own time, and capturing earlier could send an
    // empty or older text.
    await expect.poll(() => box.inputValue()).toBe(words);
    await press(page, 'Capture');
    await page.getByRole('alert').waitFor();
    // A failed capture leaves its words in the box. The next round then dictates something else,
    // which must not be joined to them.
    await expect.poll(() => box.inputValue()).toBe(words);
  }
  await page.context().setOffline(false);
  const edit = page.getByRole('button', { name: 'Edit' });
  // After three failures the box still holds “Buy rope” and two others wait, each with an Edit
  // button. Sending the first leaves 2 waiting; Edit takes one into the box, which leaves 1, and
  // then 0. The last round has nothing more to edit.
  for (const waiting of [2, 1, 0]) {
    await expect.poll(() => edit.count()).toBe(waiting);
    await press(page, 'Capture');
    await page.getByText(/ (in|to) the inbox\.$/).waitFor();
    if (waiting > 0) await edit.first().click();
  }
  expect(
    inbox(server)
      .match(/^\* .*/gm)
      ?.sort(),
  ).toEqual(['* High water is at six', '* TODO Buy rope', '* TODO Call the harbour office']);
});

test.each([
  ['/organiser', 'Capture'],
  ['/t/accessibility/agents/forms', 'Message this agent'],
])('who leaves %s while they speak finds the words there later', async (path, name) => {
  const page = await openPaired(await startForTest(sampleServer()), path);
  await installRecogniser(page);
  await page.reload();
  const box = page.getByRole('textbox', { name });
  await page.getByTestId('search-mic').click();
  // The page must not be left before the microphone is open, or there would be no dictation to
  // carry on.
  await expect.poll(() => isMicOpen(page)).toBe(true);
  await page.evaluate("__mivoraOpen('/settings')");
  await box.waitFor({ state: 'detached' });
  // The words are spoken only after the box has gone, so they have to be kept without a field to
  // hold them.
  await speak(page, 'Buy rope');
  await page.evaluate(`__mivoraOpen('${path}')`);
  await expect.poll(() => box.inputValue()).toBe('Buy rope');
});
