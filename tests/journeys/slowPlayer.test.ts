/*
 * Presses keys on the media and settings pages while the server's state lags behind, and checks
 * that the page shows the new state quickly and doesn't fall back to the old one. Both tests rest
 * on `expectToStay`, which takes a question about the page and asks it again and again for about
 * four seconds. The requests that reached the server show in addition that a hasty second press on
 * Next is not sent.
 */
import { expect, test } from 'vitest';
import { realPace } from '../server/habits/pace';
import { music } from '../server/subjects/music/player';
import { sampleSongs } from '../server/subjects/music/sampleTracks';
import { addSamplePractices, practice } from '../server/subjects/practice/practice';
import { addSampleTitles, watch } from '../server/subjects/watch/watch';
import { go, longPress, openPaired, type Page, startServer } from './driver';

const pace = { ...realPace, answer: [300, 300], slowAnswer: [300, 300] } as const;
const slow = { timeout: 120_000 };

/**
 * Several keys may share a name, so the first is taken. For a pattern such as `/^Show:/`, `exact`
 * has no effect.
 */
const key = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).first();

/** Expects something within half a second, and from then on while the player still says what was before. */
async function expectToStay(isShown: () => Promise<boolean>) {
  // A poll ends at the first true answer, so it can't see the page fall back later. The loop after
  // it asks about every 100 ms for 4 s, and one false answer fails the test.
  await expect.poll(isShown, { timeout: 500, interval: 20 }).toBe(true);
  for (const start = Date.now(); Date.now() < start + 4_000; await new Promise((go) => setTimeout(go, 100))) {
    expect(await isShown()).toBe(true);
  }
}

test('what was pressed shows while the player says what was before, and Next skips one song', slow, async () => {
  const server = await startServer([], { pace });
  music.samples?.(server.state(music), server);
  server.state(music).player.load(sampleSongs);
  const page = await openPaired(server, '/media');
  await key(page, 'Pause music').click();
  await expectToStay(() => key(page, 'Play music').isVisible());

  await key(page, 'Next clip').click();
  await page.waitForTimeout(600);
  expect(await key(page, 'Play music').isEnabled()).toBe(true);
  // `force` skips the wait for the key to be enabled. An ordinary click could wait until the key
  // takes presses again, and then skip a second song.
  await key(page, 'Next clip').click({ force: true });
  await page.getByTestId('now-title-about').getByText('Slack Tide').waitFor();
  expect(server.seen('/music', 'POST').map(({ body }) => body.action)).toEqual(['pause', 'next']);

  await go(page, '/settings/music');
  const mood = page.locator('#music-mood select');
  await mood.selectOption('focus');
  await expectToStay(async () => (await mood.inputValue()) === 'focus');
});

test(
  'what was removed stays away while the lists still have it, also on a page that is opened anew',
  slow,
  async () => {
    const server = await startServer([], { pace });
    addSamplePractices(server.state(practice));
    addSampleTitles(server.state(watch));
    const page = await openPaired(server, '/media');
    const remove = async (row: string, press: (title: string) => Promise<void>) => {
      // The title is read before the press, since afterwards the first row is a different one. The
      // returned check looks for that title among all rows.
      const title = (await page.getByTestId(row).first().locator('.media-row-title').textContent()) ?? '';
      await press(title);
      return async () => (await page.getByTestId(row).filter({ hasText: title }).count()) === 0;
    };

    await key(page, 'Practice').click();
    const isPracticeGone = await remove('practice-row', async () => {
      await longPress(page.getByTestId('practice-row').first().getByRole('button', { name: /^Play/ }));
      await page.getByRole('dialog').getByRole('button', { name: 'Remove', exact: true }).click();
    });
    await expect.poll(isPracticeGone).toBe(true);
    await key(page, 'Menu').click();
    await page.locator('a[href="/about"]').click();
    await page.goBack();
    // Without a row on the page, the check would pass just because the list isn't drawn yet.
    await page.getByTestId('practice-row').first().waitFor();
    await expectToStay(isPracticeGone);

    await key(page, 'Watch').click();
    await key(page, /^Show:/).click();
    await page.getByRole('menuitemradio', { name: 'Watchlist', exact: true }).click();
    // The label shows that the filter has changed. Before that, the first row could still belong
    // to the former choice.
    await page.getByText('Show: Watchlist').waitFor();
    const isFilmGone = await remove('watch-row', async () => {
      await page.getByTestId('watch-row').first().getByRole('button').first().click();
      await key(page, 'Remove from watchlist').click();
    });
    await expectToStay(isFilmGone);
  },
);
