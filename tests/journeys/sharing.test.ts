import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { composer } from '../server/subjects/conversation/composer';
import { go, openApp, type Page, pairingPath, startServer } from './driver';

type Window = typeof globalThis & { fakeShell: ReturnType<typeof installFakeShell> };

/** Opens the unpaired app in a phone shell that uploads shared files. */
async function openInShell(): Promise<Page> {
  const page = await openApp('/welcome');
  await page.addInitScript(`(${installFakeShell})({ SecureStore: {
    get: ({ key }) => ({ value: sessionStorage.getItem(key) }),
    set: ({ key, value }) => sessionStorage.setItem(key, value),
    remove: ({ key }) => sessionStorage.removeItem(key),
  }, ShareIn: {
    clear: null,
    upload: ({ path, url, headers }) => fetch(url, { method: 'POST', headers, body: path })
      .then(async (response) => ({ status: response.status, body: await response.text() })),
  } })`);
  await page.reload();
  return page;
}

async function share(page: Page): Promise<void> {
  const files = ['a.pdf', 'b.pdf'].map((name) => ({ path: `/cache/${name}`, name }));
  await page.waitForFunction(() => (globalThis as Window).fakeShell.listening('ShareIn', 'share'));
  await page.evaluate((item) => (globalThis as Window).fakeShell.fire('ShareIn', 'share', item), {
    text: 'Look',
    files,
  });
}

const clearCount = (page: Page) =>
  page.evaluate(() => (globalThis as Window).fakeShell.calls.filter(([method]) => method === 'ShareIn.clear').length);

test('shared words and two files reach a thread’s draft, although one upload fails before a restart', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const { refusedUploads } = server.state(composer);
  refusedUploads.add('a.pdf');
  const page = await openInShell();
  await go(page, pairingPath(server));
  await page.getByText('Tides').first().waitFor();
  await share(page);
  await page.getByRole('button', { name: 'Into a thread…' }).click();
  await page.getByTestId('share-threads').getByText('Tides').click();
  await expect.poll(() => thread.draft.text).toMatch(/^Look\n\nShared file: \S+b\.pdf$/);
  expect(await clearCount(page)).toBe(0);

  refusedUploads.clear();
  await page.reload();
  await page.getByRole('button', { name: 'Send a.pdf again' }).click();
  await expect.poll(() => thread.draft.text).toMatch(/^Look\n\nShared file: \S+b\.pdf\nShared file: \S+a\.pdf$/);
  await expect.poll(() => clearCount(page)).toBe(1);
  expect(server.seen('/reply')).toEqual([]);
});

test('a shared file that is stuck can be removed, and the next one goes out', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const page = await openInShell();
  await go(page, pairingPath(server));
  await page.getByText('Tides').first().waitFor();
  server.faults = [{ path: '/upload', times: 1, do: 'wait' }];
  await share(page);
  await page.getByRole('button', { name: 'Into a thread…' }).click();
  await page.getByTestId('share-threads').getByText('Tides').click();
  await page.getByRole('button', { name: 'Remove a.pdf' }).click();
  await expect.poll(() => thread.draft.text).toMatch(/^Look\n\nShared file: \S+b\.pdf$/);
});

test('what is shared with an unpaired app reaches a draft once it is paired', async () => {
  const server = await startServer();
  const page = await openInShell();
  await share(page);
  await page.waitForURL(/\/pairing$/);

  await go(page, pairingPath(server));
  await page.waitForURL(/\/share$/);
  await page.getByRole('button', { name: 'New chat' }).click();
  await expect
    .poll(() => page.evaluate(() => JSON.parse(localStorage['mivora.chat.draft.(new chat)']).text))
    .toMatch(/^Look\n\nShared file: \S+a\.pdf\n+Shared file: \S+b\.pdf$/);
  expect(server.seen('/ask')).toEqual([]);
});
