import { expect, test } from 'vitest';
import type { StandIn, StandInOptions } from '../server/StandIn';
import { discoverMusic } from '../server/subjects/library/discover';
import { library } from '../server/subjects/library/library';
import { mediaPeople } from '../server/subjects/library/mediaPeople';
import { podcasts } from '../server/subjects/library/podcasts';
import { music } from '../server/subjects/music/player';
import { songTrack } from '../server/subjects/music/sampleTracks';
import { addSamplePractices, practice } from '../server/subjects/practice/practice';
import { go, openPaired, type Page, pairingPath, startServer } from './driver';

/**
 * With a string, exact demands the whole name, so 'Music' does not match the key 'Pause music'.
 * Playwright ignores it for a pattern, which is why the patterns passed in here carry their own
 * anchor.
 */
const key = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Reads the titles that are in the DOM at this moment, without waiting. A long list holds just the
 * rows near the view, so the result need not be the whole list.
 */
const titles = (page: Page) => page.locator('.library-list .media-row-title').allTextContents();
/**
 * Gives undefined until a first POST to the path has arrived, so callers poll or first wait for a
 * sign on the page.
 */
const lastBody = (server: StandIn, path: string) => server.seen(path, 'POST').at(-1)?.body;

/** Opens a tab of the media page on a server with the sample library. */
async function openLibrary(tab: string, prepare?: (server: StandIn) => void, options?: StandInOptions) {
  const server = await startServer([], options);
  library.samples?.(server.state(library), server);
  discoverMusic.samples?.(undefined, server);
  podcasts.samples?.(server.state(podcasts), server);
  mediaPeople.samples?.(server.state(mediaPeople), server);
  // Runs after the samples, so that it can replace them, and before the page opens, so that the
  // first load already gets its data.
  prepare?.(server);
  const page = await openPaired(server, '/media');
  await key(page, tab).first().click();
  await page.getByTestId('media-recent-row').first().waitFor();
  return { server, page };
}

/**
 * The falling times make Song 1 the newest: of 40 songs, Song 1 gets 9000 and Song 40 gets 8961.
 * The assignment replaces the sample items instead of adding to them.
 */
const addSongs = (length: number) => (server: StandIn) => {
  const songs = Array.from({ length }, (_, at) => songTrack(`Song ${at + 1}`, 'Tidepool'));
  server.state(library).items = songs.map((song, at) => ({ ...song, kind: 'music', at: 9_000 - at }));
};

/**
 * The key carries the current choice after "Show: ", so it is found by its beginning. A string
 * name also matches a part of an entry's name, hence the first match is taken.
 */
async function show(page: Page, name: string | RegExp): Promise<void> {
  await key(page, /^Show: /).click();
  await page.getByRole('menuitemradio', { name }).first().click();
}

test.each([
  ['Music', ['Liked', 'Albums', 'For you', 'Made for you', 'Top songs']],
  ['Podcasts', ['Most played', 'Top podcasts', 'Following']],
  ['Books', ['All books', 'Finished']],
])('in %s, a search without a hit says so, and not that the list is empty', async (tab, lists) => {
  const { page } = await openLibrary(tab);
  const nothing = page.getByText('Nothing found for “zzzz”.');
  const box = page.locator('.room-filter textarea');
  for (const list of lists) {
    await show(page, list);
    await box.fill('zzzz');
    await nothing.waitFor();
    // The message has to go before the next list is chosen. Otherwise the wait in the next round
    // could be met by the message left over from this one.
    await box.fill('');
    await nothing.waitFor({ state: 'detached' });
  }
});

test('a tap on a row gives the player its place at once, so that the list stays where it is once it plays', async () => {
  const { server, page } = await openLibrary('Music', (one) => addSamplePractices(one.state(practice)));
  for (const [tab, path, testId] of [
    ['Music', '/music', 'media-recent-row'],
    ['Practice', '/practice', 'practice-row'],
  ] as const) {
    // Empties the player for this round. A song left from the round before could keep the mini
    // player on screen, and the wait for it below would then prove nothing.
    server.state(music).player.load([]);
    await key(page, tab).first().click();
    const rows = page.getByTestId(testId);
    const top = async () => (await rows.first().boundingBox())?.y;
    // The answer to this path is held back until release() is called, so the mini player awaited
    // below has to come from the tap alone.
    const release = server.hold(path);
    await rows.nth(1).getByRole('button', { name: /^Play/ }).click();
    await page.getByTestId('media-mini-player').waitFor();
    const before = await top();
    release();
    // The pause key shows that playback has reached the page. Measuring earlier could miss a shift
    // that comes with it.
    await key(page, 'Pause music').waitFor();
    expect(await top()).toBe(before);
  }
});

test('a song that is played again comes first, and the rows in sight stay where they are', async () => {
  const { page } = await openLibrary('Music', addSongs(40));
  const next = key(page, 'Play Song 10 again');
  await key(page, 'Play Song 9 again').evaluate((row) => row.scrollIntoView());
  await key(page, 'Play Song 9 again').click();
  await page.getByTestId('media-mini-player').waitFor();
  const before = (await next.boundingBox())?.y;
  // Song 8 directly before Song 10 means that Song 9 has left its old place. Only then does the
  // comparison of Song 10's position say anything.
  await expect.poll(async () => (await titles(page)).join()).toMatch(/Song 8,Song 10/);
  expect((await next.boundingBox())?.y).toBe(before);
  await page.keyboard.press('Home');
  await expect.poll(async () => (await titles(page))[0]).toBe('Song 9');
});

test('the list stays where it is when a second song plays, and the first comes to its top only then', async () => {
  // The pace of the server's lists and the wait further down share this value. A shorter wait
  // could measure before a list that was asked for at the first tap has come.
  const listsLagMs = 1_000;
  const { page } = await openLibrary('Music', addSongs(40), { pace: { lists: [listsLagMs, listsLagMs] } });
  const row = (n: number) => key(page, `Play Song ${n} again`);
  await row(7).evaluate((one) => one.scrollIntoView());
  await row(12).click();
  await key(page, 'Pause music').waitFor();
  await page.waitForTimeout(listsLagMs);
  const before = (await row(14).boundingBox())?.y;
  await row(14).click();
  // Song 11 next to Song 13 shows that Song 12, the first one played, has now left its old place.
  // Song 14, which was just tapped, must not have moved on the screen.
  await expect.poll(async () => (await titles(page)).join()).toMatch(/Song 11,Song 13/);
  expect((await row(14).boundingBox())?.y).toBe(before);
});

test('a saved link is managed by a hold, played by a tap, and added by pasting', async () => {
  const { server, page } = await openLibrary('Podcasts');
  await show(page, 'Saved links');
  const lecture = key(page, /^Play A lecture/);
  const sheet = page.getByRole('dialog', { name: 'Remove a saved item' });
  // The button stays down until the sheet is there, which makes this a hold. The empty list of
  // POSTs to /music below proves that letting go did not also count as a tap that plays.
  await lecture.hover();
  await page.mouse.down();
  await sheet.waitFor();
  await page.mouse.up();
  await sheet.getByTestId('link-download').click();
  await page.getByText('for offline.').waitFor();
  await page.locator('.media-row-badge', { hasText: '⬇' }).waitFor();
  expect(server.seen('/music', 'POST')).toEqual([]);

  await lecture.click();
  await expect.poll(() => lastBody(server, '/music')).toMatchObject({ action: 'book' });

  await key(page, /^Play Restoring/).click({ button: 'right' });
  await key(page, 'Clear download').click();
  await page.getByText('The link stays.').waitFor();
  // keep_link separates clearing the download from removing the link itself, which the steps after
  // this do through the About dialog and a second confirmation.
  expect(lastBody(server, '/media/links')).toMatchObject({ action: 'remove', keep_link: true });

  await key(page, /^About Restoring/).click();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^Remove/ })
    .click();
  await sheet.getByRole('button', { name: 'Remove' }).click();
  await key(page, /^Play Restoring/).waitFor({ state: 'detached' });

  await show(page, 'Most played');
  const field = page.getByLabel('Add a podcast');
  await field.fill('nonsense');
  await field.press('Enter');
  await page.getByRole('alert').getByText('that is not a link').waitFor();
  await page.reload();
  // Refused text survives the reload, so nothing typed is lost. An accepted link empties the
  // field, as the last check shows; the spaces around that link do no harm.
  await expect.poll(() => field.inputValue()).toBe('nonsense');
  await field.fill(' https://talks.example/1 ');
  await field.press('Enter');
  await key(page, 'Play A link from talks.example again').waitFor();
  expect(await field.inputValue()).toBe('');
});

test('an album asks on which Spotify device to play, or for one to be opened', async () => {
  const { server, page } = await openLibrary('Music');
  // splice(0) empties the server's own array and returns what was in it. Putting the devices back
  // later plays the part of the user opening Spotify while the dialog waits.
  const devices = server.state(library).spotifyDevices.splice(0);
  await show(page, 'Albums');
  await key(page, 'Play Low Water on Spotify').click();
  const closed = page.getByRole('dialog', { name: "Spotify isn't open" });
  await closed.waitFor();
  server.state(library).spotifyDevices = devices;
  await closed.getByRole('button', { name: 'Play' }).click();
  await key(page, 'Kitchen speaker').click();
  await page.getByText('Playing on Spotify: Kitchen speaker').waitFor();
  expect(lastBody(server, '/music')).toEqual({ action: 'spotify', uri: 'album:low-water', device: 'kitchen' });
});

test('a long list renders only what is near, and is searched as a whole', async () => {
  const { server, page } = await openLibrary('Music', addSongs(2_000));
  expect((await titles(page)).length).toBeLessThan(40);
  await expect
    .poll(
      async () => {
        // End is pressed again at each attempt, so a list that still grows while it is scrolled is
        // followed down to its last row.
        await page.keyboard.press('End');
        return (await titles(page)).at(-1);
      },
      { timeout: 8_000 },
    )
    .toBe('Song 2000');
  await page.keyboard.press('Home');
  await page.getByPlaceholder('Find in Music').fill('song 1999');
  await expect.poll(() => titles(page)).toEqual(['Song 1999']);
  // The rows already show the hit, but the server must be asked as well. The space arrives as %20
  // in the recorded query.
  await expect.poll(() => server.seen('/music/recent').at(-1)?.query, { timeout: 8_000 }).toBe('q=song%201999');
});

test('artists are narrowed by place and open as a profile', async () => {
  const { server, page } = await openLibrary('Music');
  await key(page, 'Artists').click();
  await show(page, /^United Kingdom/);
  await show(page, /^Cornwall/);
  await expect.poll(async () => (await titles(page)).sort()).toEqual(['The Harbour Lights', 'Tidepool']);
  await key(page, 'Open Tidepool').click();
  await page.getByText('Penzance, Cornwall, United Kingdom', { exact: true }).waitFor();
  await key(page, 'All Artists').click();
  await key(page, 'Open Tidepool').click();
  await page.getByTestId('media-recent-row').filter({ hasText: '13:19' }).getByLabel(/^Play/).click();
  // The row labelled 13:19 starts the player at that place: 13 × 60 + 19 = 799 seconds.
  await expect.poll(() => lastBody(server, '/music')).toMatchObject({ action: 'play', start: 799 });
  // The profile was opened twice but fetched once, so the second opening has to use what the page
  // already holds.
  expect(server.seen('/media/person')).toHaveLength(1);
});

test('discovered songs are liked by name and come page by page', async () => {
  const { server, page } = await openLibrary('Music');
  // Liked is chosen first because removing "For you" at the end must lead back to it.
  await show(page, 'Liked');
  await show(page, 'For you');
  const like = key(page, 'Like The Harbour Lights – Lantern Song');
  await like.click();
  await page.getByText('Liked: The Harbour Lights – Lantern Song').waitFor();
  expect(lastBody(server, '/music')).toEqual({
    action: 'like',
    find: { artist: 'The Harbour Lights', title: 'Lantern Song' },
  });
  await page.getByTestId('music-discover-more').click();
  await expect.poll(() => page.getByTestId('music-discover-row').count()).toBe(12);
  expect(await like.isDisabled()).toBe(true);
  // The words come in another order than in the label, title before artist, and still have to find
  // the one row.
  await page.getByPlaceholder('Find in Music').fill('lantern song the harbour');
  await expect.poll(() => page.getByTestId('music-discover-row').count()).toBe(1);
  await key(page, 'Remove For you').click();
  await key(page, 'Show: Liked').waitFor();
});

test('the search of all media leads to a show, which is played and unfollowed', async () => {
  const { server, page } = await openLibrary('Books');
  await page.getByTestId('media-search-key').click();
  await page.getByRole('searchbox', { name: 'Search all media' }).fill('slack');
  await page.getByTestId('media-search-all-podcast').click();
  await page.getByTestId('podcast-show-row').getByText('Slack Water').click();

  const sheet = page.getByTestId('podcast-sheet');
  await sheet.getByTestId('podcast-episodes-more').click();
  await key(page, 'Play Our first year').click();
  await sheet.getByText('Playing: Our first year').waitFor();
  expect(server.state(music).player.track?.title).toBe('Our first year');

  await sheet.getByTestId('podcast-author').click();
  await key(page, 'Night Sky Notes').click();
  await sheet.getByTestId('podcast-back').click();
  await key(page, 'Following ✓').click();
  // The name in this message also proves that the back key returned from Night Sky Notes to Slack
  // Water before the unfollowing.
  await sheet.getByText('No longer following Slack Water').waitFor();
  await page.keyboard.press('Escape');
  expect(await page.getByTestId('podcast-show-row').textContent()).not.toContain('following');
});

test('once a second server is paired, the media page and its empty library say whose they are', async () => {
  const { page } = await openLibrary('Music');
  const heading = page.locator('.media-page > header');
  expect(await heading.innerText()).toBe('Media');

  // The second server gets no samples, so its library is empty, and the page has to name the
  // server in that empty state.
  await go(page, pairingPath(await startServer([], { name: 'Boathouse', code: 'BOAT5678' })));
  await key(page, 'Pair').click();
  await page.waitForURL(({ pathname }) => pathname === '/');
  await go(page, '/media');
  await page.getByText('This one is on Boathouse.').waitFor();
  expect(await heading.innerText()).toMatch(/^Media\s+Boathouse$/);
});
