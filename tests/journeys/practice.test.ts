/*
 * Works the list of practices in a page with a fake clock: removing, adding, styling, uploading,
 * and above all keeping videos on the device. The tests change the state of the sample server by
 * hand, hold its answers or stop it, advance the page's timers, and compare what is on screen with
 * the requests the server saw. A video is kept in three steps: the page asks the server to get it
 * ready, asks again until it is, and then fetches and stores the file.
 */
import { expect, test } from 'vitest';
import { music } from '../server/subjects/music/player';
import { addSamplePractices, practice } from '../server/subjects/practice/practice';
import { go, longPress, openPaired, startServer } from './driver';

async function openPractice() {
  const server = await startServer();
  addSamplePractices(server.state(practice));
  // Tall enough for the whole list, so that no scrolling folds the bars.
  const page = await openPaired(server, '/', { viewport: { width: 390, height: 1_600 } });
  await page.route(/ytimg/, (route) => route.abort());
  // Installed before the list opens, so that the tests can move the timers of the list forward.
  await page.clock.install();
  // Stored before the media page opens, which then starts with practices.
  await page.evaluate(() => localStorage.setItem('mivora.media.kind', 'practice'));
  await go(page, '/media');
  await page.getByTestId('practice-row').first().waitFor();
  const sent = () => server.seen('/practice', 'POST').map(({ body }) => body);
  return { server, page, sent };
}

test('a feed without episodes can’t be played, but a hold removes it', async () => {
  const { page, sent } = await openPractice();
  const feed = page.getByLabel('Play Ten Breaths');
  // The force skips Playwright's wait for an enabled key. It also leaves the mouse there, where
  // the hold below begins.
  await feed.click({ force: true });
  await page.mouse.down();
  await page.getByText('Remove the podcast “Ten Breaths”?').waitFor();
  await page.mouse.up();
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  // Its row goes before the server has heard of it.
  await feed.waitFor({ state: 'detached' });
  await expect.poll(sent).toEqual([{ action: 'remove', id: 'https://tenbreaths.example/feed.xml' }]);
});

test('a practice that is removed takes its video on this device along', async () => {
  const { server, page } = await openPractice();
  // A time long past, so each video counts as ready at once.
  for (const item of server.state(practice).items) item.ready_at = 1;
  await page.getByLabel('Save Yin for tight hips to watch offline').click();
  await page.getByLabel('Saved on this phone: remove Yin for tight hips').waitFor();
  await longPress(page.getByLabel('Play Yin for tight hips'));
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  const kept = () =>
    page.evaluate(
      () =>
        new Promise((resolve) => {
          indexedDB.open('mivora-offline-videos').onsuccess = ({ target }) => {
            const { result: db } = target as IDBOpenDBRequest;
            const count = db.transaction('videos').objectStore('videos').count();
            count.onsuccess = () => resolve(count.result);
            // Closing waits for the running count. A connection left open could block later
            // changes to the database.
            db.close();
          };
        }),
    );
  await expect.poll(kept).toBe(0);
});

test('while a link is being added, a tap on a practice sends nothing and leaves a line in the trail', async () => {
  const { server, page, sent } = await openPractice();
  // With the answer held back, the link is still being added when the tap comes.
  const release = server.hold('/practice');
  await page.getByLabel(/^Add a practice/).fill('https://youtu.be/eveStretch1');
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByLabel('Play Slow morning flow').click({ force: true });
  release();
  await page.getByText('Added Evening stretch').waitFor();
  expect(sent()).toEqual([{ action: 'add', url: 'https://youtu.be/eveStretch1' }]);
  // Both storages are joined into one line of JSON, so the pattern does not depend on where the
  // trail is kept.
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage, ...sessionStorage }))).toMatch(
    /Slow morning flow.* sent nothing/,
  );
});

test('a video is kept once the server has it ready, plays from the copy, and is handed over when the page hides', async () => {
  const { server, page, sent } = await openPractice();
  const state = server.state(practice);
  // An hour's delay keeps the server from finishing on its own; the test sets ready_at when it
  // wants the video ready.
  state.keepDelayMs = 3_600_000;
  await page.getByLabel('Save Yin for tight hips to watch offline').click();
  await page.getByText('Getting Yin for tight hips ready to save').waitFor();
  expect(sent()).toHaveLength(1);

  for (const item of state.items) item.ready_at = 1;
  const saved = page.getByLabel('Saved on this phone: remove Yin for tight hips');
  // Each round moves the page's clock by 10 seconds, so its timers for asking again run without a
  // real wait.
  await expect.poll(() => page.clock.fastForward(10_000).then(() => saved.count()), { timeout: 8_000 }).toBe(1);
  await page.getByText('Getting Yin for tight hips ready to save').waitFor({ state: 'detached' });
  expect(server.seen('/practice/video.webm').map(({ headers }) => headers.authorization)).toEqual([undefined]);

  await page.reload();
  await page.getByTestId('practice-row').first().waitFor();
  // The copy does not wait for a server that keeps silent.
  const release = server.hold('/practice');
  await page.getByLabel('Watch Yin for tight hips').click();
  const video = page.getByTestId('viewer-video');
  await expect.poll(() => page.clock.fastForward(500).then(() => video.count())).toBe(1);
  release();
  // A blob address stands for data held by the browser, not for a file on the server.
  expect(await video.getAttribute('src')).toMatch(/^blob:/);
  await video.evaluate(async (element: HTMLVideoElement) => {
    await element.play();
    element.currentTime = 1.2;
    // The page is not really hidden here, so both properties are overlaid on the document and the
    // event is sent by hand.
    Object.defineProperties(document, { visibilityState: { value: 'hidden' }, hidden: { value: true } });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await video.waitFor({ state: 'detached' });
  // The position of 1.2 seconds arrives as a whole 1.
  await expect.poll(() => sent().at(-1)).toEqual({ action: 'play', id: 'yin-for-tight-hips', at: 1 });

  await saved.click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove' }).click();
  await page.getByLabel('Save Yin for tight hips to watch offline').waitFor();
});

test('a video is kept while another tab is open and over a reload, and plays without the server', async () => {
  const { server, page } = await openPractice();
  const state = server.state(practice);
  state.keepDelayMs = 3_600_000;
  await page.getByLabel('Save Yin for tight hips to watch offline').click();
  await page.getByText('Getting Yin for tight hips ready to save').waitFor();
  await page.getByRole('button', { name: 'Books' }).click();
  await page.reload();
  await page.getByRole('button', { name: 'Practice', exact: true }).waitFor();
  // A question that gets lost is asked again.
  server.faults.push({ path: '/practice', times: 1, do: 500 });
  for (const item of state.items) item.ready_at = 1;
  const fetched = () => server.seen('/practice/video.webm').length;
  await expect.poll(() => page.clock.fastForward(10_000).then(fetched), { timeout: 8_000 }).toBe(1);
  await page.getByRole('button', { name: 'Practice', exact: true }).click();
  await page.getByLabel('Saved on this phone: remove Yin for tight hips').waitFor();

  // From here both the reload and the video have to do without the server.
  await server.stop();
  await page.reload();
  await page.getByText(/^Could not reach/).waitFor();
  await page.getByLabel('Watch Yin for tight hips').click();
  const video = page.getByTestId('viewer-video');
  await expect.poll(() => page.clock.fastForward(500).then(() => video.count())).toBe(1);
  expect(await video.getAttribute('src')).toMatch(/^blob:/);
  // Nobody can take over, so it waits where it was.
  const paused = video.evaluate(async (element: HTMLVideoElement) => {
    await element.play();
    Object.defineProperties(document, { visibilityState: { value: 'hidden' }, hidden: { value: true } });
    document.dispatchEvent(new Event('visibilitychange'));
    // Read right after the event, so the page has to pause the video within its handler.
    return element.paused;
  });
  expect(await paused).toBe(true);
  await page.getByTestId('media-error').waitFor();
  expect(await video.count()).toBe(1);
});

test('a video that the server gets ready for another device shows how far that is, and can be kept here, too', async () => {
  const { server, page, sent } = await openPractice();
  // Ready in an hour, thus still under way, with 40 percent done in the list of downloads.
  for (const item of server.state(practice).items) item.ready_at = Date.now() + 3_600_000;
  server.state(music).downloads = [{ id: 'yinHips0001', purpose: 'practice', title: 'Yin for tight hips', pct: 40 }];
  await page.reload();
  await page.getByTestId('practice-keep-pct').getByText('40%').waitFor();
  await page.getByLabel('Save Yin for tight hips to watch offline').click();
  await expect.poll(sent).toEqual([{ action: 'keep', id: 'yin-for-tight-hips' }]);
});

test('a video whose upload ends after the user has come back is listed', async () => {
  const { server, page } = await openPractice();
  const release = server.hold('/upload');
  const film = { name: 'Sun salute.mp4', mimeType: 'video/mp4', buffer: Buffer.from('film') };
  await page.getByTestId('practice-upload-input').setInputFiles(film);
  await page.getByText('Sending Sun salute.mp4').waitFor();
  await page.getByRole('button', { name: 'Menu', exact: true }).click();
  await page.locator('a[href="/about"]').click();
  const rows = page.getByTestId('practice-row');
  await rows.first().waitFor({ state: 'detached' });
  await page.goBack();
  // One request came with the first visit, the second with the return. The upload ends after both
  // were sent, so the list has to take in the new row later.
  await expect.poll(() => server.seen('/practice', 'GET').length).toBe(2);
  await rows.first().waitFor();
  release();
  await rows.filter({ hasText: 'Sun salute' }).waitFor();
});

test('a practice moves to a new style from its About sheet, and a site’s track shows its widget', async () => {
  const { page, sent } = await openPractice();
  await page.getByLabel('About Slow morning flow').click();
  await page.getByRole('button', { name: 'Remove…' }).click();
  await page.getByRole('button', { name: 'Change…' }).click();
  // The blanks around the name are gone in the request, and the style is put below Yoga and Flow.
  await page.getByLabel('A new style').fill(' Sunrise ');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(sent()).toEqual([{ action: 'style', id: 'slow-morning-flow', path: ['Yoga', 'Flow', 'Sunrise'] }]);

  await page.getByLabel('Play Kindness for a tired mind').click();
  await page.getByTitle('Kindness for a tired mind').waitFor();
  await page.getByRole('button', { name: 'Stop', exact: true }).click();
  await page.locator('iframe').waitFor({ state: 'detached' });
});

test('with the keyboard up, the words that are searched for and the first result are in sight', async () => {
  const { page } = await openPractice();
  // The lower viewport stands in for an open keyboard.
  await page.setViewportSize({ width: 390, height: 460 });
  const search = page.getByPlaceholder('Find a practice');
  await search.click();
  await page.keyboard.type('kind');
  const found = page.getByTestId('practice-row').first();
  await found.getByText('Kindness').waitFor();
  await page.getByTestId('ask-composer').waitFor({ state: 'hidden' });
  const { height: header = 0 } = (await page.locator('header.bar').boundingBox()) ?? {};
  for (const line of [search, found]) {
    const { y = 0, height = 0 } = (await line.boundingBox()) ?? {};
    // Each line has to lie between the header's height and 460. A missing box has a y of 0 and
    // fails here.
    expect(y).toBeGreaterThanOrEqual(header);
    expect(y + height).toBeLessThanOrEqual(460);
  }
});
