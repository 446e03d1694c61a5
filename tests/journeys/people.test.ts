/*
 * Drives a browser from a chat to the card of its person and back. The speech level is changed on
 * the card and then read from the chat's speech sheet, so the steps build on one another within
 * one page.
 */
import { expect, test } from 'vitest';
import { addPeopleSamples } from '../server/samples/threads/people';
import { contacts } from '../server/subjects/people/contacts';
import { openPaired, startServer } from './driver';

test('the card shows the picture larger, and sets the level that the speech sheet of a chat with them names', async () => {
  const server = await startServer();
  addPeopleSamples(server.state(contacts), server);
  // With a level of its own, the chat does not follow the card, yet its sheet must still name the
  // card's level.
  Object.assign(server.thread('mats').row, { speech: 'normal', speech_own: true });
  const page = await openPaired(server, '/t/mats');
  await page.getByTestId('person-chip').click();
  await page.getByRole('menuitem', { name: 'Open their card' }).click();

  await page.getByRole('button', { name: "Show Mats Berg's picture larger" }).click();
  const picture = page.getByRole('dialog').getByRole('img', { name: "Mats Berg's picture" });
  // The natural width belongs to the loaded file, not to its box, and is 0 until it has loaded.
  await expect.poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(640);
  await page.goBack();

  await page.getByRole('button', { name: 'Speech: Default (Quiet)' }).click();
  await page.getByRole('menuitemradio', { name: 'Auto speak' }).click();
  await page.getByRole('button', { name: 'Speech: Auto speak' }).waitFor();

  await page.goBack();
  await page.getByTestId('menu-key').click();
  await page.getByRole('menuitem', { name: 'Speech…' }).click();
  await page.getByRole('menuitem', { name: 'Default (follows their card: Auto speak)' }).waitFor();
});
