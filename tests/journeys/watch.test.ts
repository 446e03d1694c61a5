import { expect, test } from 'vitest';
import { addSampleTitles, watch } from '../server/subjects/watch/watch';
import { go, openPaired, type Page, startServer } from './driver';

/**
 * The order matters: the titles must be on the server before the page asks for them, and the tab
 * must be in storage before /media opens. It returns once the first row shows, so that a test can
 * click at once.
 */
async function openWatch(tab: 'movies' | 'shows') {
  const server = await startServer();
  addSampleTitles(server.state(watch));
  const page = await openPaired(server);
  await page.clock.install();
  await page.evaluate((kind) => localStorage.setItem('mivora.media.kind', kind), tab);
  await go(page, '/media');
  await page.getByTestId('watch-row').first().waitFor();
  const writes = () => server.seen('/watch', 'POST').map(({ body }) => body);
  return { server, page, writes };
}

async function showList(page: Page, name: string) {
  await page.getByRole('button', { name: /^Show:/ }).click();
  // Without exact, "Trending" would match "Trending lists" too, and the click would fail on two
  // matches.
  await page.getByRole('menuitemradio', { name, exact: true }).click();
}

test('a show is read as "tv" and written as "show", and a person’s sheet leads back to the title', async () => {
  const { server, page, writes } = await openWatch('shows');
  expect(String(server.seen('/watch', 'GET')[0]?.query)).toContain('kind=tv');

  await page.getByLabel('About Slack Water S2 E1').click();
  await page.getByRole('button', { name: 'Add to watchlist' }).click();
  await page.getByRole('button', { name: 'Remove from watchlist' }).waitFor();
  // The page asked with kind=tv, yet the write must say "show". Comparing the whole array also
  // rules out a second write.
  expect(writes()).toEqual([
    { action: 'watchlist', kind: 'show', ids: { trakt: 201, slug: 'slack-water', tmdb: 201 } },
  ]);

  await page.getByTestId('watch-cast').getByRole('button').first().click();
  await page.getByTestId('watch-person-bio').waitFor();
  await page.getByTestId('watch-back').click();
  await page.getByRole('button', { name: 'Remove from watchlist' }).waitFor();
  expect(await page.getByTestId('watch-back').count()).toBe(0);
});

test('a watched title leaves the discover list, and Undo brings it back; an unknown one stays unmarked', async () => {
  const { server, page, writes } = await openWatch('movies');
  await showList(page, 'Trending');
  const mark = page.getByLabel('Mark The Salt Ledger watched');
  await mark.click();
  await mark.waitFor({ state: 'detached' });

  await page.getByTestId('watch-undo').click();
  await page.getByText('Taken back.').waitFor();
  expect(writes()[1]).toEqual({ ...writes()[0], action: 'unwatched' });
  expect(await page.getByTestId('watch-undo').count()).toBe(0);

  // The server loses its first title while the page still shows it, so the next mark is refused.
  server.state(watch).titles.shift();
  await mark.click();
  await page.getByText('Trakt didn’t know that one.').waitFor();
  expect(await mark.getAttribute('aria-pressed')).toBe('false');
});

test('a free film resumes where it was left, and can be marked watched near its end', async () => {
  const { page, writes } = await openWatch('movies');
  const key = 'mivora.media.watch.free.pos.storm-over-gull-rock';
  // A stored position of 1 second must come out as "#t=1" at the end of the video's address.
  await page.evaluate((name) => localStorage.setItem(name, '1'), key);
  await showList(page, 'Free films');
  await page.getByLabel('About Storm over Gull Rock').click();
  await page.getByTestId('watch-play-free').click();

  const video = page.getByTestId('viewer-video');
  expect(await video.getAttribute('src')).toMatch(/#t=1$/);
  // A track element is never visible, so waiting for the default state would time out.
  await video.locator('track[label=English]').waitFor({ state: 'attached' });
  // The duration is NaN until the metadata have loaded, and setting currentTime to NaN would
  // throw.
  await expect.poll(() => video.evaluate((element: HTMLVideoElement) => element.duration)).toBeGreaterThan(0);
  await video.evaluate((element: HTMLVideoElement) => {
    element.currentTime = element.duration * 0.95;
  });
  await page.getByTestId('free-film-watched').click();
  await page.getByTestId('free-film-watched').getByText('Watched', { exact: true }).waitFor();
  expect(await page.evaluate((name) => localStorage.getItem(name), key)).toBeNull();
  expect(writes()).toMatchObject([{ action: 'watched', kind: 'movie' }]);
});

test('a pending trailer is asked for seven times in all, and no more once the sheet has closed', async () => {
  const { server, page } = await openWatch('movies');
  server.state(watch).trailerPending = true;
  const asked = () => server.seen('/watch/title').length;
  // Jumps the page's clock, then counts. A jump fires a due timer at most once, so the count can't
  // race past 7 between two looks of the poll below.
  const askedAfter = async (ms: number) => {
    await page.clock.fastForward(ms);
    return asked();
  };
  await page.getByLabel('About Paper Herons').click();
  await expect.poll(() => askedAfter(4_000), { timeout: 15_000 }).toBe(7);
  // The poll above ends at the first 7, so five more jumps, 20 seconds in all, show that no eighth
  // request follows.
  for (let turn = 0; turn < 5; turn++) await askedAfter(4_000);
  await page.keyboard.press('Escape');
  expect(asked()).toBe(7);

  await page.getByLabel('About Under the Weir').click();
  await page.getByTestId('watch-more-page').waitFor();
  await page.keyboard.press('Escape');
  await page.getByTestId('watch-sheet').waitFor({ state: 'detached' });
  // 7 requests for the first title and 1 for this one make 8. A repeat still scheduled after
  // closing would fall due in these 30 seconds and make 9.
  expect(await askedAfter(30_000)).toBe(8);
});

test('a chosen list holds when the user comes back, without the search or the list that was open in it', async () => {
  const { page } = await openWatch('movies');
  const shown = page.getByRole('button', { name: /^Show:/ });
  await showList(page, 'Trending lists');
  await page.getByTestId('watch-list-row').first().getByRole('button').first().click();
  await page.getByTestId('watch-list-items').waitFor();
  await page.reload();
  await page.getByTestId('watch-list-row').first().waitFor();
  await page.getByTestId('watch-add').click();
  // Going to the other tab and back is the second way to return, without a reload, and it must
  // close the search too.
  await page.getByRole('button', { name: 'Shows', exact: true }).click();
  await page.getByRole('button', { name: 'Movies', exact: true }).click();
  await page.getByTestId('watch-list-row').first().waitFor();
  expect(await shown.textContent()).toBe('Show: Trending lists');
});

test('with a remote, Down leads from film to film, and OK pauses and plays the one that opens', async () => {
  const { page } = await openWatch('movies');
  await page.setViewportSize({ width: 960, height: 540 });
  await page.evaluate(() => localStorage.setItem('mivora.dpad', '1'));
  await page.reload();
  const press = async (key: string) => {
    await page.keyboard.press(key);
    return page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent?.trim());
  };
  const follow = async (key: string, times: number) => {
    const path: unknown[] = [];
    while (path.length < times) path.push(await press(key));
    return path;
  };

  await showList(page, 'Trending');
  await page.getByRole('button', { name: 'Load more' }).waitFor();
  const films = await page.getByLabel(/^About /).evaluateAll((all) => all.map(({ ariaLabel }) => ariaLabel));
  await page.getByRole('button', { name: /^Show:/ }).focus();
  expect(await follow('ArrowDown', 5)).toEqual(films.slice(0, 5));
  // The focus is on the fifth film, so four presses up pass the fourth, third, second and first.
  expect(await follow('ArrowUp', 4)).toEqual(films.slice(0, 4).reverse());
  await page.getByRole('button', { name: 'Load more' }).press('Enter');
  const added = page.getByLabel(/^About /).nth(films.length);
  await added.waitFor();
  // The first new film has the focus, where OK does nothing.
  await page.keyboard.press('Enter');
  expect(await follow('ArrowDown', 1)).toEqual([await added.getAttribute('aria-label')]);

  await showList(page, 'Free films');
  await page.getByLabel('About Storm over Gull Rock').press('Enter');
  await page.getByTestId('watch-play-free').waitFor();
  expect(await follow('ArrowDown', 2)).toEqual(['Add to watchlist', 'Play']);
  expect(await page.getByTestId('watch-sheet').evaluate((sheet) => sheet.scrollTop)).toBe(0);

  await page.keyboard.press('Enter');
  const film = page.getByTestId('viewer-video');
  const isPaused = () => film.evaluate((video: HTMLVideoElement) => video.paused);
  // A film that reaches its end counts as paused, so a short one has to loop or the checks below
  // could fail.
  await film.evaluate((video: HTMLVideoElement) => {
    video.loop = true;
  });
  await expect.poll(isPaused).toBe(false);
  // The second of two quick presses would not count.
  await page.waitForTimeout(500);
  await page.keyboard.press('Enter');
  expect(await isPaused()).toBe(true);
  // The film has played so briefly that a step back ends at its start, and being paused, it stays
  // at exactly 0.
  await page.keyboard.press('ArrowLeft');
  expect(await film.evaluate((video: HTMLVideoElement) => video.currentTime)).toBe(0);
  await page.keyboard.press('Enter');
  expect(await isPaused()).toBe(false);
  // Whoever watches on has left Close, too. And while a film has the focus, the browser shows its controls over the picture.
  for (const way of ['ArrowDown', 'ArrowUp']) {
    await page.keyboard.press(way);
    await page.clock.fastForward(3_000);
    expect(await page.evaluate(() => document.activeElement?.role)).toBe('dialog');
  }
});
