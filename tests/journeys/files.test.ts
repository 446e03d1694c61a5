/*
 * Opens the pictures, videos, voice notes and places of sample threads, and checks what the page
 * shows and how Back behaves. Each test gets its own server and page from `openSample`, which
 * keeps requests over https from reaching the web. Tests with a linked video add a route for the
 * embedded player afterwards; Playwright tries the newest route first, so it goes before the
 * general one. It has to be there before the video is opened.
 */
import { expect, test } from 'vitest';
import { addFileSamples } from '../server/samples/files';
import { files } from '../server/subjects/conversation/files';
import { go, openPaired, startServer } from './driver';

/**
 * Without sources and layers the map can finish loading and has no tiles to ask for.
 */
const emptyStyle = { version: 8, sources: {}, layers: [] };

/** Opens a sample thread. Nothing is asked of the web: the map style is empty, or fails when `mapFails` is set. */
async function openSample(session: string, { mapFails = false } = {}) {
  const server = await startServer();
  addFileSamples(server.state(files), server);
  const page = await openPaired(server);
  await page.route(/^https:/, (route) =>
    route.request().url().includes('/styles/') && !mapFails ? route.fulfill({ json: emptyStyle }) : route.abort(),
  );
  await go(page, `/t/${session}`);
  return { server, page };
}

test('a picture opens in the viewer and is saved; back and Escape close only the viewer', async () => {
  const { page } = await openSample('front-page');
  const picture = page.locator('.file-tile').getByLabel('Open breakwater.png');
  const viewer = page.getByTestId('image-viewer');

  await picture.click();
  await page.getByTestId('zoom-image').dblclick();
  await page.locator('[data-scale="2.00"]').waitFor();
  // The wait starts before the click and is awaited after it, since the event could otherwise pass
  // unnoticed.
  const download = page.waitForEvent('download');
  await page.getByTestId('image-viewer-save').click();
  expect((await download).suggestedFilename()).toBe('breakwater.png');
  await viewer.getByText('Downloaded').waitFor();
  // The picture is still enlarged to twice its size here, and one step back must close the viewer
  // all the same.
  await page.goBack();
  await viewer.waitFor({ state: 'detached' });

  await page.getByTestId('video-chip').click();
  await page.getByTestId('viewer-video').waitFor();
  await page.keyboard.press('Escape');
  await viewer.waitFor({ state: 'detached' });
  expect(page.url()).toContain('/t/front-page');
  // Escape must leave no entry of the viewer in the history: a single step back now has to leave
  // the thread.
  await page.goBack();
  await page.waitForURL((url) => !url.pathname.startsWith('/t/'));
});

test('a voice note is prepared, fetched with the credential in a header, and plays; a failure can be retried', async () => {
  const { server, page } = await openSample('ingrid');
  const { roomMedia } = server.state(files);
  const sound = roomMedia.get('voice');
  const card = page.getByRole('button', { name: 'Voice note' });

  // Without its sound the first tap fails. It is put back before the second tap, which then has to
  // succeed.
  roomMedia.delete('voice');
  await card.click();
  await page.getByText('Not available — tap to try again').waitFor();
  if (sound) roomMedia.set('voice', sound);
  await card.click();
  // `currentTime` is 0, and so counts as false, until the sound really moves on.
  await page.waitForFunction(() => document.querySelector<HTMLAudioElement>('.room-media audio')?.currentTime);
  await card.click();

  const requests = server.seen('/room/media/voice', 'GET');
  // The failed tap and the repeated one each ask with `ready=1`. Only the third request, without a
  // query, fetches the sound, and the last tap adds none.
  expect(requests.map(({ query }) => String(new URLSearchParams(query)))).toEqual(['ready=1', 'ready=1', '']);
  expect(requests.every(({ bearer }) => bearer)).toBe(true);
});

/** Plays the part of the embedded player: it answers the handshake, and shows the last command. */
const playerPage = `<body><script>
  onmessage = ({ data, source, origin }) => {
    const { event, func } = JSON.parse(data);
    if (event === 'listening') {
      source.postMessage(JSON.stringify({ event: 'infoDelivery', info: { playerState: 1, currentTime: 500 } }), origin);
    }
    document.body.textContent = func ?? event;
  };
</script>`;

test('a linked video that is playing goes to the server as sound when the screen goes off', async () => {
  const { server, page } = await openSample('front-page');
  await page.route('**/embed/*', (route) => route.fulfill({ contentType: 'text/html', body: playerPage }));
  await page.getByLabel('Play Why there are two tides a day').click();
  const player = page.getByTestId('viewer-embed').contentFrame();
  await player.getByText('listening').waitFor();

  // The page may not have taken in the player's answer when the first event comes, so each poll
  // sends another, until the server has had one request.
  const playRequests = async () => {
    await page.evaluate(() => document.dispatchEvent(new Event('pause')));
    return server.seen('/music', 'POST');
  };
  await expect.poll(playRequests).toHaveLength(1);
  // The player has reported 500 seconds, and the position may have moved on since then.
  expect(server.seen('/music', 'POST')[0]?.body.start).toBeGreaterThanOrEqual(500);
  // The player shows the last command it got, so this text proves that it was told to pause.
  await player.getByText('pauseVideo').waitFor();
});

test('Back leaves the thread once the viewer has closed, though its player had navigated', async () => {
  const { page } = await openSample('front-page');
  // A frame shares the history of its page, so this adds an entry on top of the thread's. Once the
  // viewer is closed, one step back must still be enough.
  const body = '<script>history.pushState(null, "")</script>Playing';
  await page.route('**/embed/*', (route) => route.fulfill({ contentType: 'text/html', body }));
  await page.getByLabel('Play Why there are two tides a day').click();
  await page.getByTestId('viewer-embed').contentFrame().getByText('Playing').waitFor();
  await page.getByTestId('image-viewer-close').click();
  await page.getByTestId('image-viewer').waitFor({ state: 'detached' });
  await page.goBack();
  await page.waitForURL((url) => !url.pathname.startsWith('/t/'));
});

test('a places card opens its places on the large map, also from a plain link', async () => {
  const { page } = await openSample('gauge-visit');
  await page.getByText('Fish market · Wharf bakery · Ferry café · +2 more').click();
  // The card names three of its five places. This one isn't among them, so it has to come from the
  // map.
  await page.getByTestId('map-screen').getByText('The Net Loft').waitFor();

  const link = page.url();
  await go(page, '/');
  // Loads the address afresh from home, so the map must open without a tap on the card.
  await page.goto(link);
  await page.getByTestId('map-screen').getByText('The Net Loft').waitFor();
});

test('a map that can’t load says so, and the card’s keys still work', async () => {
  const { page } = await openSample('gauge-visit', { mapFails: true });
  // The style request is aborted here. The key is tapped only after the map has failed, to show
  // that it doesn't depend on it.
  await page.locator('.places-map-wrap.failed').first().waitFor();
  await page.getByLabel('Directions to Tide gauge').click();
  await page.getByText('This app shows the place but gives no directions.').waitFor();
  await page.getByRole('alert').getByText("The map couldn't be loaded.").waitFor();
});
