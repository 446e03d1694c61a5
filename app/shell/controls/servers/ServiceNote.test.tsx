/*
 * Checks that the note stays absent until a request has failed at the chosen server, then names
 * the service and both servers. The registry stored for the desk server sets music to come from
 * the boat server, whose requests fail.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { get, rawAnswer } from '~/core/net/call';
import { storeServicesRegistry } from '~/core/net/routing/services';
import { pairPage } from '~/core/pairing/testPairing';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { ServiceNote } from './ServiceNote';

const server = (name: string) => ({ base: `https://${name}.test`, name });
const [desk, boat] = [server('desk'), server('boat')];

vi.stubGlobal('fetch', async (url: string) => {
  // `fetch` rejects with a TypeError when the network fails, which is not the same as an error
  // status.
  if (url.startsWith(boat.base)) throw new TypeError('Failed to fetch');
  return Response.json({});
});
afterAll(() => localStorage.clear());

test('names who stands in for a service', async () => {
  pairPage(desk, boat);
  wireCore();
  storeServicesRegistry(desk.base, { services: [{ id: 'music', routes: ['/music'], server: boat }] });
  await render(<ServiceNote id="music" />);
  const note = page.getByTestId('service-note');
  expect(note.query()).toBeNull();

  await get('/music', rawAnswer);
  const told = 'Music is set to come from boat, which isn’t answering, so it comes from desk for now.';
  await expect.element(note).toHaveTextContent(told);
});
