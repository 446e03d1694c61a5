/*
 * Checks that the server given to a thread's children is the one remembered for that thread, not
 * the one of the surrounding page. The page starts on one server, the thread is held by another,
 * and the holder must stay the same after it becomes the current server.
 */
import { afterEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { ServerContext, usePageServer } from '~/core/net/pageServer';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { pairPage } from '~/core/pairing/testPairing';
import { switchPairing } from '~/core/servers/pairings';
import { render } from '~/shell/ui/render';
import { ThreadServer } from './ThreadServer';

// The pairings and remembered holders must not leak into a later test.
afterEach(() => localStorage.clear());

const house = 'https://house.test';
const boat = 'https://boat.test';
const Server = () => <output>{usePageServer()}</output>;

test('a thread stays with the server that holds it, also when that becomes the current one', async () => {
  pairPage({ base: house }, { base: boat });
  rememberThreadServer('moorings', boat);
  await render(
    <ServerContext value={house}>
      <ThreadServer session="moorings">
        <Server />
      </ThreadServer>
    </ServerContext>,
  );
  await expect.element(page.getByRole('status')).toHaveTextContent(boat);
  await switchPairing(boat);
  await expect.element(page.getByRole('status')).toHaveTextContent(boat);
});
