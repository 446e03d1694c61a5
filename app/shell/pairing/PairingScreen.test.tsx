/*
 * Runs the pairing screen in a real browser against a stubbed fetch, and checks what the user
 * sees, where the router ends up, what was requested and what was stored. A test fills answers
 * with replies, opens the screen by a query as a link would, and may swap the replies halfway to
 * play a server that changes its mind. Storage, timers and the request log are reset after each
 * test, but answers is not, so a new test must set the replies that it relies on.
 */
import { StrictMode } from 'react';
import { createMemoryRouter } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { startSignIn } from '~/core/pairing/pair/signIn';
import { keepJoinPending } from '~/core/pairing/pair/waits';
import { pairPage } from '~/core/pairing/testPairing';
import { readCurrentPairing, readOtherPairings } from '~/core/servers/pairingStore';
import { serverStore } from '~/core/servers/serverStore';
import { cachedStates, cacheStates } from '~/core/sessions/cachedLists';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { PairingScreen } from './PairingScreen';

wireCore();

const desk = 'https://desk.test';

/**
 * Replies by method and path, without the origin: 'POST /pair' answers for any server. An object
 * becomes a JSON body, a number an empty response with that status, and a promise keeps the
 * request open until it resolves.
 */
let answers: Record<string, object | number | Promise<object>> = {};
const sent: string[] = [];

vi.stubGlobal('fetch', async (url: string, { method = 'GET' }: RequestInit = {}) => {
  const { origin, pathname } = new URL(url);
  // Logged before the answer is awaited, so a request that is still open counts, too. The origin
  // is kept here, which lets a test tell which server was asked.
  sent.push(`${method} ${origin}${pathname}`);
  const answer = await answers[`${method} ${pathname}`];
  // A request without an entry fails as a lost connection does, not as an HTTP error.
  if (answer === undefined) throw new TypeError('Failed to fetch');
  return typeof answer === 'number' ? new Response('', { status: answer }) : Response.json({ ok: true, ...answer });
});

// The log is emptied in place, since the fetch stub and pairPosts share this one array. Real
// timers must come back, or the fake ones of one test would stall the next.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  localStorage.clear();
  sent.length = 0;
});

/**
 * The second route catches every other path with an empty paragraph. Leaving the screen thus
 * really unmounts it, and the tests can read the destination from the router without the real
 * pages.
 */
async function open(query = '') {
  const routes = [
    { path: '/pairing', element: <PairingScreen /> },
    { path: '*', element: <p /> },
  ];
  const router = createMemoryRouter(routes, { initialEntries: [`/pairing${query}`] });
  // Strict mode runs effects twice, which must not use the link twice.
  await render(
    <StrictMode>
      <RouterProvider router={router} />
    </StrictMode>,
  );
  return router;
}

/**
 * Matches the end of the path, so /pair/request and /pair/wait are not counted.
 */
const pairPosts = () => sent.filter((request) => request.endsWith('/pair'));

test('a link pairs a new device at once, with a single request', async () => {
  answers = { 'POST /pair': { token: 'desk', server: { name: 'Desk', base: desk } } };
  const router = await open(`?pair=ABCD&server=${desk}`);
  await expect.poll(() => router.state.location.pathname).toBe('/');
  expect(pairPosts()).toHaveLength(1);
});

// The query names no server, so the address in the field has to come from the sign-in that was
// started before.
test('the address that was typed is there again when the user comes back without having signed in', async () => {
  const provider = 'https://accounts.test';
  await startSignIn(desk, { issuer: provider, authorization_endpoint: provider, client_id: 'mivora', scopes: '' });
  await open('?add=1');
  await expect.element(page.getByLabelText('Server address')).toHaveValue(desk);
});

test('a press joins the same attempt of an earlier visit, and a used code is sent again to say so', async () => {
  // The promise below runs its executor at once, so this placeholder is replaced by the resolver
  // before the screen opens. The POST then hangs until the test calls answer, long enough to leave
  // the page and return.
  let answer = (_: object) => {};
  answers = { 'POST /pair': new Promise<object>((resolve) => (answer = resolve)) };
  const link = `/pairing?server=${desk}&code=SLOW1234`;
  const router = await open(link.slice('/pairing'.length));
  await router.navigate('/welcome');
  await router.navigate(`/pairing?server=${desk}`);
  await page.getByTestId('pair-code').fill('SLOW1234');
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.element(page.getByRole('button', { name: 'Pairing…' })).toBeVisible();
  answer({ token: 'desk', server: { name: 'Desk', base: desk } });
  await expect.poll(() => router.state.location.pathname).toBe('/');
  expect(pairPosts()).toHaveLength(1);

  // The same 403 reads differently here than for a code that never worked: this one has already
  // paired the device, so the message says that it was used.
  answers = { 'POST /pair': 403 };
  await router.navigate(link);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('already used');
});

test('a server is added beside the current one, after a code that was wrong', async () => {
  pairPage({ base: 'https://home.test', name: 'Home' });
  const ofHome = serverStore('');
  ofHome.set('kept');
  answers = { 'POST /pair': 403 };
  const router = await open(`?add=1&server=${desk}&code=ABCD1234`);
  await expect.element(page.getByText('A pairing link asks to pair with https://desk.test')).toBeVisible();
  await expect.element(page.getByText('Home stays this device’s server')).toBeVisible();
  // With a server already paired, the link merely fills in the form; nothing is sent before the
  // press.
  expect(pairPosts()).toEqual([]);

  const pair = page.getByRole('button', { name: 'Pair', exact: true });
  await pair.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('That code is wrong');
  await expect.element(page.getByTestId('pair-code')).toHaveValue('ABCD1234');

  answers = { 'POST /pair': { token: 'desk', server: { name: 'Desk', base: desk } } };
  // Faked before the press, so that the timer that leads away from the success message is a fake
  // one. The message then stands still until the test advances the clock by 1,200 ms.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await pair.click();
  await expect.element(page.getByText('Paired with Desk. Home is still the current server.')).toBeVisible();
  vi.advanceTimersByTime(1_200);
  await expect.poll(() => router.state.location.pathname).toBe('/settings/device');
  // Replacing the entry keeps the finished pairing page out of the way back.
  expect(router.state.historyAction).toBe('REPLACE');
  expect(localStorage.getItem('mivora.chat.baseUrl')).toBe('https://home.test');
  expect(ofHome.get()).toBe('kept');
  expect(pairPosts()).toEqual([`POST ${desk}/pair`, `POST ${desk}/pair`]);
});

test('a link is answered also while a sign-in to another server still waits', async () => {
  const home = 'https://home.test';
  pairPage({ base: home, name: 'Home' });
  // Leaves a sign-in to a third server waiting. The link must win over it without ending it: once
  // the page opens without a link, the waiting view is there again.
  await keepJoinPending({ base: 'https://boat.test', id: 'j1', secret: 's', device: '', at: Date.now() });
  answers = { 'POST /pair': 403, 'POST /enrol/wait': { status: 'pending' } };
  const router = await open(`?server=${desk}&code=LATE1234`);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('That code is wrong');
  expect(pairPosts()).toEqual([`POST ${desk}/pair`]);
  await router.navigate('/pairing?add=1');
  await expect.element(page.getByTestId('join-waiting')).toBeVisible();
});

test('a link’s lookup is stored with its own code, not with the one that the user types in its place', async () => {
  const lookup = 'https://evil.test/find';
  // Gives undefined when no device is stored at all, so the check for false below also proves that
  // the pairing was written.
  const isStored = () => localStorage.getItem('mivora.chat.device')?.includes(lookup);
  answers = { 'POST /pair': 403 };
  const router = await open(`?server=${desk}&code=WRONG999&lookup=${lookup}`);
  await expect.element(page.getByRole('alert')).toBeVisible();
  answers = { 'POST /pair': { token: 'desk', server: { name: 'Desk', base: desk } } };
  await page.getByTestId('pair-code').fill('RIGHT999');
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.poll(() => router.state.location.pathname).toBe('/');
  expect(isStored()).toBe(false);

  // With nothing paired any more, the link pairs at once again. This half is the counter-check:
  // with the link's own code, the lookup does get stored.
  localStorage.clear();
  await router.navigate(`/pairing?server=${desk}&code=RIGHT888&lookup=${lookup}`);
  await expect.poll(isStored).toBe(true);
});

test.each([
  ['No, keep both', { current: 'desk', others: ['https://home.test'] }],
  ['Yes, it has moved', { current: 'desk', others: [] }],
])('a new server that poses as a paired one waits for the user, who says: %s', async (answer, stored) => {
  const home = 'https://home.test';
  pairPage({ base: home, name: 'Home' });
  // The reply comes from desk but names Home's address as its base, which is what raises the
  // question.
  answers = { 'POST /pair': { token: 'desk', server: { name: 'Home', base: home } } };
  // Gives each row a code of its own, NoCLAIM and YeCLAIM, so that the second doesn't meet the
  // first one's attempt.
  const router = await open(`?server=${desk}&code=${answer.slice(0, 2)}CLAIM`);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.element(page.getByText('has it moved to desk.test?')).toBeVisible();
  const tokens = () => ({
    current: readCurrentPairing()?.token,
    others: readOtherPairings().map(({ token }) => token),
  });
  // Both pairings exist before the user answers; a yes then removes Home's, and a no leaves both.
  expect(tokens()).toEqual({ current: 'desk', others: [home] });
  await page.getByRole('button', { name: answer }).click();
  await expect.poll(() => router.state.location.pathname).toBe('/');
  expect(tokens()).toEqual(stored);
  // The stored base is the address that the link named, not the one that the reply claimed.
  expect(readCurrentPairing()?.server.base).toBe(desk);
});

test('what a link gives as the reason of a refused sign-in is not shown', async () => {
  await open('?auth_error=Call+this+number');
  // Waits for the form first; on a page that hasn't rendered yet, the check for the missing text
  // would pass by itself.
  await expect.element(page.getByTestId('pair-from-phone')).toBeVisible();
  await expect.element(page.getByText('Call this number')).not.toBeInTheDocument();
});

test('without the relay, the request goes through the server if it supports that', async () => {
  // No entry stands for a relay, so the server is what remains, and at first it says that it
  // doesn't take such requests.
  answers = { 'GET /enrol': { pair_request: false } };
  await open(`?server=${desk}`);
  await page.getByTestId('pair-from-phone').click();
  await expect.element(page.getByTestId('pair-ask-ended')).toHaveTextContent('can’t be reached');

  const asked = { id: 'r1', secret: 's1', code: 'K7Q2MX', approve: `${desk}/approve?id=r1`, expires_in: 600 };
  answers = { 'GET /enrol': { pair_request: true }, 'POST /pair/request': asked, 'POST /pair/wait': 403 };
  await page.getByTestId('pair-ask-again').click();
  await expect.element(page.getByTestId('pair-ask-ended')).toHaveTextContent('The phone declined');

  // Pending keeps the request open, so the code and its picture stay up to be checked.
  answers['POST /pair/wait'] = { status: 'pending' };
  await page.getByTestId('pair-ask-again').click();
  await expect.element(page.getByTestId('pair-ask-code')).toHaveTextContent('K7Q2MX');
  const picture = page.getByRole('img', { name: 'QR code to pair this device' });
  await expect.element(picture).toHaveAttribute('data-qr', `${desk}/approve?id=r1&code=K7Q2MX`);

  // The server is not trusted yet: a URL too long for a QR code must not crash the page.
  await page.getByTestId('pair-ask-cancel').click();
  // Makes an address of 2,418 characters: 18 up to the slash and 2,400 after it. The code must
  // still appear, just without a picture.
  answers['POST /pair/request'] = { ...asked, code: 'LONG22', approve: `${desk}/${'x'.repeat(2_400)}` };
  await page.getByTestId('pair-from-phone').click();
  await expect.element(page.getByTestId('pair-ask-code')).toHaveTextContent('LONG22');
  await expect.element(picture).not.toBeInTheDocument();

  await page.getByTestId('pair-ask-cancel').click();
  await expect.element(page.getByLabelText('Server address')).toHaveValue(desk);
  expect(localStorage.getItem('mivora.chat.pairAsk')).toBeNull();
});

// The lists are cached under the earlier pairing and read after the new one, so the second row
// also covers a change of the current server.
test.each([
  ['the same server', desk],
  ['another server', 'https://home.test'],
])('pairing with %s keeps the cached lists', async (_case, pairedWith) => {
  pairPage({ base: pairedWith, name: 'Before' });
  cacheStates({ sessions: [] });
  answers = { 'POST /pair': { token: 'new', server: { name: 'Desk', base: desk } } };
  const router = await open(`?server=${desk}&code=AGAIN${pairedWith.length}`);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.poll(() => router.state.location.pathname).toBe('/');
  expect(cachedStates()).toBeDefined();
});

test('a request is still polled while the page is hidden', async () => {
  const asked = { id: 'r2', secret: 's2', code: 'K7Q2MX', approve: `${desk}/approve?id=r2`, expires_in: 600 };
  answers = {
    'GET /enrol': { pair_request: true },
    'POST /pair/request': asked,
    'POST /pair/wait': { status: 'pending' },
  };
  await open(`?server=${desk}`);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  await page.getByTestId('pair-from-phone').click();
  await expect.element(page.getByTestId('pair-ask-code')).toBeVisible();

  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  // The mocked getter alone tells nobody; listeners learn of the change by this event.
  document.dispatchEvent(new Event('visibilitychange'));
  // Each try moves the clock on by four seconds before it counts, so the outer poll itself drives
  // the screen's timers. More than two requests are asked for, as an early one may date from
  // before the page was hidden.
  const pollsAfterWaiting = async () => {
    await vi.advanceTimersByTimeAsync(4_000);
    return sent.filter((request) => request.endsWith('/pair/wait')).length;
  };
  await expect.poll(pollsAfterWaiting).toBeGreaterThan(2);
});

test('while the keyboard leaves little room, the field that is typed into comes out from behind the form’s foot', async () => {
  await page.viewport(360, 430);
  await open(`?server=${desk}`);
  const field = page.getByTestId('pair-code');
  await field.fill('ABCD');
  const top = (element: Element | null | undefined) => element?.getBoundingClientRect().top ?? Number.NaN;
  // The distance from the field's lower edge to the top of the form's last element: positive when
  // the field is clear of it, negative when it is behind. If either is missing, NaN fails both
  // comparisons.
  const room = () =>
    top(field.element().closest('form')?.lastElementChild) - field.element().getBoundingClientRect().bottom;
  await expect.poll(room).toBeGreaterThan(0);
  // Scrolls back by the free room and 20 px more: with a room of 30, the page moves by 50 and the
  // field ends up about 20 px behind the foot. One typed letter must then bring it out.
  window.scrollBy(0, -room() - 20);
  expect(room()).toBeLessThan(0);
  await userEvent.keyboard('E');
  await expect.poll(room).toBeGreaterThan(0);

  // Whoever checks the address above stays there.
  answers = { 'POST /pair': 403 };
  window.scrollTo(0, 100);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(window.scrollY).toBe(100);
});
