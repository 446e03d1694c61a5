/*
 * Checks the map page in a browser whose location, permission and clock the tests control, with no
 * server behind the app. Requests over https get an empty map style, so nothing depends on real
 * tiles. What the map does is read from outside, by the buttons, the alerts and the place of a
 * label on the screen. Tests that replace a browser function first open a blank page, because such
 * a script takes effect from the next page load.
 */
import { expect, test } from 'vitest';
import { go, openApp, type Page } from './driver';

/**
 * Serves both as the place the map leads to and as the place where the device is, so the two
 * coincide until a test moves the device.
 */
const quay = { latitude: 60.4, longitude: 5.3, accuracy: 40 };
const quayMap = `/maps?to=${quay.latitude},${quay.longitude}&toName=Quay`;

/** Opens the app without a server, and then a map without streets. */
async function openMap(path: string, options: Parameters<typeof openApp>[1] = {}): Promise<Page> {
  // The blank page comes first so that the route is in place before the map asks for its style.
  // The answer is a valid style with no sources and no layers.
  const page = await openApp('about:blank', options);
  await page.route(/^https:/, (route) => route.fulfill({ json: { version: 8, sources: {}, layers: [] } }));
  await go(page, path);
  return page;
}

const backToMe = (page: Page) => page.getByRole('button', { name: 'Back to where you are', exact: true });

test('a refused location is told after a press, and found once it is allowed', async () => {
  const page = await openMap(quayMap, { permissions: [] });
  const refusal = page.getByRole('alert').getByText("Couldn't get your location");
  await backToMe(page).waitFor();
  // The count is taken at once, so the button is awaited first. A refusal must stay silent until
  // the user asks for their location.
  expect(await refusal.count()).toBe(0);
  await backToMe(page).click();
  await refusal.waitFor();

  // The page is not reloaded after the grant, so the second press has to ask for the position
  // afresh.
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation(quay);
  await backToMe(page).click();
  await refusal.waitFor({ state: 'detached' });
});

test('the map follows the user after a press, until they move it', async () => {
  const page = await openMap(quayMap, { permissions: ['geolocation'], geolocation: quay });
  const label = page.locator('.place-label');
  // The label is tied to the quay, so its distance from the left edge tells how the map has moved:
  // a map that follows the user east pushes it left. Without a box the result is NaN, which is
  // less than nothing, so a poll goes on trying.
  const left = async () => Math.round((await label.boundingBox())?.x ?? Number.NaN);
  // The degrees count from the quay and not from the last position: 0.001, 0.002 and 0.004 put the
  // user at 5.301, 5.302 and 5.304.
  const walkEast = (degrees: number) => page.context().setGeolocation({ ...quay, longitude: quay.longitude + degrees });
  await label.waitFor();
  const start = await left();
  await walkEast(0.001);
  await page.waitForTimeout(500);
  expect(await left()).toBe(start);

  await backToMe(page).click();
  await expect.poll(left).toBeLessThan(start - 10);
  const pressed = await left();
  await walkEast(0.002);
  await expect.poll(left).toBeLessThan(pressed - 10);

  // A drag of 60 px to the right, in five moves. The second that follows lets the map come to
  // rest, and the one after the walk gives it time to follow wrongly.
  await page.mouse.move(200, 300);
  await page.mouse.down();
  await page.mouse.move(260, 300, { steps: 5 });
  await page.mouse.up();
  await page.waitForTimeout(1_000);
  const moved = await left();
  await walkEast(0.004);
  await page.waitForTimeout(1_000);
  expect(await left()).toBe(moved);
});

test('the speed shows while positions come', async () => {
  const page = await openMap('about:blank', { permissions: ['geolocation'], clock: true });
  await page.addInitScript((coords) => {
    // Reports one position and then no more. The speed is in metres per second, so 15 becomes 15 ×
    // 3.6 = 54 km/h. The timeout lets the call return its id before the position arrives.
    navigator.geolocation.watchPosition = (tell) => {
      setTimeout(() => tell({ coords: { ...coords, speed: 15 } } as unknown as GeolocationPosition));
      return 1;
    };
  }, quay);
  await go(page, '/maps');
  const speed = page.getByRole('button', { name: 'Going 54 km/h' });
  await speed.waitFor();
  // No second position comes, so after 10 s on the page's clock the speed is too old to show.
  await page.clock.fastForward(10_000);
  await speed.waitFor({ state: 'detached' });
});

test('a device that can’t draw maps lists the places', async () => {
  const page = await openMap('about:blank');
  await page.addInitScript(() => {
    // With no drawing context to be had, the map can't start, as on a device without WebGL.
    HTMLCanvasElement.prototype.getContext = () => null;
  });
  await go(page, quayMap);
  await page.getByText("The map can't be drawn on this device.").waitFor();
  await page.getByRole('listitem').getByText('Quay').waitFor();
  // Without a place in the address there is nothing to list, so an alert is shown instead. It
  // offers no Retry, as another try would meet the same device.
  await go(page, '/maps');
  await page.getByRole('alert').getByText("The map couldn't be loaded.").waitFor();
  expect(await page.getByRole('button', { name: 'Retry' }).count()).toBe(0);
});
