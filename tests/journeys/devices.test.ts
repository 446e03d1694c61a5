/*
 * Pairs, manages and revokes devices through real pages, against sample servers whose state the
 * tests read and change directly. A typical test starts one or two servers, opens a paired page,
 * acts through its keys, and then checks both the page and what the servers hold or were asked.
 * Where a relay takes part, its address has to be in a page's local storage before that page
 * starts pairing. With two servers, the tests compare the requests or tokens of both, which shows
 * that an action reached the right one and left the other alone.
 */
import { createECDH } from 'node:crypto';
import { expect, test, vi } from 'vitest';
import { otherShape } from '../server/habits/shape';
import { sampleServer } from '../server/samples';
import { pairing } from '../server/subjects/account/pairing';
import { relay } from '../server/subjects/account/relay';
import { shellSignins } from '../server/subjects/account/shellSignins';
import { bridges, sampleBridge } from '../server/subjects/bridges/bridges';
import { devices } from '../server/subjects/devices/devices';
import { go, openApp, openPaired, type Page, pairingPath, ready, startForTest, startServer } from './driver';

// These journeys drive two browsers and wait for each one's polls.
vi.setConfig({ testTimeout: 60_000 });

/**
 * For waits that depend on another browser or on a series of requests. At 15 s, a few of them
 * still fit into a test's 60 s.
 */
const patience = { timeout: 15_000 };
/**
 * The exact match matters: "Pair" would otherwise also find "Pair a device" and "Pair as guest".
 */
const key = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
/** Opens a path within the app, so that the page's code keeps running. */
const navigate = (page: Page, path: string) =>
  page.evaluate((path) => {
    // `pushState` fires no event of its own, so the app learns of the new path only from the
    // `popstate` sent after it.
    history.pushState(null, '', path);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
/** Presses "Pair" once it stands still: a click that had to wait would scroll it away first. */
const letIn = (page: Page) =>
  page.locator('.grant-keys:not([aria-disabled])').getByRole('button', { name: 'Pair', exact: true }).click();
const isHome = (url: URL) => url.pathname === '/';
/**
 * Both storages as one string, so that a test can look for a token, code or name without knowing
 * which entry would hold it.
 */
const stored = (page: Page) => page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }]));
const store = (page: Page, name: string, value: string) =>
  page.evaluate((entry) => localStorage.setItem(entry.name, entry.value), { name, value });

test('a second browser pairs with a code that the first made, and is out once it is revoked', async () => {
  const server = await startServer();
  const page = await openPaired(server, '/settings/devices');
  await key(page, 'Pair a device').click();
  await key(page, 'Get a code').click();
  await page.getByText('Give the new device a name first.').waitFor();
  await page.getByPlaceholder('e.g. Tablet').fill('Tablet');
  await key(page, 'Get a code').click();
  const code = await page.getByTestId('minted-code').innerText();
  expect(await stored(page)).not.toContain(code);

  // Opening the link behind the QR code takes the place of scanning it.
  const tablet = await openApp((await page.locator('[data-qr]').getAttribute('data-qr')) ?? '');
  await tablet.waitForURL(isHome);
  await page.getByText('Tablet is paired.').waitFor(patience);
  await go(tablet, '/settings/devices');
  await tablet.getByText('This device can’t pair other devices.').waitFor();

  await key(page, 'Revoke').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Revoke' }).click();
  await page.getByText('Tablet is revoked.').waitFor();
  // Not awaited yet: the listening has to begin before the reload, or the 401 could arrive
  // unnoticed.
  const refused = tablet.waitForResponse((answer) => answer.url().endsWith('/devices') && answer.status() === 401);
  await tablet.reload();
  await refused;
});

test('a second browser asks to join, and the first lets it in as a guest through its link', async () => {
  const [server, relay] = [await startServer(), await startServer([], { name: 'Relay' })];
  server.state(pairing).acceptsRequests = true;
  // Drops the first start request only. One lost request must not end the attempt, since a link
  // still has to appear below.
  relay.faults.push({ path: '/api/pair/start', times: 1, do: 'drop' });
  const page = await openPaired(server, '/settings/devices');
  const asking = await openApp(`/pairing?server=${server.base}`);
  await store(asking, 'mivora.relayBase', relay.base);
  await asking.getByTestId('pair-from-phone').click();
  const link = (await asking.locator('[data-qr]').getAttribute('data-qr')) ?? '';
  await page.getByTestId('pair-approve').waitFor(patience);

  await go(page, link);
  await page.getByLabel('Let in').selectOption('hour');
  await key(page, 'Pair as guest').click();
  await page.getByText('is paired as a guest.').waitFor();
  await asking.waitForURL(isHome, patience);
  // The page's own device comes first in the list, so the guest is at index 1. Being let in for an
  // hour, it must have an expiry.
  expect(server.state(devices).devices[1]).toMatchObject({ role: 'guest', expires_at: expect.any(Number) });
  // The address still holds the link of the request, so the reload opens an answered request a
  // second time.
  await page.reload();
  await page.getByText('This request was already answered.').waitFor();
});

test('a relay that swaps a TV’s key gets nothing, and without the key in the link, both screens show its signs', async () => {
  const [server, relayServer] = [await startServer(), await startServer([], { name: 'Relay' })];
  const [page, tv] = [await openPaired(server), await openApp('/pairing')];
  for (const one of [page, tv]) await store(one, 'mivora.relayBase', relayServer.base);
  await tv.getByTestId('pair-from-phone').click();
  const link = (await tv.locator('[data-qr]').getAttribute('data-qr')) ?? '';
  const signs = await tv.locator('.key-signs strong').innerText();
  const scan = async (text: string) => {
    // The function runs in the page and can't see the test's variables, so the text is passed in
    // as an argument.
    await page.evaluate((text) => Object.assign(window, { __fakeScan: async () => ({ text }) }), text);
    await key(page, 'Scan the TV’s QR code').click();
  };
  // Runs before the page's own scripts on each later load, so a scanner is already in place when
  // `go` loads the settings. `scan` then replaces it with one that returns a text.
  await page.addInitScript(() => Object.assign(window, { __fakeScan: () => {} }));
  await go(page, '/settings/devices');
  await key(page, 'Pair a device').click();

  // This is the relay's own record, so changing its `pub` changes what the relay hands out.
  const request = relayServer.state(relay).find({ code: 'B4XN71' });
  const { pub } = request;
  // A well-formed public key from another pair on the same curve. Its form gives the page no
  // reason to refuse it; only the comparison with the key in the link does.
  request.pub = createECDH('prime256v1').generateKeys('base64');
  await scan(link);
  await page.getByText('isn’t the one in this QR code').waitFor();
  // The refusal must come before anything is sent: the relay has seen no PUT for this request.
  expect(relayServer.seen('/api/pair/relayed-1', 'PUT')).toEqual([]);

  request.pub = pub;
  // Cuts off the link from its # on, and the key with it. The page then has nothing to compare by
  // itself, and must show the same signs as the TV for the user to compare.
  await scan(link.replace(/#.*/, ''));
  await page.locator('.key-signs').getByText(signs).waitFor();
  await letIn(page);
  await tv.waitForURL(isHome, patience);
});

test('a TV is paired from a link that opens while the page is there, and is looked up once', async () => {
  const [server, relay] = [await startServer(), await startServer([], { name: 'Relay' })];
  const [page, tv] = [await openPaired(server, '/settings/devices'), await openApp('/pairing')];
  for (const one of [page, tv]) await store(one, 'mivora.relayBase', relay.base);
  await tv.getByTestId('pair-from-phone').click();
  const code = await tv.getByTestId('pair-ask-code').innerText();

  // The devices page has to be up before the link opens, as this test is about a link that reaches
  // a running page.
  await page.getByTestId('pair-requests').waitFor();
  // The code is put in lower case on purpose: b4xn71 in the link must be looked up as B4XN71, and
  // just once, as the list of searches below shows.
  await navigate(page, `/settings/devices?pairtv=${code.toLowerCase()}`);
  await letIn(page);
  await tv.waitForURL(isHome, patience);
  expect(relay.seen('/api/pair/find').map(({ query }) => String(new URLSearchParams(query)))).toEqual(['code=B4XN71']);
  // The code last used to pair at the server. The relay passes the pairing on, but none of the
  // request bodies it received may contain this code in plain text.
  const minted = server.seen('/pair').at(-1)?.body.code;
  expect(JSON.stringify(relay.requests.map(({ body }) => body))).not.toContain(minted);
  expect(server.state(devices).devices).toHaveLength(2);
  // The parameter has to leave the address, or a reload would open the same request again.
  expect(page.url()).not.toContain('pairtv');
});

test('a code is found in either box, whether its device has asked the relay or the server', async () => {
  const [server, relay] = [await startServer(), await startServer([], { name: 'Relay' })];
  const [page, tv] = [await openPaired(server, '/settings/devices'), await openApp('/pairing')];
  for (const one of [page, tv]) await store(one, 'mivora.relayBase', relay.base);
  await tv.getByTestId('pair-from-phone').click();
  const box = page.getByLabel('Code shown on the new device');
  await box.fill(await tv.getByTestId('pair-ask-code').innerText());
  // The second Enter finds no key.
  for (const _ of [1, 2]) await page.keyboard.press('Enter');
  await letIn(page);
  await tv.waitForURL(isHome, patience);
  await key(page, 'Close').click();

  // Added at the server directly, so the relay knows nothing of this request and the same box has
  // to find it there.
  const request = server.state(pairing).addRequest({ name: 'Tablet' });
  await key(page, 'Pair a device').click();
  await box.fill(request.code);
  await key(page, 'Find').click();
  await letIn(page);
  await page.getByText('Tablet is paired.').waitFor();
  await key(page, 'Pair another').click();
  await box.waitFor();
  // The page's own device, the TV and the tablet.
  expect(server.state(devices).devices).toHaveLength(3);
});

/** Paired with two servers: A is current and has no device limits, and the settings show B. */
async function manageSecondServer() {
  const [a, b] = [await startServer(), await startServer([], { name: 'Boathouse', code: 'BOAT5678' })];
  a.features.device_limits = false;
  const page = await openPaired(a, '/', { others: [b] });
  await store(page, 'mivora.chat.settingsServer', b.base);
  // Forgets what opening the page has asked, so that `seen` holds only requests from the test's
  // own steps.
  [a.requests, b.requests] = [[], []];
  return { a, b, page };
}

test('each server’s lapsed sign-in has a banner, which leads to the sign-in on that server', async () => {
  const { a, b, page } = await manageSecondServer();
  for (const server of [a, b]) {
    server.state(bridges).bridges = [sampleBridge('whatsapp', 'WhatsApp', { ada: 'LOGGED_OUT' })];
  }
  // Counts the sign-ins begun on each server, A first. Pressing A's banner must give [1, 0] and
  // then B's [1, 1]; a sign-in on the wrong server would change the other number.
  const logins = () => [a, b].map((server) => server.state(bridges).logins.length);
  for (const [name, begun] of [
    ['Workbench', [1, 0]],
    ['Boathouse', [1, 1]],
  ] as const) {
    await go(page, '/messages');
    await page.getByTestId('bridge-banner').getByText(`WhatsApp · ${name}`).click();
    await page.getByLabel('The code to scan').waitFor();
    expect(logins()).toEqual(begun);
  }
});

test('the page manages the settings server, with that server’s limits, until this device revokes itself there', async () => {
  const { a, b, page } = await manageSecondServer();
  await go(page, '/settings/devices?device=device-1');
  await page.getByText('None right now.').waitFor();
  // Takes the token of the first request for a path from each server that got one. A result of
  // [b.token] therefore says two things: B was asked with its own token, and A wasn't asked at
  // all.
  const asked = (path: string) => [a, b].flatMap((server) => server.seen(path).slice(0, 1)).map(({ bearer }) => bearer);
  expect(['/devices', '/pair/pending'].map(asked)).toEqual([[b.token], [b.token]]);
  // A has its device limits turned off, so the rules are fetched only if the page goes by B's
  // features.
  await expect.poll(() => b.seen('/device/rules').length).toBe(1);
  expect(await stored(page)).toContain('mivora.chat.settingsServer');

  await key(page, 'Pair a device').click();
  await page.getByLabel('Let in').waitFor();
  await key(page, 'Revoke').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Revoke' }).click();
  await page.waitForURL((url) => url.pathname === '/settings');
  // Revoking this device on B must remove B's token alone; the pairing with A stays.
  expect(await stored(page)).not.toContain(b.token);
  expect(await stored(page)).toContain(a.token);
});

test('when another tab switches servers, renaming and revoking this device still concern the page’s', async () => {
  const [a, b] = [await startServer(), await startServer([], { name: 'Boathouse', code: 'BOAT5678' })];
  const page = await openPaired(b, '/settings/devices?device=device-1');
  await key(page, 'Rename').click();
  // A tab of the same context shares the local storage with the page, so pairing there changes
  // what is stored while the rename is still open.
  const tab = await page.context().newPage();
  await go(tab, pairingPath(a));
  await key(tab, 'Pair').click();
  await tab.waitForURL(isHome);
  await page.getByLabel('New name').fill('Old phone');
  await key(page, 'Save').click();
  await expect.poll(() => stored(page)).toContain('Old phone');

  await key(page, 'Revoke').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Revoke' }).click();
  await page.waitForURL((url) => url.pathname === '/settings');
  expect(await stored(page)).toContain(a.token);
  // The new name has to go along with the token, so that nothing of the revoked pairing stays
  // behind.
  expect(await stored(page)).not.toMatch(new RegExp(`${b.token}|Old phone`));
});

test('the page keeps its server when another tab chooses another one for the settings', async () => {
  const { a, b, page } = await manageSecondServer();
  const other = await page.context().newPage();
  await go(other, '/');
  await store(other, 'mivora.chat.settingsServer', '');
  await go(page, '/settings/devices');
  await key(page, 'Pair a device').click();
  await page.getByPlaceholder('e.g. Tablet').fill('Tablet');
  // Changes the shared choice beneath a form that is already open. The code must still be made on
  // A, where the page began, hence the counts [1, 0].
  await store(other, 'mivora.chat.settingsServer', b.base);
  await key(page, 'Get a code').click();
  await page.getByTestId('minted-code').waitFor();
  expect([a, b].map((server) => server.seen('/devices/code').length)).toEqual([1, 0]);
});

test('a bulk change whose page was left, and a sign-in’s cancellation, reach the settings server', async () => {
  const { a, b, page } = await manageSecondServer();
  // With the page's own device, these five make the six that the bulk change applies to.
  for (const name of 'ABCDE') b.state(devices).add({ name });
  b.state(bridges).bridges = [sampleBridge('signal', 'Signal', {})];

  await go(page, '/settings/devices');
  await key(page, 'Select several').click();
  await key(page, 'Select all').click();
  expect(await key(page, 'Choose a role').isDisabled()).toBe(true);
  await page.getByLabel('Change').selectOption('pause');
  // Keeps the answers back until `release` is called, so the change is still under way when the
  // page is left. Waiting for the page to be detached makes sure that it is gone by then; all six
  // requests must reach B nevertheless.
  const release = b.hold('/devices/pause');
  await key(page, 'Apply to 6 devices').click();
  await navigate(page, '/chats');
  await page.getByTestId('devices-page').waitFor({ state: 'detached' });
  release();
  await expect.poll(() => [a, b].map((server) => server.seen('/devices/pause').length), patience).toEqual([0, 6]);

  await go(page, '/settings/bridges');
  await key(page, 'Sign in').click();
  await page.getByLabel('The code to scan').waitFor();
  await key(page, 'Cancel').click();
  await expect.poll(() => b.state(bridges).logins[0]?.answer.status, patience).toBe('cancelled');
});

test('with the keyboard, each change in an open device row leaves the focus where the next one is made', async () => {
  const server = await startServer();
  devices.samples?.(server.state(devices), server);
  const page = await openPaired(server, '/settings/devices');
  await page.getByRole('button', { name: /^Mats’s phone/ }).press('Enter');
  const harbour = page.getByRole('checkbox', { name: 'Harbour' });
  // Focused once, before the loop: the second Space unticks the box only if the focus has stayed
  // on it after the first change.
  await harbour.focus();
  for (const ticked of [true, false]) {
    await page.keyboard.press('Space');
    await expect.poll(() => harbour.isChecked()).toBe(ticked);
    // Waits for a box that isn't disabled, as a Space pressed too early might change nothing.
    await page.locator('.ui-check:not([aria-disabled])').last().waitFor();
  }

  const focused = () => page.evaluate(() => document.activeElement?.textContent);
  await key(page, 'Rename').press('Enter');
  await page.keyboard.type('Mats’s tablet');
  await page.keyboard.press('Enter');
  await expect.poll(focused).toBe('Rename');
  await key(page, 'Revoke').press('Enter');
  // Escape leaves the confirmation without revoking, and the focus must return to the key that
  // opened it.
  await page.keyboard.press('Escape');
  await expect.poll(focused).toBe('Revoke');
  await key(page, 'Select several').press('Enter');
  await key(page, 'Select all').press('Escape');
  await expect.poll(focused).toBe('Select several');
});

test('the view lives in the URL, folds outlive a reload, a refused change rolls back, and several change at once', async () => {
  const server = await startServer();
  const tv = server.state(devices).add({ name: 'Big TV', kind: 'tv' });
  const page = await openPaired(server, '/settings/devices?sort=name&role=owner');
  await page.getByRole('button', { name: /^Sort:/ }).click();
  // "Last seen" is the default order, so choosing it removes `sort` from the address, while the
  // role filter stays.
  await page.getByRole('menuitemradio', { name: 'Last seen' }).click();
  await page.waitForURL((url) => url.search === '?role=owner');

  // Folds the group of TVs. After the reload it must still be folded, which is why the next click
  // looks for `expanded: false`.
  await key(page, 'TV 1').click();
  await page.reload();
  await page.getByRole('button', { name: 'TV 1', expanded: false }).click();
  await page.getByText('Big TV').click();
  // Fails one request only. The switch has to return to its old position, and the alert tells why.
  server.faults.push({ path: '/devices/pause', times: 1, do: 500 });
  const pause = page.getByRole('switch', { name: /^Pause/ });
  await pause.click();
  await page.getByRole('alert').waitFor();
  expect(await pause.isChecked()).toBe(false);

  await key(page, 'Select several').click();
  await key(page, 'Select all').click();
  await page.getByLabel('To', { exact: true }).selectOption('guest');
  await key(page, 'Apply to 2 devices').click();
  // The selection includes the page's own phone, which can't give up its admin role. Its refusal
  // must not stop the TV's change, so one of two succeeds.
  await page.getByText('1 of 2 done. Phone: A device can’t take its own admin role away.').waitFor();
  expect(tv.role).toBe('guest');
});

test('a server that numbers its devices and requests gets its own ids back', async () => {
  const server = await startForTest(sampleServer({ shape: otherShape() }));
  const page = await openPaired(server, '/settings/devices');
  await page.getByRole('button', { name: /^Living-room TV/ }).click();
  await page.getByRole('checkbox', { name: 'All paired devices' }).uncheck();
  await page.getByRole('checkbox', { name: 'Kitchen tablet' }).check();
  // The page may work with ids of its own form, but the choice must arrive as the server's id for
  // the tablet.
  await expect.poll(() => server.state(devices).find('tv').pause_for).toEqual(['kitchen']);
  await key(page, 'Pair as guest').click();
  await page.getByText('Bedroom TV is paired as a guest.').waitFor();

  await navigate(page, '/');
  const approve = key(page, 'Approve').first();
  await ready(approve);
  await approve.click();
  await page.getByText('Approved: the sign-in page').waitFor();
  expect(server.state(shellSignins).pending).toEqual([]);
});
