/*
 * Checks that a list returns to the rows it showed before the user left it. Each test notes the
 * height of one row on the screen, leaves by a click, comes back by one or more ways, and polls
 * until the row is at that height again. What is compared is the row's place in the viewport, not
 * the scroll offset, so rows above it may change their size.
 */
import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { sampleServer } from '../server/samples';
import { library } from '../server/subjects/library/library';
import { songTrack } from '../server/subjects/music/sampleTracks';
import { openPaired, startForTest, startServer } from './driver';

/** Scrolls a row to the middle of the page. Returns a check that it is there again. */
async function bringToMiddle(row: Locator) {
  // A row that is absent gives NaN, and no comparison with NaN holds, so the poll waits for it.
  const topOf = async () => (await row.boundingBox())?.y ?? Number.NaN;
  await row.evaluate((element) => element.scrollIntoView({ block: 'center' }));
  // The browser tells the page of a scroll in its next frame.
  await row.page().waitForTimeout(100);
  const top = await topOf();
  return () => expect.poll(async () => Math.abs((await topOf()) - top)).toBeLessThan(4);
}

test('a settings page comes back at the same rows, also when its sections load slowly', async () => {
  const server = await startForTest(sampleServer({ port: 0 }));
  const page = await openPaired(server, '/settings/speech');
  const voice = page.locator('a[href="/settings/voice"]');
  await voice.waitFor();
  // Sections that load late could still move the row after its place is noted.
  await page.waitForTimeout(1_000);
  const isBack = await bringToMiddle(voice);
  await voice.click();
  // The other page starts at the top, so the old place has to be restored rather than simply kept.
  await expect.poll(() => page.evaluate(() => scrollY)).toBe(0);

  // The answer is held until the row is drawn again, so this section comes in after the return has
  // begun.
  const release = server.hold('/speech/default');
  await page.getByRole('link', { name: 'Back' }).click();
  await voice.waitFor();
  release();
  await isBack();
  await page.reload();
  await isBack();
});

test('the list of artists comes back at the same rows', async () => {
  const server = await startServer();
  const songs = Array.from({ length: 700 }, (_, at) => songTrack(`Song ${at}`, `Artist ${at}`));
  server.state(library).items = songs.map((song, at) => ({ ...song, kind: 'music', at: 9_000 - at }));
  const page = await openPaired(server, '/media');
  const key = (name: string) => page.getByRole('button', { name, exact: true });
  await key('Music').first().click();
  await key('Artists').click();
  const artist = key('Open Artist 129');
  await expect
    .poll(async () => {
      // The wheel acts on what lies under the mouse. Each round scrolls 800 px further until the
      // row is in the page.
      await page.mouse.move(190, 500);
      await page.mouse.wheel(0, 800);
      return artist.isVisible();
    })
    .toBe(true);
  const isBack = await bringToMiddle(artist);

  await artist.click();
  await key('All Artists').click();
  await isBack();
  await artist.click();
  await key('All Artists').waitFor();
  // A missing function gives undefined, so this also fails if the page has none to offer.
  expect(await page.evaluate(() => window.__mivoraBack?.())).toBe(true);
  await isBack();

  await page.locator('.menu-key').click();
  await page.getByRole('link', { name: /^Settings/ }).click();
  await page.getByRole('heading', { name: 'Settings' }).waitFor();
  await page.goBack();
  await isBack();
});

test('the results of a search come back at the same rows', async () => {
  const tides = sampleThread(
    'Tides',
    numberedMessages(30, (at) => `Gauge reading ${at + 1}`),
  );
  const page = await openPaired(await startServer([tides]), '/find?q=gauge');
  const hit = page.getByRole('link', { name: /Gauge reading 12$/ });
  await hit.waitFor();
  const isBack = await bringToMiddle(hit);
  await hit.click();
  await page.waitForURL(/\/t\//);
  await page.goBack();
  await isBack();
});
