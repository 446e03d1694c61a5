/*
 * Checks what stays on a device once it loses its access to a server, whether the user signs out,
 * the server revokes the device, or the server can't be reached. The tests open a thread, type a
 * draft and wait until the conversation shows up in a text dump of the browser's storage. Then
 * they end the access and search the dump again. That first wait gives the later search its
 * meaning, since a text that was never stored would be missing anyway.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { pairing } from '../server/subjects/account/pairing';
import { go, openPaired, type Page, pairingPath, startServer, threadPath, unpair } from './driver';

/** A server whose users have an account, with one thread of four messages. */
async function startWithAccount(name: string, title: string, code?: string) {
  // Messages count from 1, so Tides has Tides 1 to Tides 4. The tests wait for the last one on
  // screen and look for Tides 2 in storage.
  const thread = sampleThread(
    title,
    numberedMessages(4, (at) => `${title} ${at + 1}`),
  );
  const server = await startServer([thread], { name, code });
  const account = `ada@${name}.example`;
  Object.assign(server.state(pairing), { identity: { account } });
  server.answers['GET /me'] = { account };
  return { thread, server };
}

/** Everything that the app has stored in the browser, as text. */
const stored = (page: Page) =>
  page.evaluate(async () => {
    // IndexedDB answers through events; this turns one request into a promise that can be awaited.
    const read = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const found: unknown[] = [{ ...localStorage }, { ...sessionStorage }];
    for (const { name = '' } of await indexedDB.databases()) {
      const db = await read(indexedDB.open(name));
      for (const store of db.objectStoreNames) {
        // Reads the values of a store but not its keys, so a title that occurs only in a key would
        // go unnoticed here. For localStorage and sessionStorage the keys are part of the dump.
        found.push(await read(db.transaction(store).objectStore(store).getAll()));
      }
      // An open connection would block the app from deleting or upgrading this database.
      db.close();
    }
    return JSON.stringify(found);
  });

/**
 * Needs a page that shows the user chip. The second button confirms, and nothing is signed out
 * before it.
 */
async function signOut(page: Page): Promise<void> {
  await page.getByTestId('user-chip').click();
  await page.getByTestId('profile-signout').click();
  await page.getByTestId('profile-signout-yes').click();
}

test('signing out leaves nothing of that server behind, and Back does not show it again', async () => {
  const far = await startWithAccount('Boathouse', 'Boats', 'BOAT5678');
  const home = await startWithAccount('Workbench', 'Tides');
  const page = await openPaired(far.server);
  await go(page, pairingPath(home.server));
  // A device that already has a server is asked before it pairs with another one.
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.getByText('Boats', { exact: true }).waitFor();
  for (const { thread } of [far, home]) {
    const { title } = thread.row;
    await go(page, threadPath(thread));
    await page.getByText(`${title} 4`).waitFor();
    await page.getByRole('textbox').fill(`Ask about ${title}`);
    // Both conversations must be in storage before anything is removed.
    await expect.poll(() => stored(page)).toContain(`${title} 2`);
  }

  await go(page, '/threads');
  await page.getByText('Boats', { exact: true }).waitFor();
  await signOut(page);
  await page.getByText('Boats', { exact: true }).waitFor();
  // The unsent words had reached the server by the time the sign-out was done, so they are not
  // lost with the local copy.
  expect(home.thread.draft.text).toBe('Ask about Tides');
  await expect.poll(() => stored(page)).not.toContain('Tides');
  // The other server's messages and draft must survive, which shows that the removal is limited to
  // one server.
  const left = await stored(page);
  for (const text of ['Boats 2', 'Ask about Boats']) expect(left).toContain(text);

  // This is the last server, so signing out ends on the welcome page, and going back must not
  // bring up the thread.
  await go(page, threadPath(far.thread));
  await signOut(page);
  await page.waitForURL(/\/welcome$/);
  await expect.poll(() => stored(page)).not.toContain('Boats');
  await page.goBack();
  await page.getByText('This device isn’t paired with a server yet.').waitFor();
  await page.goBack();
  await page.getByRole('heading', { name: 'Mivora' }).waitFor();
  expect(new URL(page.url()).pathname).toBe('/welcome');
});

test('a revoked device keeps no conversation but the one on screen, and what was written until it is paired again', async () => {
  const { thread, server } = await startWithAccount('Workbench', 'Tides');
  server.answers = {};
  const page = await openPaired(server, threadPath(thread), { clock: true });
  await page.getByText('Tides 4').waitFor();
  await page.getByRole('textbox').fill('Low water at six');
  await expect.poll(() => stored(page)).toContain('Tides 2');

  // A single refusal may be a mistake.
  const polls = () => server.seen('/sessions/state').length;
  const before = polls();
  server.faults.push({ path: '/sessions/state', times: 1, do: 401 });
  // Moves the page's clock on by five seconds and then counts the requests, so the test needn't
  // wait for the polls in real time.
  const nextPoll = () => page.clock.fastForward(5_000).then(polls);
  // One more poll would only be the refused one. With 3 before, the count must reach 5, so the app
  // has carried on after the refusal.
  await expect.poll(nextPoll, { interval: 1_000 }).toBeGreaterThan(before + 1);
  expect(await stored(page)).toContain('Tides 2');

  await unpair(page, server);
  await expect.poll(() => stored(page)).not.toContain('Tides');
  // Who is reading or writing there is not disturbed.
  await page.getByText('Tides 4').waitFor();
  expect(await page.getByRole('textbox').inputValue()).toBe('Low water at six');
  await page.evaluate(`__mivoraOpen('/threads')`);
  await page.getByText('Workbench no longer lets this device in').waitFor();
  // Counted once the notice is visible; an earlier count could be zero merely because the page was
  // still empty.
  expect(await page.getByText('Tides').count()).toBe(0);

  await page.getByRole('link', { name: 'Pair again' }).click();
  // The address is filled in already, so only the code has to be typed.
  expect(await page.getByLabel('Server address').inputValue()).toBe(server.base);
  await page.getByTestId('pair-code').fill(server.code);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.getByText('Tides').first().click();
  await page.getByText('Tides 4').waitFor();
  expect(await page.getByRole('textbox').inputValue()).toBe('Low water at six');
});

test('signing out without a connection says what is lost, and how to revoke the credential', async () => {
  const { thread, server } = await startWithAccount('Workbench', 'Tides');
  const page = await openPaired(server, threadPath(thread));
  await page.getByText('Tides 4').waitFor();
  // Stopped before the typing, so that the draft can't reach the server and really is at stake.
  await server.stop();
  await page.getByRole('textbox').fill('Low water at six');
  const warning = page.getByText('What you haven’t sent yet will be lost.');
  await go(page, '/settings/device');
  await page.getByRole('button', { name: 'Unpair' }).click();
  await warning.waitFor();
  // Cancelling keeps the device paired, so the same warning can be checked on the way through the
  // profile.
  await page.getByRole('button', { name: 'Cancel' }).click();

  await go(page, '/threads');
  await page.getByTestId('user-chip').click();
  await page.getByTestId('profile-signout').click();
  await warning.waitFor();
  await page.getByTestId('profile-signout-yes').click();
  // The server can't be told of the sign-out, so the page names a command with the credential to
  // revoke. The device itself is signed out all the same and ends on the welcome page.
  await page.getByText(/mivora devices --revoke \S/).waitFor();
  expect(new URL(page.url()).pathname).toBe('/welcome');
});
