/*
 * Renders the banner in a browser against a stubbed `fetch` that plays three paired servers. The
 * test refuses one answer, accepts the next two, and then checks what was posted and where.
 * `refused` switches the stub between the two outcomes, and `sent` records each post in order, so
 * the steps depend on one another.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { pairPage } from '~/core/pairing/testPairing';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { ShellSigninBanner } from './ShellSigninBanner';

wireCore();

const server = (name: string, enrol?: boolean) => ({ base: `https://${name}.test`, name, enrol });
const asked: Record<string, object[]> = {
  desk: [{ id: '1', client: 'Ada', code: 'AA-11' }],
  boat: [{ id: '1', code: 'BB-22' }],
  shed: [{ id: '9' }],
};
const sent: string[] = [];
let refused = true;

vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit = {}) => {
  const [name = ''] = new URL(url).host.split('.');
  // Other reads get an empty list, so only the sign-in address yields requests.
  if (method !== 'POST') return Response.json({ signins: url.endsWith('/shell/signins') ? asked[name] : [] });
  sent.push(`${name} ${body}`);
  return refused ? Response.json({ error: 'Not now.' }, { status: 500 }) : Response.json({});
});

test('requests are answered one by one, each by its own server, and the last outcome keeps the focus', async () => {
  pairPage(server('desk'), server('boat', true), server('shed', false));
  await render(<ShellSigninBanner />);
  const banner = page.getByRole('alert');
  // The count is 1 and not 2: boat waits behind desk, while shed is left out.
  await expect.element(banner).toHaveTextContent(/Ada wants to use your shell.*Code AA-11 · desk · \+1/);
  await page.getByRole('button', { name: 'Approve' }).click();
  await expect.element(page.getByText('Not now.')).toBeVisible();

  refused = false;
  await page.getByRole('button', { name: 'Approve' }).click();
  // The other server gave its request the same id.
  await expect.element(banner).toHaveTextContent(/An assistant wants to use your shell.*Code BB-22 · boat/);
  await expect.element(page.getByText('Ada · Approved')).toHaveFocus();
  await page.getByRole('button', { name: 'Deny' }).click();
  // The request goes at once, but the outcome outlives it and takes the focus.
  await expect.element(banner).not.toBeInTheDocument();
  await expect.element(page.getByText('An assistant · Denied.')).toHaveFocus();
  // Desk appears twice because its first approval was refused and pressed again.
  expect(sent).toEqual([
    'desk {"id":"1","approve":true}',
    'desk {"id":"1","approve":true}',
    'boat {"id":"1","approve":false}',
  ]);
});
