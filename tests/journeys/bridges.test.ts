/*
 * Walks through the settings for bridges in a browser, against a sample server whose state the
 * tests read and change directly. The first two tests cover signing in and out through the server,
 * by a scanned code, a phone number and pasted cookies. The last two put a fake companion into the
 * page before its scripts run, so that the page believes it is on a phone with chats of its own.
 * Several checks count logins or requests since the start of the test, so an added step would
 * shift their numbers.
 */
import { expect, test } from 'vitest';
import { bridges, sampleBridge } from '../server/subjects/bridges/bridges';
import { go, openPaired, type Page, startServer } from './driver';

/**
 * The name must match exactly, or “Restore” would also find “Restore from a backup…”.
 */
const key = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/**
 * Both storages are spread into plain objects and joined as one string, so that a single pattern
 * can search keys and values alike.
 */
const stored = (page: Page) => page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]));
/**
 * Compares the path alone, so a query such as “?signin=whatsapp” does not matter.
 */
const isAt = (path: string) => (url: URL) => url.pathname === path;

test('a banner’s sign-in returns to the list: without a note when cancelled, with one when it worked', async () => {
  const server = await startServer();
  const state = server.state(bridges);
  state.bridges = [sampleBridge('whatsapp', 'WhatsApp', { ada: 'LOGGED_OUT' })];
  const page = await openPaired(server, '/messages');
  const press = async () => {
    await page
      .getByTestId('bridge-banner')
      .getByText(/WhatsApp/)
      .click();
    await page.getByLabel('The code to scan').waitFor();
  };
  await press();
  // One that is left without a word gives way to the next.
  await go(page, '/messages');
  await press();
  // Login records stay in the list after they end. The second press has ended the first login and
  // begun another, hence two entries.
  await expect.poll(() => state.logins.map(({ answer }) => answer.status)).toEqual(['cancelled', 'waiting']);
  await key(page, 'Cancel').click();
  await page.waitForURL(isAt('/messages'));
  await expect.poll(() => state.logins.map(({ answer }) => answer.status)).toEqual(['cancelled', 'cancelled']);

  await press();
  // Index 2 is the third login, as the two cancelled ones keep their places. The server moves it
  // on by itself, as if the code had been scanned.
  state.logins[2]?.advance();
  await page.getByText('Signed in to WhatsApp.').waitFor();
  expect([new URL(page.url()).pathname, state.logins.length]).toEqual(['/messages', 3]);

  // Neither Back, a link nor the next start begins another one, even from a route that an older version has stored.
  await page.goForward();
  // Forward leads to the bridges page that the sign-in has just left. That visit must not start a
  // login, which the count of 3 at the end confirms.
  await page.getByTestId('bridges-page').waitFor();
  await go(page, '/settings/bridges?signin=whatsapp&from=messages');
  await page.getByTestId('bridge-card').waitFor();
  // The page takes the request to sign in out of its address, so a reload or a stored route cannot
  // repeat it.
  expect(new URL(page.url()).search).toBe('');
  await page.evaluate(() =>
    localStorage.setItem('mivora.lastRoute', '/settings/bridges?signin=whatsapp&from=messages'),
  );
  await go(page, '/');
  await page.getByTestId('user-chip').waitFor();
  // The stored route is not followed, and there are still the three logins from the banner.
  expect([new URL(page.url()).pathname, state.logins.length]).toEqual(['/', 3]);
});

test('signs in by phone number and by pasted cookies, keeps none of it, and signs out', async () => {
  const server = await startServer();
  server.state(bridges).bridges = [sampleBridge('chat', 'Chat', {}, ['phone', 'cookies'])];
  const page = await openPaired(server, '/settings/bridges');
  await key(page, 'Sign in with Phone number').click();
  // Continue is pressed with the field still empty, which must bring up a hint.
  await key(page, 'Continue').click();
  await page.getByText('Fill this in').waitFor();
  // One helper serves each step of both ways to sign in, since a step is known by its field's
  // label.
  const answer = async (label: string, text: string) => {
    await page.getByLabel(label).fill(text);
    await key(page, 'Continue').click();
  };
  await answer('Phone number', '+44 7700 900123');
  await answer('Code', '000000');
  await page.getByText('That code is wrong.').waitFor();
  // A wrong code does not end the login: the same field takes the next try.
  await answer('Code', '123456');
  await page.getByText('Signed in to Chat.').waitFor();

  await page.getByRole('button', { name: /^Website/ }).click();
  await answer('The cookies', 'user=ada');
  await page.getByText('Still missing: session').waitFor();
  // A whole header line is pasted here. Its “Cookie:” prefix and the unrequested “other” are
  // dropped, which leaves user and session.
  await answer('The cookies', 'Cookie: user=ada; session=s3cret; other=1');
  // Two sign-ins have worked by now, and index 1 picks the second key. It only opens a dialog,
  // where the sign-out is confirmed further down.
  await key(page, 'Sign out').nth(1).click();
  // The first step sent for the second login already holds both values, so the incomplete paste
  // was turned down on the page and never reached the server.
  expect(server.seen('/bridges/chat/login/login-2/step')[0]?.body.values).toEqual({ user: 'ada', session: 's3cret' });
  expect(await stored(page)).not.toMatch(/s3cret|7700900123/);
  await page.getByRole('alertdialog').getByRole('button', { name: 'Sign out' }).click();
  await page.getByText('Signed Ada out.').waitFor();
});

/** A companion with one WhatsApp account, whose recovery code is "right". It gives no status after a restore. */
function installCompanion() {
  // Playwright sends this function to the browser as source text, so it can use nothing from
  // outside its own body. It runs again for each document, which resets these variables.
  const backup = { enabled: false, has_key: true };
  // Shared by two methods: restoreBackup sets it, and from then on backupStatus fails.
  let restored = false;
  const capabilities = { mute: 'both', pin: 'to_network', archive: 'from_network', mark_unread: 'none', read: 'both' };
  const methods = {
    state: () => ({ installed: true, granted: true, version: 7 }),
    status: () => ({
      network: 'whatsapp',
      networks: [{ id: 'whatsapp', name: 'WhatsApp', capabilities }],
      logins: [{ id: 'ada', remote_name: 'Ada', state: { state_event: 'CONNECTED' } }],
    }),
    // Two failed changes to the same chat, unmute and then mute. The page is expected to name just
    // the mute.
    lastApplied: () => ({ pushed: ['unmute', 'mute'].map((what) => ({ chat: 'local:whatsapp:1', what, ok: false })) }),
    backupStatus() {
      if (restored) {
        // The flag tells the test that the page has asked for the status after the restore and got
        // an error.
        Object.assign(globalThis, { isStatusMissed: true });
        throw new Error('gone');
      }
      // A copy, so that a later change by setBackupEnabled does not alter an answer the page
      // already holds.
      return { ...backup };
    },
    setBackupEnabled: ({ on }: { on: boolean }) => Object.assign(backup, { enabled: on }),
    restoreBackup({ code }: { code: string }) {
      restored = code === 'right';
      return { ok: restored, reason: 'wrong code', networks: ['meta'] };
    },
    matrixStatus: () => ({ ok: true, signed_in: false }),
    matrixSignIn: () => ({ ok: false, reason: 'bad_password' }),
  };
  // The async wrapper turns each result into a promise, and the error thrown in backupStatus into
  // a rejection, as with a real call to a plugin.
  const asPlugin = Object.entries(methods).map(([name, method]) => [name, async (request: never) => method(request)]);
  Object.assign(globalThis, { __fakePhoneBridges: Object.fromEntries(asPlugin) });
}

test('an app is suggested only once the server has said who is signed in', async () => {
  const server = await startServer();
  server.state(bridges).bridges = [
    sampleBridge('telegram', 'Telegram', { ada: 'CONNECTED' }),
    sampleBridge('signal', 'Signal', {}),
  ];
  const page = await openPaired(server);
  await page.addInitScript(installCompanion);
  await page.addInitScript(() => {
    const networks = [{ id: 'telegram', name: 'Telegram' }];
    // Replaces two methods of the object that installCompanion makes, so that object has to exist
    // by now. Both apps are installed on the phone, but no account is signed in there.
    Object.assign((globalThis as unknown as { __fakePhoneBridges: object }).__fakePhoneBridges, {
      providerApps: async () => ({ installed: ['org.telegram.messenger', 'org.thoughtcrime.securesms'] }),
      status: async () => ({ networks, logins: [] }),
    });
  });
  // Held before the page opens, so that the page knows the installed apps while the server's
  // accounts are still unknown.
  const release = server.hold('/bridges');
  await go(page, '/settings/bridges');
  await page.getByText('What leaves this phone').waitFor();
  const suggestions = page.getByTestId('bridge-suggestions');
  // The wait above shows that the page has been drawn, so a count of 0 means that suggestions are
  // held back, not that they are late.
  expect(await suggestions.count()).toBe(0);
  release();
  await suggestions.getByText('Through Signal on your server').waitFor();
  // Telegram is installed too, but the server reports Ada as connected there, so Signal alone is
  // left.
  expect(await suggestions.getByRole('listitem').count()).toBe(1);
});

test('the phone’s own chats: what leaves the phone, the backup’s target, and restoring', async () => {
  const server = await startServer();
  server.answers['GET /local/backups'] = { backups: [{ id: 'b1', device_name: 'Old phone', created: 1e9, size: 7e6 }] };
  const page = await openPaired(server);
  await page.addInitScript(installCompanion);
  await go(page, '/settings/bridges');
  await page.getByText('Not changed on the network: WhatsApp: mute.').waitFor();

  await page.getByRole('radio', { name: 'Encrypted copy' }).click();
  await page.getByRole('spinbutton').first().fill('400');
  await page.keyboard.press('Enter');
  await page.getByRole('radio', { name: 'My server' }).click();
  await key(page, 'Back up now').waitFor();
  const saved = server.seen('/local/settings', 'POST').map(({ body }) => body);
  // The arrays must have the same length, so exactly these three settings were saved, in this
  // order. The 400 days typed above became 365.
  expect(saved).toMatchObject([{ leaves_phone: 'encrypted' }, { history_days: 365 }, { backup: 'server' }]);

  const password = page.getByTestId('matrix-copy').getByLabel('Password');
  await password.fill('hunter2');
  await password.press('Enter');
  await page.getByText('Matrix: the password is wrong').waitFor();
  // A refused password does not stay in the field.
  expect(await password.inputValue()).toBe('');

  await key(page, 'Restore from a backup…').click();
  await page.getByText(/^Old phone/).click();
  // The wrong code comes first, to show that the same panel takes another try. The network “meta”
  // from the companion's answer appears as Messenger.
  for (const [code, outcome] of [
    ['hunter3', 'Not restored: wrong code.'],
    ['right', ': Messenger.'],
  ] as const) {
    await page.getByLabel('Recovery code').fill(code);
    await key(page, 'Restore').click();
    await page.getByTestId('phone-restore').getByText(outcome).waitFor();
  }
  await page.waitForFunction('window.isStatusMissed');
  // The failed status must not take either panel away, nor the result of the restore, which is
  // awaited again below.
  for (const panel of ['phone-backup', 'phone-restore']) expect(await page.getByTestId(panel).count()).toBe(1);
  await page.getByTestId('phone-restore').getByText(': Messenger.').waitFor();
  // “hunter” is the start of both the password and the wrong recovery code, so one search covers
  // the two, in the storages and in the bodies of all requests to the server.
  expect((await stored(page)) + JSON.stringify(server.requests.map(({ body }) => body))).not.toContain('hunter');
});
