import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { numberedMessages, sampleThread } from '../server/fixtures';
import type { StandIn } from '../server/StandIn';
import { composer } from '../server/subjects/conversation/composer';
import { files } from '../server/subjects/conversation/files';
import { orgListen } from '../server/subjects/documents/orgListen';
import { shared } from '../server/subjects/documents/shared';
import { go, openApp, type Page, pairingPath, startServer } from './driver';

/**
 * Page functions cast globalThis to this type to reach the shell. In this module it hides the
 * DOM's own Window type.
 */
type Window = typeof globalThis & { fakeShell: ReturnType<typeof installFakeShell> };

/** Opens the unpaired app in a phone shell that uploads shared files, and bridges a chat with Ben. */
async function openInShell(): Promise<Page> {
  const page = await openApp('/welcome');
  // The function goes into the script as source text, so it can't use anything from the module
  // around it. As an init script of the context it runs before the app's code on each load, also
  // in the new page that restart opens. Secrets and the sign-in lie in localStorage, where they
  // outlive a reload. An upload posts the file's path as its body, since no real file exists.
  await page.context().addInitScript(`(${installFakeShell})({ SecureStore: {
    get: ({ key }) => ({ value: localStorage.getItem('secure.' + key) }),
    set: ({ key, value }) => localStorage.setItem('secure.' + key, value),
    remove: ({ key }) => localStorage.removeItem('secure.' + key),
  }, ShareIn: {
    clear: null,
    upload: ({ path, url, headers }) => fetch(url, { method: 'POST', headers, body: path })
      .then(async (response) => ({ status: response.status, body: await response.text() })),
  }, ReadIt: {
    status: ({ sites }) => ({ signedIn: Object.fromEntries(sites.map((site) => [site, site === localStorage.signedIn])) }),
    signIn: ({ url }) => { localStorage.signedIn = new URL(url).hostname; },
    readPage: ({ url }) => ({ url, text: localStorage.signedIn && 'High water is at noon.' }),
  }, BackgroundNotify: {}, PhoneBridges: {
    state: { installed: true, granted: true, version: 7 },
    status: { networks: [{ id: 'whatsapp', name: 'WhatsApp' }], logins: [] },
    chats: { chats: [{ room_id: 'ben', name: 'Ben', network: 'whatsapp', is_direct: true }] },
    messages: { messages: [] },
    startEvents: null,
    sendMedia: {},
  } })`);
  // The page was loaded before the init script was added, so only a fresh load gives it the shell.
  await page.reload();
  return page;
}

/**
 * The wait for Tides needs a server that has a thread of that title; without one this never gets
 * past pairing.
 */
async function openPairedInShell(server: StandIn): Promise<Page> {
  const page = await openInShell();
  await go(page, pairingPath(server));
  await page.getByText('Tides').first().waitFor();
  return page;
}

/** The phone ends the app, and the user opens it again. */
async function restart(page: Page): Promise<Page> {
  // A page of the same context keeps localStorage but starts with empty memory and no history to
  // go back to. It stays blank until the old page has closed, so two copies of the app never run
  // side by side.
  const next = await page.context().newPage();
  await page.close();
  await go(next, '/');
  return next;
}

/**
 * Empty text shares files alone, and an empty list of names shares words alone. The name a.pdf
 * becomes the path /cache/a.pdf.
 */
async function share(page: Page, text = 'Look', names = ['a.pdf', 'b.pdf']): Promise<void> {
  const files = names.map((name) => ({ path: `/cache/${name}`, name }));
  // The app subscribes at some point after loading; an event fired earlier would find no listener.
  await page.waitForFunction(() => (globalThis as Window).fakeShell.listening('ShareIn', 'share'));
  // The function runs in the browser and can't see the variables here, so the share is handed over
  // as an argument.
  await page.evaluate((item) => (globalThis as Window).fakeShell.fire('ShareIn', 'share', item), { text, files });
}

/**
 * The search stays inside the list of destinations, because the title may stand elsewhere on the
 * page too. Chats of the phone, such as Ben, are picked in the same way.
 */
async function putInto(page: Page, title: string): Promise<void> {
  await page.getByRole('button', { name: 'Into a thread…' }).click();
  await page.getByTestId('share-threads').getByText(title).click();
}

/**
 * Without exact, Playwright would accept any button whose name merely contains these words, in
 * upper or lower case.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * Picks the requests of one method out of the recorded pairs, in order. With ShareIn.upload and
 * then ShareIn.clear recorded, asking for ShareIn.clear gives a list of one. The extra brackets
 * keep a request whole, even if it is an array itself.
 */
const callsOf = (page: Page, method: string) =>
  page.evaluate(
    (name) => (globalThis as Window).fakeShell.calls.flatMap(([called, request]) => (called === name ? [request] : [])),
    method,
  );
/**
 * The tests take this as the sign that nothing shared is waiting any more: it stays at 0 while a
 * file is stuck, and two shares settled together add just 1.
 */
const clearCount = async (page: Page) => (await callsOf(page, 'ShareIn.clear')).length;

test('shared words and two files reach a thread’s draft, although one upload fails before a restart', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const { refusedUploads } = server.state(composer);
  refusedUploads.add('a.pdf');
  const page = await openPairedInShell(server);
  await share(page);
  await putInto(page, 'Tides');
  await expect.poll(() => thread.draft.text).toMatch(/^Look\n\nShared file: \S+b\.pdf$/);
  // The words and b.pdf have arrived, but a.pdf still needs the phone's copy, so the shell must
  // not be told to clear.
  expect(await clearCount(page)).toBe(0);

  refusedUploads.clear();
  await page.reload();
  // The button is there after the reload only if the failed file and its destination were stored.
  // As a.pdf arrives last, it stands below b.pdf in the draft.
  await page.getByRole('button', { name: 'Send a.pdf again' }).click();
  await expect.poll(() => thread.draft.text).toMatch(/^Look\n\nShared file: \S+b\.pdf\nShared file: \S+a\.pdf$/);
  await expect.poll(() => clearCount(page)).toBe(1);
  expect(server.seen('/reply')).toEqual([]);
});

test('a shared file that is stuck can be removed, and the next one goes out', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const page = await openPairedInShell(server);
  // Only the first upload hangs. The files go one at a time, so b.pdf is held up behind a.pdf
  // until that is removed.
  server.faults = [{ path: '/upload', times: 1, do: 'wait' }];
  await share(page);
  await putInto(page, 'Tides');
  await page.getByRole('button', { name: 'Remove a.pdf' }).click();
  await expect.poll(() => thread.draft.text).toMatch(/^Look\n\nShared file: \S+b\.pdf$/);
});

test('what is shared with an unpaired app reaches a draft once it is paired', async () => {
  const server = await startServer();
  const page = await openInShell();
  await share(page);
  await page.waitForURL(/\/pairing$/);

  await go(page, pairingPath(server));
  // The share was held through pairing, and the app comes back to it without a second share event.
  await page.waitForURL(/\/share$/);
  await page.getByRole('button', { name: 'New chat' }).click();
  // A new chat has no thread on the server yet, so its draft is read from the browser. Until the
  // key exists JSON.parse throws, and the poll tries again.
  await expect
    .poll(() => page.evaluate(() => JSON.parse(localStorage['mivora.chat.draft.(new chat)']).text))
    .toMatch(/^Look\n\nShared file: \S+a\.pdf\n+Shared file: \S+b\.pdf$/);
  expect(server.seen('/ask')).toEqual([]);
});

test('two shares that were put nowhere outlive the app, and go together; left alone, they are given up', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const first = await openPairedInShell(await startServer([thread]));
  await share(first, 'One', ['a.png']);
  await share(first, 'Two', ['b.png']);
  // Makes sure that the second share has been taken in before the app ends.
  await first.getByText('b.png').waitFor();
  const page = await restart(first);
  await page.getByText('a.png').waitFor();
  await putInto(page, 'Tides');
  // All the words come first, parted by blank lines, and the files of both shares follow.
  await expect.poll(() => thread.draft.text).toMatch(/^One\n\nTwo\n\nShared file: \S+a\.png\nShared file: \S+b\.png$/);
  await expect.poll(() => clearCount(page)).toBe(1);

  await share(page, 'Three');
  await page.getByText('Three').waitFor();
  // Opening a thread from a notification lays it over the waiting share without deciding anything,
  // so the first step back finds the share again. The second step back leaves the share itself,
  // which gives it up and brings the count to 2.
  await page.evaluate(
    (session) => (globalThis as Window).fakeShell.fire('BackgroundNotify', 'open', { session }),
    thread.row.session,
  );
  await page.getByText('Message 2').waitFor();
  await page.goBack();
  await page.getByText('Three').waitFor();
  await page.goBack();
  await expect.poll(() => clearCount(page)).toBe(2);
  const last = await restart(page);
  await last.getByText('Message 2').waitFor();
  expect(thread.draft.text).not.toContain('Three');
});

test('files shared while the server is away arrive by themselves, also after a restart', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const first = await openPairedInShell(server);
  await share(first, '', ['a.png', 'b.png']);
  await first.getByRole('button', { name: 'Into a thread…' }).click();
  // The list has to be loaded while the server still answers, or there would be no thread to click
  // after the stop.
  await first.getByTestId('share-threads').getByText('Tides').waitFor();
  await server.stop();
  await first.getByTestId('share-threads').getByText('Tides').click();
  await first.getByRole('button', { name: 'Send b.png again' }).waitFor();
  const page = await restart(first);
  await page.getByRole('button', { name: 'Send b.png again' }).waitFor();
  await server.start();
  // Nobody presses a button here: the app tries again in its own time, hence the long timeout.
  await expect
    .poll(() => thread.draft.text, { timeout: 25_000 })
    .toMatch(/^Shared file: \S+a\.png\nShared file: \S+b\.png$/);
});

test('a photo for a chat of the phone is sent after a restart, and kept until then', async () => {
  const first = await openPairedInShell(await startServer([sampleThread('Tides')]));
  await share(first, 'Look', ['a.png']);
  await putInto(first, 'Ben');
  // The page before it shows the file, too, until the thread has loaded.
  await first.getByRole('textbox').waitFor();
  await first.getByText('a.png').waitFor();
  const page = await restart(first);
  await page.getByText('a.png').waitFor();
  await share(page, 'Else', []);
  await putInto(page, 'Tides');
  await page.goBack();
  // The words for Tides are settled, but the photo for Ben is not sent yet, and one clear would
  // cover both.
  expect(await clearCount(page)).toBe(0);
  await page.getByRole('textbox').press('Control+Enter');
  // The photo goes out by its path on the phone, with the shared words as its caption, and as a
  // single message.
  await expect
    .poll(() => callsOf(page, 'PhoneBridges.sendMedia'))
    .toMatchObject([{ path: '/cache/a.png', caption: 'Look' }]);
  await expect.poll(() => clearCount(page)).toBe(1);
});

test('a shared link is read aloud as a document, also from a site that wants a sign-in; until then it waits', async () => {
  const server = await startServer([sampleThread('Tides')]);
  const page = await openPairedInShell(server);
  const link = 'https://www.harbour.test/tide';
  await share(page, link, []);
  // A plain failure shows an alert and keeps the link, so the same button can be pressed again.
  server.faults = [{ path: '/read', times: 1, do: 500 }];
  await press(page, 'Read it');
  await page.getByRole('alert').waitFor();
  await page.getByText(link).waitFor();

  // A refusal of this link with 502 leads to the offer to sign in. The fake sign-in notes the
  // hostname in localStorage, and from then on readPage returns the text awaited below.
  server.state(shared).refused.set(link, 502);
  await press(page, 'Read it');
  await page.getByText(/^harbour.test shows its pages only to people signed in/).waitFor();
  await press(page, 'Sign in to harbour.test');
  await page.getByText('High water is at noon.').waitFor();
  await expect.poll(() => server.state(orgListen).reading).toBeTruthy();
  expect(await page.evaluate(() => localStorage['mivora.share.held'])).toBeUndefined();
});

test('two photos become one entry of the inbox; a retry doesn’t upload again what has arrived', async () => {
  const server = await startServer([sampleThread('Tides')]);
  const { refusedUploads } = server.state(composer);
  const { disk } = server.state(files);
  const uploads = () => server.seen('/upload').length;
  refusedUploads.add('b.png');
  const page = await openPairedInShell(server);
  await share(page, '', ['a.png', 'b.png']);
  await press(page, 'Organiser inbox');
  await page.getByText('b.png didn’t send: the disk is full').waitFor();

  refusedUploads.clear();
  server.faults = [{ path: '/org/capture', times: 1, do: 500 }];
  await press(page, 'Send b.png again');
  await page.getByText(/^a.png didn’t reach the inbox/).waitFor();
  // One upload for a.png, one refused for b.png and one more for b.png make three. The failed
  // capture comes after them, so Retry repeats only the capture and the count stays at three.
  expect(uploads()).toBe(3);
  await press(page, 'Retry');
  await page.getByText('In the Organiser’s inbox.').waitFor();
  expect(uploads()).toBe(3);
  expect(disk.get('/home/ada/org/inbox.org')?.data.toString()).toMatch(
    /\n\* TODO Shared: a.png, b.png\n+Shared file: \S+a.png\nShared file: \S+b.png\s*$/,
  );
  await expect.poll(() => clearCount(page)).toBe(1);

  // The app starts with the page from before. If something waits, that opens over it, and is given up on the way back.
  const next = await restart(page);
  await next.getByText('Tides').first().waitFor();
  await share(next, 'Three', []);
  await next.getByText('Three').waitFor();
  const last = await restart(next);
  await last.getByText('Three').waitFor();
  await last.goBack();
  await last.getByText('Tides').first().waitFor();
  expect(await last.evaluate(() => localStorage['mivora.share.held'])).toBeUndefined();
});

test('what is shared after an upload has failed does not go where that was to go', async () => {
  const server = await startServer([sampleThread('Tides')]);
  server.state(composer).refusedUploads.add('a.pdf');
  const page = await openPairedInShell(server);
  await share(page);
  await press(page, 'Organiser inbox');
  await page.getByText(/^a.pdf didn’t send/).waitFor();
  await share(page, 'Else', []);
  // Here other text may stand before the word; after the removal it must stand alone, as a share
  // of its own that still waits for a destination.
  await page.getByText(/Else$/).waitFor();
  await press(page, 'Remove a.pdf');
  await page.getByText('Look: In the Organiser’s inbox.').waitFor();
  await page.getByText('Else', { exact: true }).waitFor();
  // Exactly one entry was captured, and the later words are not in it.
  expect(server.seen('/org/capture').map(({ body }) => body.text)).toEqual([expect.not.stringContaining('Else')]);
});

test('files go on their way while the user is elsewhere; the words that came with them stay', async () => {
  const server = await startServer([sampleThread('Tides')]);
  const page = await openPairedInShell(server);
  server.faults = [{ path: '/upload', times: 1, do: 'wait' }];
  await share(page);
  await press(page, 'Just keep them');
  await page.getByText('Sending 1 of 2…').waitFor();
  // Going back doesn't give up this share, unlike one without a destination: the upload is still
  // under way on return.
  await page.goBack();
  await page.getByText('Tides').first().waitFor();
  await page.goForward();
  await page.getByText('Sending 1 of 2…').waitFor();
  await press(page, 'Remove a.pdf');
  await page.getByText(/^Kept on the host: \S+b.pdf$/).waitFor();
  await page.getByText('Look', { exact: true }).waitFor();
  await press(page, 'New chat');
  // Only the words are left to place, as b.pdf has already been kept on the host.
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('Look');
});
