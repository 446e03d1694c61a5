/*
 * Takes pictures of the media screen in dark and in light, with one paired server, with two, and
 * with Music chosen, for a person to look at, as nothing is asserted.
 */
import { test } from 'vitest';
import { sampleServer, secondSampleServer } from '../server/samples';
import { go, openPaired, pairingPath, startForTest } from './driver';

test('shots', { timeout: 180_000 }, async () => {
  const home = await startForTest(sampleServer({ port: 0 }));
  const other = await startForTest(secondSampleServer({ port: 0 }));
  for (const colorScheme of ['dark', 'light'] as const) {
    // Each scheme starts again from a page that is paired with `home`, and the first picture is
    // taken before `other` joins. Its context is closed at the end of the round.
    const page = await openPaired(home, '/', { colorScheme });
    await go(page, '/media');
    await page.getByTestId('media-now-row').waitFor();
    await page.waitForTimeout(1000);
    await page.screenshot({ path: `/tmp/h8shots/media-one-${colorScheme}.png` });
    await go(page, pairingPath(other));
    await page.getByRole('button', { name: 'Pair', exact: true }).click();
    await page.waitForURL(({ pathname }) => pathname === '/');
    await go(page, '/media');
    await page.getByTestId('media-now-row').waitFor();
    await page.waitForTimeout(1000);
    await page.screenshot({ path: `/tmp/h8shots/media-now-${colorScheme}.png` });
    await page.locator('.media-top').getByRole('button', { name: 'Music' }).click();
    await page.waitForTimeout(1500);
    await page.screenshot({ path: `/tmp/h8shots/media-music-${colorScheme}.png` });
    await page.context().close();
  }
});
