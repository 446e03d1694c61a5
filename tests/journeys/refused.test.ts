/*
 * Browser journeys in which a paired server starts to refuse the device while a page is in use.
 * Two of them make one server of a pair refuse, so that what the other one supplies can be told
 * apart from what has to disappear. The refusal ends when signedOut is set back to false, and each
 * journey then waits for the page to recover.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { openConversation, openPaired, pollAgain, savedText, startServer, unpair } from './driver';

test('a server that refuses the device for 3 s disturbs nobody who types, and the app goes on by itself', async () => {
  const { server, page, thread } = await openConversation();
  await expect.poll(() => savedText(page)).toContain('Message 2');
  const box = page.getByRole('textbox');
  await box.pressSequentially('Low water');
  server.signedOut = true;
  // Ending the streams makes the app connect again while the flag is set, so that it meets the
  // refusal during the 1 s and 2 s waits.
  thread.endStreams();
  await page.waitForTimeout(1_000);
  // These keys go to whatever has the focus. Had the refusal taken it from the box, " at six"
  // would be missing from the value checked below.
  await page.keyboard.type(' at six');
  await page.waitForTimeout(2_000);
  server.signedOut = false;
  // Said after the refusal has ended and with no reload, so it can show up only if the app has
  // connected again by itself.
  thread.say(message('assistant', 'News'));
  await page.getByText('News').waitFor({ timeout: 12_000 });
  expect(await box.inputValue()).toBe('Low water at six');
  expect(await savedText(page)).toContain('Message 2');
});

test('a server that goes on refusing asks to be paired again, and its threads are no longer listed', async () => {
  const [boats, tides] = [sampleThread('Boats', numberedMessages(2)), sampleThread('Tides')];
  const boathouse = await startServer([boats], { name: 'Boathouse', code: 'BOAT5678' });
  const page = await openPaired(await startServer([tides]), '/threads', { others: [boathouse], clock: true });
  const row = page.locator('.thread-row', { hasText: 'Boats' });
  await row.waitFor();

  await unpair(page, boathouse);
  const chip = page.getByTestId('server-strip').getByText('Boathouse · needs pairing');
  await chip.waitFor({ timeout: 15_000 });
  await row.waitFor({ state: 'detached', timeout: 15_000 });
  await page.locator('.thread-row', { hasText: 'Tides' }).waitFor();

  // Nobody pairs again here: lifting the refusal is enough for the row to return and the chip to
  // go.
  boathouse.signedOut = false;
  await row.waitFor({ timeout: 15_000 });
  await chip.waitFor({ state: 'detached', timeout: 15_000 });
});

test('when the current server refuses the device, the others’ things still show', async () => {
  const [boats, tides] = [sampleThread('Boats', numberedMessages(2)), sampleThread('Tides')];
  const others = [await startServer([boats], { name: 'Boathouse', code: 'BOAT5678' })];
  const home = await startServer([tides]);
  const page = await openPaired(home, '/', { others, clock: true });
  await unpair(page, home);
  await page.evaluate(`__mivoraOpen('/people')`);
  await page.getByText('Workbench no longer lets this device in').waitFor();
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByText('Workbench: not signed in').waitFor();
  await page.getByRole('link', { name: 'Pair again' }).waitFor();

  for (const path of ['/', '/threads']) {
    await page.evaluate(`__mivoraOpen('${path}')`);
    await page.getByTestId('server-strip').getByText('Workbench · needs pairing').waitFor({ timeout: 15_000 });
    await page.getByText('Boats', { exact: true }).first().waitFor();
    // The refusing server's own thread has to leave the list, while Boats from the other server
    // stays.
    await page.getByText('Tides', { exact: true }).first().waitFor({ state: 'detached', timeout: 15_000 });
  }

  await page.evaluate(`__mivoraOpen('/find?q=message')`);
  const missing = page.getByRole('alert').getByText('Workbench');
  await missing.waitFor();
  home.signedOut = false;
  await pollAgain(page);
  await missing.waitFor({ state: 'detached', timeout: 15_000 });
});
