/*
 * Runs the chip, its menu, the account sheet and signing out in a browser against a fake `fetch`,
 * and checks how profile pictures are scaled. A test sets `answer` to play the server, stores a
 * pairing with `pairPage`, draws the chips and then acts through the page. Requests gather in
 * `sent`. `beforeEach` renews `sent` and `base`, but `answer` stays in place until a test replaces
 * it.
 */
import { MemoryRouter, useLocation } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ServerContext } from '~/core/net/pageServer';
import { pairPage } from '~/core/pairing/testPairing';
import { switchPairing } from '~/core/servers/pairings';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { scaleProfilePicture } from './ProfilePhoto';
import { UserChip } from './UserChip';

wireCore();

interface Sent {
  call: string;
  body?: Record<string, unknown>;
}

let sent: Sent[] = [];
/**
 * A number stands for a network failure, a `Response` is passed on as it is, and any other object
 * becomes a JSON reply.
 */
let answer: (sent: Sent) => object | number = () => ({});

vi.stubGlobal('fetch', async (url: string, { method = 'GET', body }: RequestInit = {}) => {
  const request = { call: `${method} ${url}`, body: typeof body === 'string' ? JSON.parse(body) : undefined };
  // Recorded before answering, so failed requests can be checked too, as the test of signing out
  // does.
  sent.push(request);
  const reply = answer(request);
  // `fetch` itself rejects with a `TypeError` when a server can't be reached.
  if (typeof reply === 'number') throw new TypeError('Failed to fetch');
  return reply instanceof Response ? reply : Response.json(reply);
});

/** Each test has its own server, because the identity is fetched at most once a minute per server. */
let count = 0;
let base = '';
const signedIn = { account: 'ada@mail.test', username: 'Ada', issuer: 'https://id.test' };

/**
 * An `output` has the role `status`, by which the tests find the current path.
 */
const Place = () => <output>{useLocation().pathname}</output>;
/**
 * Two chips share the page, the full one first, which is the one `chip()` picks.
 */
const draw = () =>
  render(
    <MemoryRouter initialEntries={['/chats']}>
      <UserChip />
      <UserChip compact />
      <Place />
    </MemoryRouter>,
  );
const chip = () => page.getByTestId('user-chip').first();
const calls = () => sent.map(({ call }) => call.replace(base, ''));

beforeEach(() => {
  count += 1;
  base = `https://home${count}.test`;
  sent = [];
});
// The pairing is kept in `localStorage` and would otherwise carry over into the next test.
afterEach(() => localStorage.clear());

test('the chips fetch the user once and show the name', async () => {
  // The stored 'Ada' has to give way to this answer, whose empty username leaves 'grace' from the
  // account. The picture with a plain `http:` address must not be shown.
  answer = () => ({
    account: 'grace@mail.test',
    username: '',
    issuer: 'https://id.test',
    picture: 'http://plain.test/x',
  });
  pairPage({ base, username: 'Ada' });
  await draw();
  await expect.element(chip()).toHaveTextContent('grace');
  await expect.element(chip()).toHaveAccessibleName('Signed in as grace@mail.test');
  expect(page.getByTestId('user-picture').query()).toBeNull();
  expect(calls().filter((call) => call === 'GET /me')).toHaveLength(1);
});

test('a device without an account is offered its server’s sign-in', async () => {
  const accounts = [{ authorization_endpoint: 'https://id.test/authorize', client_id: 'app' }];
  // Only enrolment names accounts. The identity stays empty, so the chip has no name and is
  // compact.
  answer = ({ call }) => (call.endsWith('/enrol') ? { accounts } : {});
  pairPage({ base });
  await draw();
  await expect.element(chip()).toHaveClass('compact');
  await chip().click();
  await expect.element(page.getByTestId('profile-account-sign-in')).toBeVisible();
  for (const id of ['profile-edit', 'profile-signout']) expect(page.getByTestId(id).query()).toBeNull();
});

test('signing out removes the pairing and the cached lists, even if the server is unreachable', async () => {
  // Makes every request of this test fail.
  answer = () => 0;
  pairPage({ base, ...signedIn }, { base: 'https://next.test' });
  const { cacheTargets, cachedTargets } = await import('~/core/sessions/cachedLists');
  // The cache is filled first, as its emptiness at the end would otherwise prove nothing.
  cacheTargets({ sessions: [] } as unknown as Parameters<typeof cacheTargets>[0]);
  await draw();
  await chip().click();
  await page.getByTestId('profile-signout').click();
  await page.getByTestId('profile-signout-yes').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('/welcome');
  expect(calls()).toContain('POST /me/signout');
  // The second pairing has moved up to be the current one; the expected token is that server's
  // address.
  expect(JSON.parse(localStorage.getItem('mivora.chat.device') ?? '').token).toBe('https://next.test');
  expect(cachedTargets()).toBeUndefined();
});

test('the account is changed row by row', async () => {
  // The sheet must not offer a link for this `edit` address, which the search for 'More on' checks
  // below.
  const account = { username: 'Ada', email: 'ada@mail.test', picture: '', edit: 'javascript:alert(1)' };
  // While set, changes are refused with status 403. Reading the account has no body and still
  // works, so the sheet can be opened.
  let refusal: object | undefined;
  answer = ({ call, body }) => {
    if (!call.endsWith('/me/account')) return signedIn;
    if (body && refusal) return Response.json(refusal, { status: 403 });
    // Only a change of the username is reflected in the reply. For other actions the spread of
    // `false` adds nothing.
    return { ...account, ...(body?.action === 'username' && { username: body.username }) };
  };
  pairPage({ base, ...signedIn });
  await draw();
  const open = async () => {
    await chip().click();
    await page.getByTestId('profile-edit').click();
  };
  await open();
  const sheet = page.getByTestId('profile-sheet');
  const save = sheet.getByRole('button', { name: 'Save' });
  await expect.element(sheet.getByTestId('profile-email')).toHaveTextContent('ada@mail.test');
  expect(sheet.getByText('More on').query()).toBeNull();

  await sheet.getByTestId('profile-username').click();
  const name = sheet.getByRole('textbox', { name: 'Username' });
  // Trimmed, this is the stored name, so there is nothing to save.
  await name.fill(' Ada ');
  await expect.element(save).toBeDisabled();
  await name.fill(' Countess ');
  // Enter has to submit the form without a click on its key.
  await userEvent.keyboard('{Enter}');
  await expect.element(sheet.getByText('Saved.')).toBeVisible();
  await expect.element(chip()).toHaveTextContent('Countess');

  await sheet.getByTestId('profile-password').click();
  // Opening another row clears the message of the last save.
  expect(sheet.getByText('Saved.').query()).toBeNull();
  await sheet.getByLabelText('Current password').fill('old');
  await sheet.getByLabelText('New password').fill('seven77');
  await expect.element(save).toBeDisabled();
  await sheet.getByLabelText('New password').fill('eight888');
  refusal = { error: 'Wrong password.' };
  // The keyboard is up.
  await page.viewport(390, 420);
  await save.click();
  await expect.element(sheet.getByRole('alert')).toHaveTextContent('Wrong password.');
  // The message stands below the rows, so on this low page it has to be scrolled into view.
  await expect.element(sheet.getByRole('alert')).toBeInViewport({ ratio: 0.9 });
  await page.viewport(390, 844);
  await expect.element(sheet.getByLabelText('New password')).toHaveValue('eight888');

  // These bytes are no image despite the file's name. The message expected differs from the
  // scripted refusal.
  await userEvent.upload(sheet.getByTestId('profile-photo-file'), new File(['no picture'], 'a.png'));
  await expect.element(sheet.getByRole('alert')).toHaveTextContent('That picture couldn’t be used. Try another.');

  // The account can still be edited once the sheet is closed and opened again.
  await sheet.getByText('Done').click();
  await open();
  // This code makes the sheet offer signing in again instead of the rows.
  refusal = { code: 'sign_in_again' };
  await sheet.getByTestId('profile-delete').click();
  await sheet.getByTestId('profile-delete-yes').click();
  await sheet.getByRole('button', { name: 'Sign in again' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent('/pairing');
});

test('what is changed after another server has become the current one still goes to the page’s', async () => {
  const other = 'https://next.test';
  answer = ({ call }) => (call.endsWith('/me/account') ? { username: 'Countess', email: signedIn.account } : signedIn);
  pairPage({ base, ...signedIn }, { base: other, username: 'Grace' });
  await render(
    <MemoryRouter>
      <ServerContext value={base}>
        <UserChip />
      </ServerContext>
    </MemoryRouter>,
  );
  await chip().click();
  await page.getByTestId('profile-edit').click();
  await page.getByTestId('profile-password').click();
  // The current server changes while the sheet is open and before anything is saved, yet the sheet
  // must keep to its own.
  await switchPairing(other);
  await page.getByLabelText('Current password').fill('old');
  await page.getByLabelText('New password').fill('eight888');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect.element(page.getByText('Password changed')).toBeVisible();
  // Only changes carry a body here, so this shows that exactly one was sent, and to the page's
  // server.
  expect(sent.filter(({ body }) => body).map(({ call }) => call)).toEqual([`POST ${base}/me/account`]);
  await expect.element(chip()).toHaveTextContent('Countess');
  // The stored current pairing is now the other server's, and 'Countess' must not replace its
  // name.
  expect(JSON.parse(localStorage.getItem('mivora.chat.device') ?? '').username).toBe('Grace');
});

test('a picture is cut to its middle square and made small enough to send', async () => {
  // Paints an 800 by 400 canvas, encodes it, scales it and loads the result back to be measured.
  const drawn = async (paint: (surface: CanvasRenderingContext2D) => void) => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 800, height: 400 });
    paint(canvas.getContext('2d') as CanvasRenderingContext2D);
    const file = await new Promise<Blob | null>((done) => canvas.toBlob(done));
    const data = await scaleProfilePicture(file as Blob);
    const picture = Object.assign(new Image(), { src: `data:image/jpeg;base64,${data}` });
    await picture.decode();
    return { data, picture };
  };

  // Green covers x from 200 to 600, exactly the middle square, so red in the result means a wrong
  // cut.
  const flag = await drawn((surface) => {
    surface.fillStyle = '#f00';
    surface.fillRect(0, 0, 800, 400);
    surface.fillStyle = '#0f0';
    surface.fillRect(200, 0, 400, 400);
  });
  expect(flag.picture.naturalWidth).toBe(384);
  const surface = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D;
  surface.drawImage(flag.picture, 0, 0);
  // A pixel near the corner would be red if the cut began too far left. The limits leave room for
  // JPEG's inexact colours, and the defaults make a missing pixel fail.
  const [red = 255, green = 0] = surface.getImageData(4, 4, 1, 1).data;
  expect([red < 40, green > 200]).toEqual([true, true]);

  // Noise compresses badly, so this picture has to become smaller than 384 to stay below 60,000
  // characters.
  const noise = await drawn((surface) => {
    const pixels = surface.createImageData(800, 400);
    let seed = 1;
    for (let at = 0; at < pixels.data.length; at += 1) {
      // The fixed seed gives the same noise on each run; the first byte is 48271 % 256 = 143.
      // Every fourth byte is the opacity and stays at 255.
      seed = (seed * 48_271) % 2_147_483_647;
      pixels.data[at] = at % 4 === 3 ? 255 : seed % 256;
    }
    surface.putImageData(pixels, 0, 0);
  });
  expect(noise.picture.naturalWidth).toBeLessThan(384);
  expect(noise.data.length).toBeLessThan(60_000);
});
