/*
 * Renders the feature hooks in a real page and follows one element while the stored services, the
 * override, advanced mode and the current server change in turn. The steps build on each other:
 * each expectation holds only with the changes made before it.
 */
import { createRoot } from 'react-dom/client';
import { afterAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { switchPairing } from '~/core/pairing/pairings';
import { setAdvancedMode } from './advancedMode';
import { useFeature, useMailEnabled, useMusicSungEnabled } from './featureHooks';
import { useService } from './serviceRoute';
import { setServiceOverride, storeServicesRegistry } from './services';

const home = 'https://home.test';
const other = 'https://other.test';
const pairing = (base: string) => ({ token: base, server: { base } });

/**
 * Shows all values as one JSON text, so a single comparison also catches a value that should have
 * stayed as it was.
 */
function Offers() {
  const offers = {
    music: useFeature('music'),
    sung: useMusicSungEnabled(),
    mail: useMailEnabled(),
    from: useService('music').route.at,
  };
  return <output>{JSON.stringify(offers)}</output>;
}

afterAll(() => localStorage.clear());

test('what is offered follows the servers, the choices and advanced mode', async () => {
  localStorage.setItem('mivora.chat.baseUrl', home);
  localStorage.setItem('mivora.chat.device', JSON.stringify(pairing(home)));
  localStorage.setItem('mivora.chat.otherPairings', JSON.stringify([pairing(other)]));
  // Home has no endpoint for flags, while the other server answers with music off and sung on. The
  // values therefore tell whose flags were used.
  vi.stubGlobal('fetch', async (url: string) =>
    url.startsWith(home) ? new Response('', { status: 404 }) : Response.json({ music: false, music_sung: true }),
  );
  createRoot(document.body.appendChild(document.createElement('main'))).render(<Offers />);
  const shows = (offers: object) => expect.element(page.getByRole('status')).toHaveTextContent(JSON.stringify(offers));

  await shows({ music: true, sung: false, mail: false, from: null });
  storeServicesRegistry(home, { services: [{ id: 'music', routes: ['/music'], allowed: true }] });
  setServiceOverride('music', { base: other, server_id: '', name: '' });
  // Music and sung now follow the other server's flags, but mail has no override and stays off.
  await shows({ music: false, sung: true, mail: false, from: other });
  setAdvancedMode(true);
  await shows({ music: true, sung: true, mail: true, from: other });
  setAdvancedMode(false);
  await switchPairing(other);
  // The other server is now the current one, so its flags still apply while `from` is back to
  // null.
  await shows({ music: false, sung: true, mail: false, from: null });
});
