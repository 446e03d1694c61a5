/*
 * Checks the strip against a stubbed `fetch`, first with a single server, for which nothing is
 * drawn, then with four, one of them refused. It follows where a press on each sort of pill leads
 * and ends by moving a server. The refusal has to be noted before the strip is redrawn, since the
 * expected names include it.
 */
import { MemoryRouter, useLocation } from 'react-router';
import { afterAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { phoneBridgesBase } from '~/core/net/request';
import { noteRefused } from '~/core/net/routing/serverStatus';
import { pairPage } from '~/core/pairing/testPairing';
import { render } from '~/shell/ui/render';
import { moveServer } from './order';
import { ServerStrip } from './ServerStrip';

// Only the chats server denies having agents, which makes its kind `chats`.
vi.stubGlobal('fetch', async (url: string) =>
  Response.json(
    { agents: !url.startsWith('https://chats.test') },
    { status: url.startsWith('https://lost.test') ? 401 : 200 },
  ),
);
afterAll(() => localStorage.clear());

const home = { base: 'https://home.test', name: 'Home', current: true };
const chats = { base: 'https://chats.test', name: 'Chats', current: false };
const lost = { base: 'https://lost.test', name: 'Lost', current: false };
const phone = { base: phoneBridgesBase, name: 'Local', current: true };
pairPage(home, chats, lost);

/**
 * An `output` element has the role `status`, by which the test finds the address after a
 * navigation.
 */
const Place = () => <output>{useLocation().pathname + useLocation().search}</output>;

test('the strip filters a list by server, or links to pairing for a server that needs it', async () => {
  const choose = vi.fn();
  const strip = (servers: (typeof home)[]) => (
    <MemoryRouter>
      <ServerStrip servers={servers} on={null} onChoose={choose} />
      <Place />
    </MemoryRouter>
  );
  const redraw = await render(strip([home]));
  expect(page.getByTestId('server-strip').query()).toBeNull();

  noteRefused(lost.base, 'unpaired');
  await redraw(strip([home, chats, lost, phone]));
  const pills = () =>
    page
      .getByTestId('server-strip')
      .getByRole('button')
      .all()
      .map((pill) => pill.element());
  const names = () => pills().map((pill) => pill.textContent);
  expect(names()).toEqual(['All servers', 'Local', 'Home', 'Chats', 'Lost · needs pairing']);
  await expect
    .poll(() => pills().map((pill) => pill.dataset.kind))
    .toEqual([undefined, 'phone', 'agents', 'chats', 'agents']);

  await page.getByText('Chats').click();
  await page.getByText('All servers').click();
  await page.getByText('Lost').click();
  // The press on Lost is absent here, because a refused server leads to pairing instead of calling
  // `onChoose`.
  expect(choose.mock.calls).toEqual([[chats.base], [null]]);
  await expect.element(page.getByRole('status')).toHaveTextContent('/pairing?server=https%3A%2F%2Flost.test&add=1');
  // Home changes places with Chats, its next neighbour; the phone stays first.
  moveServer([home, chats, lost, phone], home.base, 1);
  await expect.poll(names).toEqual(['All servers', 'Local', 'Chats', 'Home', 'Lost · needs pairing']);
});
