import { expect, test } from 'vitest';
import { language } from '../server/subjects/settings/language';
import { musicLog } from '../server/subjects/speech/musicLog';
import { voices } from '../server/subjects/speech/voices';
import { openPaired, startServer } from './driver';

test('a voice is chosen, a refused choice rolls back, and the accents decide what is listed', async () => {
  const server = await startServer();
  // Fills the server with sample languages and voices. `samples` is optional in its type, hence
  // the `?.`.
  language.samples?.(server.state(language), server);
  voices.samples?.(server.state(voices), server);
  const page = await openPaired(server, '/settings/voice');
  const radio = (name: string) => page.getByRole('radio', { name });

  await radio('Edith').click();
  await expect.poll(() => server.state(voices)).toMatchObject({ mode: 'server', voice: 'kokoro:en-GB-Edith' });
  await radio('Matilda').click();
  await expect.poll(() => server.state(voices).voice).toBe('edge:en-AU-Matilda');

  // One refusal only: the choice of Poppy fails, and Matilda, the last choice that the server
  // took, must be selected again.
  server.faults.push({ path: '/speech/voice', do: 500, times: 1 });
  await radio('Poppy').click();
  await page.locator('.voice-problems').getByRole('alert').waitFor();
  expect(await radio('Matilda').isChecked()).toBe(true);

  await page.getByLabel('Remove Australia').click();
  // The chosen voice stays visible in a place of its own, though its accent is no longer listed.
  expect(await page.getByTestId('speech-voice-other').textContent()).toContain('Matilda (English, Australia)');
  // One accent is left now, and the last one can't be removed.
  expect(await page.getByLabel(/^Remove/).count()).toBe(0);
  await page.getByTestId('accent-add').click();
  await page.getByRole('button', { name: 'Ireland' }).click();
  await radio('Niamh').waitFor();
  await expect.poll(() => server.state(language).accents).toEqual(['en-GB', 'en-IE']);

  server.answers['GET /speech/voice'] = { can_phone: false };
  await page.reload();
  await page.getByText('There is nothing to set here on this device.').waitFor();
});

test('the music log shows more on request, and plays a song again', async () => {
  const server = await startServer();
  // The row's `id` and its `history_id` differ on purpose: song 2 has 902, and that is the number
  // which playing it again must send.
  server.state(musicLog).entries = Array.from({ length: 120 }, (_, id) => ({
    id,
    title: `Song ${id}`,
    history_id: 900 + id,
  }));
  server.answers['POST /music'] = { song: { when: 'after' } };
  const page = await openPaired(server, '/music-log');
  const rows = page.getByTestId('music-log-row');

  await page.getByRole('button', { name: 'Show more' }).click();
  await expect.poll(() => rows.count()).toBe(120);
  expect(await page.getByRole('button', { name: 'Show more' }).count()).toBe(0);

  await rows.nth(2).getByTestId('music-log-play').click();
  await rows.nth(2).getByText('Plays when the reply ends').waitFor();
  expect(server.seen('/music', 'POST')[0]?.body).toMatchObject({ action: 'song', id: 902 });
});
