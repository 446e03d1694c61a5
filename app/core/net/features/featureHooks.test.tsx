/*
 * Follows the feature hooks through one rendered element as the provider of music, the server of a
 * thread, advanced mode and the current server change. Music depends on the service's route and
 * mute on the thread's server, so the two can follow different servers at once. The order of the
 * steps matters, as each keeps the state left by the last.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setAdvancedMode } from '~/core/device/switches';
import { setServiceOverride, storeServicesRegistry, useService } from '~/core/net/routing/services';
import { setThreadServer } from '~/core/net/routing/threadServers';
import { pairPage } from '~/core/pairing/testPairing';
import { switchPairing } from '~/core/servers/pairings';
import { render } from '~/lib/testing/render';
import { useFeature, useThreadServer } from './featureHooks';

const home = 'https://home.test';
const other = 'https://other.test';

function Offers() {
  const offers = {
    music: useFeature('music'),
    sung: useFeature('music_sung'),
    mail: useFeature('mail'),
    mute: useFeature('mute', useThreadServer('thread')),
    from: useService('music').route.server,
  };
  return <output>{JSON.stringify(offers)}</output>;
}

test('what is offered follows the servers, the choices and advanced mode', async () => {
  pairPage({ base: home }, { base: other });
  vi.stubGlobal('fetch', async (url: string) =>
    url.startsWith(home)
      ? new Response('', { status: 404 })
      : Response.json({ music: false, music_sung: true, mute: true }),
  );
  await render(<Offers />);
  const shows = (offers: object) => expect.element(page.getByRole('status')).toHaveTextContent(JSON.stringify(offers));

  // Without flags from home, music is offered but sung, mail and mute are not: what a missing
  // answer means depends on the flag.
  await shows({ music: true, sung: false, mail: false, mute: false, from: null });
  storeServicesRegistry(home, { services: [{ id: 'music', routes: ['/music'], allowed: true }] });
  setServiceOverride('music', { base: other, server_id: '', name: '' });
  // The override moves music and sung to the other server. Mute stays off although that server
  // allows it, because the thread has no server of its own yet.
  await shows({ music: false, sung: true, mail: false, mute: false, from: other });
  setThreadServer('thread', other);
  // Only mute changes, since the thread's server has no say in the route of music.
  await shows({ music: false, sung: true, mail: false, mute: true, from: other });
  setAdvancedMode(true);
  // Advanced mode brings back music, which the server had turned off, and adds mail, of which it
  // says nothing.
  await shows({ music: true, sung: true, mail: true, mute: true, from: other });
  setAdvancedMode(false);
  await switchPairing(other);
  await shows({ music: false, sung: true, mail: false, mute: true, from: null });
});
