/*
 * Renders a small form inside a `ServerContext` and reads from the page which server it would save
 * to, while servers move and the current one changes.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { applyServerMoved, findMovedServer } from '~/core/net/routing/moved';
import { chosenSettingsServer, useChosenServer } from '~/core/net/routing/pinnedServers';
import { pairPage } from '~/core/pairing/testPairing';
import { switchPairing } from '~/core/servers/pairings';
import { wireCore } from '~/core/wire';
import { render } from '~/lib/testing/render';
import { ServerContext, useOpenedServer } from './pageServer';

const house = 'https://house.test';
const boat = 'https://boat.test';
const quay = 'https://quay.test';
const lookup = 'https://lookup.test/boat';

const Form = () => <p>Saved at {useChosenServer()}</p>;

function Screen() {
  return (
    <ServerContext value={useOpenedServer('/settings')}>
      <Form />
    </ServerContext>
  );
}

test('an open form is saved at its own server, also when another one has moved to the address that it left', async () => {
  wireCore();
  pairPage({ base: house }, { base: boat });
  // Gives the pairing with the boat a lookup address, which the faked `fetch` answers with the
  // house's address.
  localStorage.setItem(
    'mivora.chat.otherPairings',
    JSON.stringify([{ token: 'boat', server: { base: boat, lookup } }]),
  );
  vi.stubGlobal('fetch', async (url: string) => Response.json(url === lookup ? { url: house } : {}));
  await render(<Screen />);
  const shows = (server: string) => expect.element(page.getByText('Saved at')).toHaveTextContent(`Saved at ${server}`);
  await shows(house);
  // The order matters: the house leaves its address first, and then the boat is found there. From
  // here on `house` is the address of the boat.
  await applyServerMoved(house, quay);
  expect(await findMovedServer(boat)).toBe(house);
  await shows(quay);
  // This makes the boat the current server, yet the form must stay with the house, now at `quay`.
  await switchPairing(house);
  await shows(quay);
});

test('settings that another server was chosen for stay with it when another tab makes that the current one', async () => {
  pairPage({ base: house }, { base: boat });
  // Chosen while the house is still the current server, so the choice has to outlast the switch.
  chosenSettingsServer.set(boat);
  await switchPairing(boat);
  await render(
    <ServerContext value={house}>
      <Form />
    </ServerContext>,
  );
  await expect.element(page.getByText('Saved at')).toHaveTextContent(`Saved at ${boat}`);
});
