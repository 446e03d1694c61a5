/*
 * These journeys use the menu of an open thread and check both sides of each action: the request
 * the server received and what the page says about it. The helpers at the top open one thread
 * beside a second one in another project, which serves as the target for moving, linking and
 * sending, and then walk through the menu and its sheets. Refusals are scripted by putting a fault
 * for a path on the server before the action. A fault is used up after its number of times, so the
 * same action can be tried again and succeed.
 */
import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import type { StandIn } from '../server/StandIn';
import { allSections } from '../server/subjects/documents/orgFiles';
import { repository } from '../server/subjects/threadTools/repository';
import { openPaired, type Page, startServer, threadPath } from './driver';

/**
 * The given fields are spread last, so a test can turn the thread into an ended one or one of
 * another harness. The other thread's project, ledger, is what gives the move sheet a second
 * project to offer.
 */
async function openThread(row: object = {}) {
  const thread = sampleThread('Tides', [message('assistant', 'High water is at noon.')], {
    project: 'harbour',
    ...row,
  });
  const other = sampleThread('Invoices', [], { project: 'ledger' });
  const server = await startServer([thread, other]);
  const page = await openPaired(server, threadPath(thread));
  await page.getByText('High water is at noon.').first().waitFor();
  return { server, page, session: thread.row.session, other };
}

async function openMenu(page: Page) {
  // A menu that is still closing from an earlier pick would be mistaken for the new one. When none
  // is there, this passes at once.
  await page.getByTestId('menu-chat').waitFor({ state: 'detached' });
  await page.evaluate(() => dispatchEvent(new Event('mivora:open-chat-menu')));
  const fold = page.getByTestId('menu-chat-fold');
  // Clicks only when the fold is closed, since a click on an open one would close it. Reading the
  // attribute also waits until the menu has been drawn.
  if ((await fold.getAttribute('aria-expanded')) === 'false') await fold.click();
}

/** Picks an entry of the thread's menu, and then items of the sheet that it opens. */
async function pick(page: Page, action: string, ...items: string[]) {
  // The items are clicked in order, each in the dialog that is open by then, and must match the
  // whole text: "1 hour" doesn't hit "In 1 hour". Without items, only the menu entry is clicked.
  await openMenu(page);
  await page.locator(`[data-action="${action}"]`).click();
  for (const item of items) await page.getByRole('dialog').getByText(item, { exact: true }).click();
}

const bodies = (server: StandIn, path: string) => server.seen(path, 'POST').map(({ body }) => body);
/**
 * Takes the first match, because a locator that matches several elements would make waitFor throw.
 */
const shows = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();
const composer = (page: Page) => page.locator('.composer textarea');

test('a thread is set aside, and each hold is ended again', async () => {
  const { server, page, session } = await openThread();
  await pick(page, 'remind', 'In 1 hour');
  await shows(page, /^Back /);
  await pick(page, 'remind', 'Cancel reminder');
  // Setting and cancelling use the same path. An at of false ends the reminder, and that request
  // has no held field, which toEqual would report.
  await expect
    .poll(() => bodies(server, '/session/remind'))
    .toEqual([
      { session, at: expect.any(Number), held: expect.any(Number), changed_at: expect.any(Number) },
      { session, at: false, changed_at: expect.any(Number) },
    ]);

  await pick(page, 'mute', 'Until I turn it back on');
  await shows(page, 'Muted.');
  // No item is named here: on a muted thread the entry ends the mute directly, without a sheet.
  await pick(page, 'mute');
  await expect.poll(() => bodies(server, '/session/mute').map(({ muted }) => muted)).toEqual([true, false]);

  server.faults.push({ path: '/session/quiet', times: 2, do: 500, body: { error: 'no' } });
  await pick(page, 'quiet', '1 hour');
  await shows(page, 'Not changed: no');
});

test('“Marked read.” shows only when every step succeeded; a failed one says why', async () => {
  const { server, page } = await openThread();
  await pick(page, 'mark-unread');
  await shows(page, 'Marked unread: it stays unread');
  server.faults.push({ path: '/session/mark', times: 1, do: 500, body: { error: 'disk full' } });
  await pick(page, 'mark-read');
  await shows(page, 'disk full');
  // Looked at after the error has appeared, when a wrong message of success would have had its
  // chance.
  expect(await page.getByText('Marked read.').count()).toBe(0);
  await pick(page, 'mark-read');
  await shows(page, 'Marked read.');

  await pick(page, 'mark-unread');
  await shows(page, 'Marked unread: it stays unread');
  // Marking as read has a second step, which tells the speech side. When that one fails, the whole
  // action counts as failed, though the mark itself was accepted. Nine times leaves room for
  // repeated tries.
  server.faults.push({ path: '/speech/heard', times: 9, do: 500, body: { error: 'no player' } });
  await pick(page, 'mark-read');
  await shows(page, 'Not marked read — no player.');
});

test('a chat with people is marked read, also by a server that can’t speak', async () => {
  const { server, page } = await openThread({ harness: 'matrix', read_receipts: 'reply' });
  // A 404 here stands for a server without speech. Unlike the 500 of the test before, it must not
  // turn into an error for the user.
  server.faults.push({ path: '/speech/heard', times: 9, do: 404 });
  const key = page.getByTestId('mark-read-under');
  await key.click();
  await key.waitFor({ state: 'detached' });
  await expect.poll(() => bodies(server, '/speech/heard')).toHaveLength(1);
  expect(await page.getByText('Not marked read').count()).toBe(0);
});

test('a thread is moved, linked to a to-do, and shared into another', async () => {
  const { server, page, session, other } = await openThread();
  await pick(page, 'move', 'ledger');
  await expect.poll(() => bodies(server, '/session/move')).toEqual([{ session, project: 'ledger' }]);

  // The sheet's entries read as title and project together, so the exact text is "Invoices
  // ledger".
  await pick(page, 'link', 'Invoices ledger');
  await expect.poll(() => composer(page).inputValue()).toContain('@[Invoices]');
  await pick(page, 'link', 'Send this one to…', 'A to-do…', 'New to-do “Tides”');
  await shows(page, 'This thread is on “Tides” now');
  // The to-do is looked up in the server's documents, to show that the link was stored and not
  // just announced.
  expect(allSections(server)).toMatchObject([{ title: 'Tides', session }]);

  await pick(page, 'link', 'Send this one to…', 'Invoices ledger');
  await page.waitForURL(`**${threadPath(other)}`);
  // Sending goes the other way round from linking: the page moves to Invoices, and its draft
  // mentions Tides.
  await expect.poll(() => composer(page).inputValue()).toBe('@[Tides] ');
});

test('the phone’s back key closes the find bar, and not the thread', async () => {
  const { page, session } = await openThread();
  await pick(page, 'find');
  await page.getByTestId('find-bar').waitFor();
  // The hook returns true when the page has used the back key itself. If the page had set no hook,
  // the result would be undefined and the check would fail.
  expect(await page.evaluate(() => window.__mivoraBack?.())).toBe(true);
  await page.getByTestId('find-bar').waitFor({ state: 'detached' });
  expect(page.url()).toContain(session);
});

test('sealing leaves the thread; its menu then only unseals it, which brings the messages back', async () => {
  const { server, page, session } = await openThread();
  await pick(page, 'seal');
  await page.waitForURL('**/chats');

  // A page opened afresh at the thread's address, so nothing the first page still held can show
  // through.
  const again = await openPaired(server, `/t/${session}`);
  await shows(again, 'This thread is sealed');
  await openMenu(again);
  const entries = again.getByTestId('menu-chat').locator('[data-action]');
  // Exactly one entry is left, which is also why the locator can be clicked without narrowing it.
  expect(await entries.allTextContents()).toEqual(['Unseal']);
  await entries.click();
  await shows(again, 'High water is at noon.');
});

test('archiving leaves the page only when the server agrees, and can be taken back in the list', async () => {
  const { server, page } = await openThread({ live: false });
  server.faults.push({ path: '/session/archive', times: 1, do: 409, body: { error: 'locked' } });
  await pick(page, 'archive');
  await shows(page, 'Not archived: locked');
  await pick(page, 'archive');
  await page.waitForURL('**/chats');
  const row = page.locator('.thread-row', { hasText: 'Tides' });
  await row.waitFor({ state: 'detached' });
  const toast = page.getByTestId('list-toast');
  // Undo goes to the same path as archiving, so the same kind of fault refuses it. The toast has
  // to show the reason and keep its Undo for another try.
  server.faults.push({ path: '/session/archive', times: 1, do: 409, body: { error: 'locked' } });
  await toast.getByText('Undo').click();
  await toast.getByText('locked').waitFor();
  expect(await page.getByTestId('late-news').count()).toBe(0);
  await toast.getByText('Undo').click();
  await row.waitFor();
});

test('an answer that arrives after the user has left the thread takes them nowhere, and the next list offers Undo', async () => {
  const { server, page, other } = await openThread({ live: false });
  // The request to archive stays unanswered until answer is called, which leaves time to walk to
  // another thread.
  const answer = server.hold('/session/archive');
  await pick(page, 'archive');
  await pick(page, 'link', 'Send this one to…');
  await page.getByRole('menuitem', { name: 'Invoices' }).click();
  await page.getByRole('heading', { name: 'Invoices' }).waitFor();
  // Starts to listen before the answer is let go, or the response could pass unnoticed. Waiting
  // for finished makes sure that its body has arrived as well.
  const answered = page.waitForResponse('**/session/archive');
  answer();
  await (await answered).finished();

  // A complete action on Invoices gives the page time to react to the late answer. Only then does
  // the unchanged path prove that it took the user nowhere.
  await pick(page, 'remind', 'In 1 hour');
  await shows(page, /^Back /);
  expect(new URL(page.url()).pathname).toBe(threadPath(other));
  await page.getByRole('link', { name: 'Back' }).click();
  await shows(page, 'High water is at noon.');
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByText('All threads').click();
  await page.getByTestId('list-toast').getByText('Undo').click();
  await page.locator('.thread-row', { hasText: 'Tides' }).waitFor();
});

test('a copy that did not take its first message opens with those words in the box', async () => {
  const { server, page, other } = await openThread();
  const body = { session: other.row.session, sent: false, send_error: 'not signed in' };
  // The fault is used here to script a success: a 200 whose body says that the copy exists but its
  // first message wasn't sent. The session is that of Invoices, a thread the server really has, so
  // the page can open it.
  server.faults.push({ path: '/session/convert', times: 1, do: 200, body });
  await pick(page, 'continue-in');
  await page.getByTestId('continue-in-text').fill('Add the neap tides');
  await page.getByTestId('continue-in-go').click();
  await shows(page, 'Your first message did not go: not signed in');
  await expect.poll(() => composer(page).inputValue()).toBe('Add the neap tides');
});

test('a quick chat is handed to an agent, whose thread opens', async () => {
  const { server, page, session } = await openThread({ harness: 'quick' });
  await pick(page, 'handoff', 'Codex');
  // The address below is built from handed_to, so the server must have set it first.
  await expect.poll(() => server.thread(session).row.handed_to).toBeDefined();
  await page.waitForURL(`**/t/${server.thread(session).row.handed_to}`);
});

test('a new file shows its text, and a hunk of a commit is asked about; going back does not load the commit again', async () => {
  const server = await startServer();
  // Fills the server with the sample repository before the page is opened on it.
  repository.samples?.(server.state(repository), server);
  const page = await openPaired(server, '/t/tide-api');
  await page
    .getByRole('button', { name: /cache-tides/ })
    .first()
    .click();
  const nudges = page.getByTestId('git-nudge');
  await nudges.first().getByTestId('git-nudge-later').click();
  // Putting off the first nudge brings the next one, save, to the front.
  await expect.poll(() => nudges.first().getAttribute('data-nudge')).toBe('save');

  await page.getByTestId('git-files').getByText('cache.ts').click();
  await page.getByTestId('git-text').getByText('const entries').waitFor();
  await page.getByTestId('git-back').click();
  await page.getByTestId('git-tab-history').click();
  await page.getByTestId('git-history').getByText('Give up on the gauge').click();
  await page.getByTestId('git-commit-files').getByText('gauge.ts').click();
  // Back and into the same file again: this is the step that would load the commit a second time
  // if the page didn't keep it.
  await page.getByTestId('git-back').click();
  await page.getByTestId('git-commit-files').getByText('gauge.ts').click();
  await page.getByTestId('git-ask-hunk').click();
  await expect
    .poll(() => composer(page).inputValue())
    .toMatch(/^About `src\/api\/gauge.ts` in commit 5d81e07.*\n```diff\n@@/);
  // Several kinds of request share this path. One with a commit and no path loads the commit
  // itself, while one that also has a path asks for a single file, so those are left out of the
  // count.
  const commitLoads = server.seen('/session/git').filter(({ query }) => {
    const asked = new URLSearchParams(query);
    return asked.has('commit') && !asked.has('path');
  });
  expect(commitLoads).toHaveLength(1);
});
