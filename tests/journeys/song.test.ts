/*
 * Puts a pretended phone into the page, with a song that is playing, and follows what the page and
 * the server's music log make of it. `playOutro` installs the phone through an init script, which
 * takes effect at the next load, so each test opens or reloads a page after calling it. The second
 * test adds pretended speech in the same way.
 */
import { expect, test } from 'vitest';
import { musicLog } from '../server/subjects/speech/musicLog';
import { go, openConversation, openPaired, type Page, startServer } from './driver';

/** Gives the page a phone that plays one outro, and obeys keep and stop. */
const playOutro = (page: Page) =>
  page.addInitScript(() => {
    // Status and actions share this one object, so "stop" shows in the next status. The position
    // stays at 10, and each load starts with a fresh song.
    const song = { up: true, title: 'Night Ferry', key: 'ferry', pos_s: 10, end_s: 600, dur_s: 900, kept: false };
    const songAction = async ({ action }: { action: string }) => {
      if (action === 'keep') song.kept = true;
      if (action === 'stop') song.up = false;
      return { ok: true };
    };
    Object.assign(globalThis, { __fakeSong: { songStatus: async () => song, songAction } });
  });

test('the phone’s song docks under a list, and the music log tells how it ended', async () => {
  const server = await startServer();
  const page = await openPaired(server);
  await playOutro(page);
  await go(page, '/threads');

  await page.getByTestId('song-tip').waitFor();
  await page.getByLabel('Stop the song').click();
  await page.getByTestId('song-bar').waitFor({ state: 'detached' });
  await expect.poll(() => server.state(musicLog).entries, { timeout: 8_000 }).toMatchObject([{ outcome: 'stopped' }]);

  await go(page, '/music-log');
  // The position was 10 s, and the pattern takes 0:10 to 0:19, which leaves room for time that the
  // page counts itself.
  expect(await page.getByTestId('music-log-row').textContent()).toMatch(/Outro: Night Ferry.*stopped at 0:1\d/);
});

test('a dictated command keeps the song and types nothing; without a song the same words are typed', async () => {
  const { page } = await openConversation();
  await playOutro(page);
  await page.addInitScript(() => {
    localStorage.setItem('mivora.dictationMode', 'phone');
    // Each dictation takes one entry, and the same words come twice: first with a song, then
    // without. Further calls would give an empty text.
    const said = ['Please keep playing!', 'Please keep playing!'];
    Object.assign(globalThis, { __fakeSpeech: { quiet: async () => ({ text: said.shift() ?? '' }) } });
  });
  // Both init scripts, and the dictation mode that one of them stores, count from this load on.
  await page.reload();
  const box = page.getByRole('textbox');

  await page.getByTestId('song-bar').waitFor();
  await page.getByTestId('mic').click();
  await page.getByLabel('Playing to the end').waitFor();
  // The words were taken as a command. After the stop below, the same words must land in the box.
  expect(await box.inputValue()).toBe('');

  await page.getByLabel('Stop the song').click();
  await page.getByTestId('song-bar').waitFor({ state: 'detached' });
  await page.getByTestId('mic').click();
  await expect.poll(() => box.inputValue()).toContain('Please keep playing!');
});
