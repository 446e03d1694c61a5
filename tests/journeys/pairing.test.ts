/*
 * Covers the ways in which a device gets its credentials: a link with a code, an account at a
 * sign-in provider, and approval from another device, directly or through a relay. The tests act
 * in a real page and then look at the requests that the servers recorded, since what must not be
 * sent matters as much as what must. Approval is given by changing the server's state while the
 * page polls. The last tests turn to what the device stores: blocked storage, full storage, and
 * signing out with two tabs open.
 */
import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import type { StandIn } from '../server/StandIn';
import { fakeSignInProvider, signInAccount } from '../server/signInProvider';
import { pairing } from '../server/subjects/account/pairing';
import { relay } from '../server/subjects/account/relay';
import { go, openApp, openPaired, type Page, pairingPath, startServer, threadPath } from './driver';

const pairCalls = (server: { seen(path: string): unknown[] }) => server.seen('/pair').length;

test('a link pairs a new device at once, and a paired one only when the user says so', async () => {
  const server = await startServer();
  const page = await openPaired(server);
  // A device without a pairing sends the code at once, without a tap.
  expect(pairCalls(server)).toBe(1);

  const other = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  await go(page, pairingPath(other));
  await page.getByText('Check the address, then tap Pair.').waitFor();
  // For a device that is already paired, opening the link alone must send nothing to the new
  // server.
  expect(pairCalls(other)).toBe(0);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.poll(() => pairCalls(other)).toBe(1);
});

test('a wrong code says so and keeps what was typed', async () => {
  const server = await startServer();
  const page = await openApp(pairingPath({ base: server.base, code: 'WRONG999' }));
  await page.getByRole('alert').waitFor();
  expect(await page.getByTestId('pair-code').inputValue()).toBe('WRONG999');
});

test.each([844, 500])('what came of a wrong code doesn’t cover its field in a window %i px high', async (height) => {
  const server = await startServer();
  const page = await openApp('/pairing', { viewport: { width: 390, height } });
  await page.getByLabel('Server address').fill(server.base);
  const code = page.getByTestId('pair-code');
  await code.pressSequentially('WRONG999');
  await code.press('Enter');
  await page.getByRole('alert').waitFor();
  // Looks 1 px inside the upper and the lower edge for what lies on top there. With a top of 100
  // and a bottom of 144 it tests the heights 101 and 143. A point outside the window gives null,
  // so a field that has scrolled out of view fails as well.
  const isWhole = (box: Element) => {
    const { left, top, bottom } = box.getBoundingClientRect();
    return [top + 1, bottom - 1].every((y) => document.elementFromPoint(left + 30, y) === box);
  };
  await expect.poll(() => code.evaluate(isWhole)).toBe(true);
});

test('a public server is not contacted over plain http', async () => {
  const page = await openApp();
  const asked: string[] = [];
  // The listener is added before the address is used, so that no early request is missed.
  page.on('request', (request) => new URL(request.url()).hostname === 'example.com' && asked.push(request.url()));
  await go(page, pairingPath({ base: 'http://example.com:8781', code: 'ABCD1234' }));
  await page.getByRole('alert').waitFor();
  // A typed address is normally asked for its sign-in methods after a short delay.
  await page.getByLabel('Server address').fill('http://example.com:8782');
  // The check below is for something that doesn't happen, so it needs to give a delayed request
  // the time to show.
  await page.waitForTimeout(1_000);
  expect(asked).toEqual([]);
});

const waitForHome = (page: Page) => page.waitForURL((url) => url.pathname === '/');

/** Signs in with an account, from the pairing page through the provider and back. */
async function signIn(needsApproval = false) {
  const server = await startServer();
  Object.assign(server.state(pairing), { accounts: [signInAccount], needsApproval });
  const page = await openApp('/pairing');
  // The provider must be faked before the sign-in begins, as the page is sent there by the click
  // below.
  const asked = await fakeSignInProvider(page.context());
  await page.getByLabel('Server address').fill(server.base);
  await page.getByTestId('account-sign-in').click();
  // The wait starts before the click and is awaited only at the end. Started afterwards, it could
  // miss the redirect.
  const returned = page.waitForRequest(/auth_code=/);
  await page.getByRole('link', { name: 'Agree' }).click();
  return { server, page, asked, returned: await returned };
}

test('signing in pairs a device, and the provider’s redirect works only once', async () => {
  const { server, page, asked, returned } = await signIn();
  await waitForHome(page);
  // Only the POST carries the verifier; other requests to the same path are passed over.
  const [enrolled] = server.seen('/enrol').filter(({ method }) => method === 'POST');
  const verifier = createHash('sha256').update(String(enrolled?.body.code_verifier));
  // With PKCE, the challenge is the SHA-256 of the verifier in base64url. The provider saw the
  // challenge at the start and the server gets the verifier at the end, so a match ties both to
  // one sign-in.
  expect(verifier.digest('base64url')).toBe(asked[0]?.get('code_challenge'));

  // Opens the same return address a second time, after its sign-in has been completed.
  await page.goto(returned.url());
  await page.getByText('That sign-in wasn’t started on this device').waitFor();
});

test('a link to sign in waits for a tap, and names who gets the sign-in', async () => {
  const server = await startServer();
  server.state(pairing).accounts = [signInAccount];
  const page = await openApp('/welcome');
  const asked = await fakeSignInProvider(page.context());
  await go(page, `/pairing?signin=1&server=${server.base}`);
  const hosts = page.getByTestId('linked-sign-in');
  await hosts
    .getByText(`Signs you in to ${new URL(server.base).host}. Your account’s sign-in opens at id.test`)
    .waitFor();
  // Before the tap the provider has been asked nothing and the server has received no POST. Reads
  // are allowed, since the page needs them to learn the sign-in methods.
  expect([asked, server.requests.filter(({ method }) => method === 'POST')]).toEqual([[], []]);
  await hosts.getByRole('button').click();
  await page.getByRole('link', { name: 'Agree' }).click();
  await waitForHome(page);
});

/** Approves every request, as another device or an administrator would. */
const approveAll = (server: StandIn) => {
  for (const request of server.state(pairing).requests) request.status = 'approved';
};

/** Approves the device while the page polls, then reloads the page. */
async function approveAndReload(page: Page, { seen }: StandIn, pollPath: string, approve: () => void) {
  // The first poll shows that the request exists, so there is something to approve. After the
  // reload the page has to pick up the waiting request from what it stored. As “seen” is taken out
  // of the server here, it has to work without its object.
  await expect.poll(() => seen(pollPath).length).toBe(1);
  approve();
  await page.reload();
  await waitForHome(page);
}

test('an account waits for an administrator', async () => {
  const { server, page } = await signIn(true);
  await approveAndReload(page, server, '/enrol/wait', () => approveAll(server));
});

test('an account that an administrator declines is told so, and nothing else', async () => {
  const { server, page } = await signIn(true);
  await page.getByTestId('join-waiting').waitFor();
  // Leaves the app, so that the page which is still waiting can't use up the refusals meant for
  // the next visit.
  await page.goto('about:blank');
  server.faults.push({ path: '/enrol/wait', times: 9, do: 403 });
  await go(page, '/pairing');
  await page.getByTestId('join-ended').waitFor();
  // The whole list is compared, so a second alert beside this one would fail the test.
  expect(await page.getByRole('alert').allInnerTexts()).toEqual([expect.stringContaining('Access declined')]);
});

test('a phone approves a new device through the relay, or through the server when the relay is down', async () => {
  const relayServer = await startServer([], { name: 'Relay' });
  const server = await startServer();
  // Asks for approval from a new page and returns the code it shows. The relay's address is stored
  // before the button is clicked, so that the request goes to the test's relay.
  const ask = async (path: string) => {
    const page = await openApp(path);
    await page.evaluate((base) => localStorage.setItem('mivora.relayBase', base), relayServer.base);
    await page.getByTestId('pair-from-phone').click();
    const code = await page.getByTestId('pair-ask-code').innerText();
    return { page, code };
  };
  const { page, code } = await ask('/pairing');
  const granted = { base: server.base, code: server.code, server_name: server.name };
  await approveAndReload(page, relayServer, '/api/pair/relayed-1', () =>
    relayServer.state(relay).answer(code, granted),
  );

  // The relay drops the next attempt to start, which leaves the server itself as the way to ask.
  // That server has to accept such requests, hence the line below.
  relayServer.faults.push({ path: '/api/pair/start', times: 1, do: 'drop' });
  server.state(pairing).acceptsRequests = true;
  const direct = await ask(`/pairing?server=${server.base}`);
  // The code on the screen is the one that the server holds, so the request did go there and not
  // through the relay.
  expect(direct.code).toBe(server.state(pairing).requests[0]?.code);
  await approveAndReload(direct.page, server, '/pair/wait', () => approveAll(server));
});

test('a browser that blocks storage stays paired until the page closes', async () => {
  const server = await startServer([sampleThread('Tides')]);
  const page = await openApp();
  // An init script takes effect with the next document, so it is added before the page goes to the
  // pairing link.
  await page.addInitScript(() => {
    const refuse = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError');
    };
    for (const area of ['localStorage', 'sessionStorage', 'indexedDB'])
      Object.defineProperty(window, area, { get: refuse });
  });
  await go(page, pairingPath(server));
  // The thread's title comes from the server, so seeing it shows that the pairing works without
  // any storage.
  await page.getByText('Tides').waitFor();
});

/** Runs in the page. Leaves room for a few letters at most. */
function fillStorage(): void {
  // Tries each power of two once, from 4,194,304 letters down to 1, and keeps what fits. With
  // about 3,000,000 free, the first piece fails, 2,097,152 fits, 1,048,576 fails and 524,288 fits,
  // and so on until hardly anything is left. The keys take up room as well.
  for (let size = 2 ** 22; size >= 1; size /= 2) {
    try {
      localStorage.setItem(`filler-${size}`, 'x'.repeat(size));
    } catch {
      // Try a smaller piece.
    }
  }
}

test('with a full storage, switching servers says so, and both stay paired with their own credentials', async () => {
  const far = await startServer([], { name: 'The boathouse on the lake', code: 'BOAT5678' });
  const home = await startServer([sampleThread('Tides')]);
  const page = await openPaired(far);
  await go(page, pairingPath(home));
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await waitForHome(page);
  await go(page, '/settings/device');
  // The storage is filled only after both pairings have been saved, so it is the switch that meets
  // the lack of room.
  await page.evaluate(fillStorage);
  await page.getByRole('button', { name: 'Make it this phone’s server' }).click();
  await page.getByText('This device’s storage is full').waitFor();
  // The app may start where the user was last, unless the address names a page.
  await go(page, '/threads');
  await page.getByText('Tides').waitFor();
  for (const { requests, token } of [home, far]) {
    // Requests without a credential are left out. Those that remain must all carry the token of
    // the server they went to, so neither token may have reached the other server.
    expect(new Set(requests.map(({ bearer }) => bearer).filter(Boolean))).toEqual(new Set([token]));
  }
  const stored = await page.evaluate(() => [
    localStorage['mivora.chat.device'],
    localStorage['mivora.chat.otherPairings'],
  ]);
  // The switch must lose neither pairing: home's token is in the entry for the device, and far's
  // is among the others.
  expect(stored).toEqual([expect.stringContaining(home.token), expect.stringContaining(far.token)]);
});

test('signing out clears the other tabs', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  Object.assign(server.state(pairing), { identity: { account: 'ada@example.com' } });
  server.answers['GET /me'] = { account: 'ada@example.com' };
  const page = await openPaired(server, '/threads');
  // A page from the same context shares its storage with the first, as two tabs of one browser do.
  const other = await page.context().newPage();
  await go(other, threadPath(thread));
  await other.getByText('Message 4').waitFor();
  await page.getByTestId('user-chip').click();
  await page.getByTestId('profile-signout').click();
  await page.getByTestId('profile-signout-yes').click();
  await other.getByText('Message 4').waitFor({ state: 'detached' });
  // The other tab must also let go of its stream, so that nobody follows the thread on the server
  // any more.
  await expect.poll(() => thread.followers).toBe(0);
});
