import { createHash } from 'node:crypto';
import { expect, test } from 'vitest';
import type { StandIn } from '../server/StandIn';
import { longTalk, sampleThread } from '../server/samples';
import { provideSignIn, signInAccount } from '../server/signInProvider';
import { go, openApp, openPaired, type Page, pairingPath, startServer, threadPath } from './traveller';

const asks = (server: { seen(path: string): unknown[] }) => server.seen('/pair').length;

test('a link pairs a new device at once, and a paired one only when the user says so', async () => {
  const server = await startServer();
  const page = await openPaired(server);
  expect(asks(server)).toBe(1);

  const other = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  await go(page, pairingPath(other));
  await page.getByText('Check the address, then tap Pair.').waitFor();
  expect(asks(other)).toBe(0);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.poll(() => asks(other)).toBe(1);
});

test('a wrong code says so and keeps what was typed', async () => {
  const server = await startServer();
  const page = await openApp(pairingPath({ base: server.base, code: 'WRONG999' }));
  await page.getByRole('alert').waitFor();
  expect(await page.getByTestId('pair-code').inputValue()).toBe('WRONG999');
});

test('a public server is not asked over plain http', async () => {
  const page = await openApp();
  const asked: string[] = [];
  page.on('request', (request) => new URL(request.url()).hostname === 'example.com' && asked.push(request.url()));
  await go(page, pairingPath({ base: 'http://example.com:8781', code: 'ABCD1234' }));
  await page.getByRole('alert').waitFor();
  // Typed by hand, an address is asked a moment later what ways in it has.
  await page.getByLabel('Server address').fill('http://example.com:8782');
  await page.waitForTimeout(1_000);
  expect(asked).toEqual([]);
});

const isIn = (page: Page) => page.waitForURL((url) => url.pathname === '/');

/** Signs in with an account, from the pairing page through the provider and back. */
async function signIn(asksAdministrator = false) {
  const server = await startServer();
  Object.assign(server.door, { accounts: [signInAccount], asksAdministrator });
  const page = await openApp('/pairing');
  const asked = await provideSignIn(page.context());
  await page.getByLabel('Server address').fill(server.base);
  await page.getByTestId('account-sign-in').click();
  const returned = page.waitForRequest(/auth_code=/);
  await page.getByRole('link', { name: 'Agree' }).click();
  return { server, page, asked, returned: await returned };
}

test('an account lets a device in, and what its provider sent back is good for one use', async () => {
  const { server, page, asked, returned } = await signIn();
  await isIn(page);
  const [enrolled] = server.seen('/enrol').filter(({ method }) => method === 'POST');
  const verifier = createHash('sha256').update(String(enrolled?.body.code_verifier));
  expect(verifier.digest('base64url')).toBe(asked[0]?.get('code_challenge'));

  await page.goto(returned.url());
  await page.getByText('That sign-in wasn’t started on this device').waitFor();
});

/** Another device, or an administrator, lets in whoever has asked. */
const approveAll = ({ door }: StandIn) => {
  for (const request of door.requests) request.status = 'approved';
};

/** The user closes the page while it waits, somebody lets the device in, and the page is opened again. */
async function letInMeanwhile(page: Page, { seen }: StandIn, question: string, letIn: () => void) {
  await expect.poll(() => seen(question).length).toBe(1);
  letIn();
  await page.reload();
  await isIn(page);
}

test('an account waits for an administrator', async () => {
  const { server, page } = await signIn(true);
  await letInMeanwhile(page, server, '/enrol/wait', () => approveAll(server));
});

test('an account that an administrator declines is told so, and nothing else', async () => {
  const { server, page } = await signIn(true);
  await page.getByTestId('join-waiting').waitFor();
  await page.goto('about:blank');
  server.faults.push({ path: '/enrol/wait', times: 9, do: 403 });
  await go(page, '/pairing');
  await page.getByTestId('join-ended').waitFor();
  expect(await page.getByRole('alert').allInnerTexts()).toEqual([expect.stringContaining('Access declined')]);
});

test('a phone lets a new device in over the relay, and over the server while the relay is away', async () => {
  const relay = await startServer([], { name: 'Relay' });
  const server = await startServer();
  const ask = async (path: string) => {
    const page = await openApp(path);
    await page.evaluate((base) => localStorage.setItem('mivora.relayBase', base), relay.base);
    await page.getByTestId('pair-from-phone').click();
    const code = await page.getByTestId('pair-ask-code').innerText();
    return { page, code };
  };
  const { page, code } = await ask('/pairing');
  const granted = { base: server.base, code: server.code, server_name: server.name };
  await letInMeanwhile(page, relay, '/api/pair/relayed-1', () => relay.relay.answer(code, granted));

  relay.faults.push({ path: '/api/pair/start', times: 1, do: 'drop' });
  server.door.takesRequests = true;
  const direct = await ask(`/pairing?server=${server.base}`);
  expect(direct.code).toBe(server.door.requests[0]?.code);
  await letInMeanwhile(direct.page, server, '/pair/wait', () => approveAll(server));
});

test('a browser that lets nothing be stored stays paired as long as its page', async () => {
  const server = await startServer([sampleThread('Tides')]);
  const page = await openApp();
  await page.addInitScript(() => {
    const refuse = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError');
    };
    for (const area of ['localStorage', 'sessionStorage', 'indexedDB'])
      Object.defineProperty(window, area, { get: refuse });
  });
  await go(page, pairingPath(server));
  await page.getByText('Tides').waitFor();
});

test('a sign-out ends what the other tabs show', async () => {
  const thread = sampleThread('Tides', longTalk(4));
  const server = await startServer([thread]);
  Object.assign(server.door, { identity: { account: 'ada@example.com' } });
  server.answers['GET /me'] = { account: 'ada@example.com' };
  const page = await openPaired(server, '/threads');
  const other = await page.context().newPage();
  await go(other, threadPath(thread));
  await other.getByText('Message 4').waitFor();
  await page.getByTestId('user-chip').click();
  await page.getByTestId('profile-signout').click();
  await page.getByTestId('profile-signout-yes').click();
  await other.getByText('Message 4').waitFor({ state: 'detached' });
  await expect.poll(() => thread.followers).toBe(0);
});
