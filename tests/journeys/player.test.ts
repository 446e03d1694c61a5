/*
 * Plays replies on the sample server and works the player in the page, comparing what the page
 * shows with the state of the server's reader. The page learns of the reader by polling, so some
 * steps count, delay or hold these polls to fix the order in which news and presses arrive. The
 * last test has two servers and checks that presses go to the one that owns the reply.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { go, openConversation, openPaired, startServer, threadPath } from './driver';

const patiently = { timeout: 10_000 };

test('a reply is paused from a list despite a late poll, ends as a strip, and after a reload waits only in a thread', async () => {
  const { page, server, thread } = await openConversation();
  const state = server.state(speech);
  readAloud(state, thread, thread.say(message('assistant', `High water is ${'very, '.repeat(200)}very late.`)));
  await go(page, '/threads');
  const mainKey = page.getByTestId('main-key');
  await mainKey.waitFor();

  // The server answers this poll before the pause, and the page receives it afterwards.
  let deliver: (() => Promise<void>) | undefined;
  await page.route(
    '**/speech/now*',
    async (route) => {
      // The real answer is fetched now, while the reply still plays, and handed to the page when
      // the test calls deliver. One such poll is caught; later ones pass.
      const response = await route.fetch();
      deliver = () => route.fulfill({ response });
    },
    { times: 1 },
  );
  await expect.poll(() => deliver, patiently).toBeDefined();
  await mainKey.click();
  await expect.poll(() => state.reader.paused, patiently).toBe(true);
  // Further polls are held, as a fresh answer would hide what the late one did. One more request
  // shows that the page has taken in the late answer and gone on.
  const polls = server.seen('/speech/now').length;
  const release = server.hold('/speech/now');
  await deliver?.();
  await expect.poll(() => server.seen('/speech/now').length, patiently).toBeGreaterThan(polls);
  expect(await mainKey.getAttribute('aria-label')).toBe('Resume');
  release();

  state.reader.finish();
  await page.getByTestId('replay-strip').waitFor();
  // Both start together: a wait that begins after the reload could miss the response.
  await Promise.all([page.reload(), page.waitForResponse('**/speech/now*')]);
  await page.locator('.speech-controls').waitFor({ state: 'attached' });
  expect(await page.locator('.speech-bar').count()).toBe(0);

  await go(page, threadPath(thread));
  // The folded composer's tools lie over this line.
  await page.getByText('Finished · play to hear it again').waitFor({ state: 'attached' });
});

test('nothing is pressed that lies hidden beside the player', async () => {
  const { page, server, thread } = await openConversation();
  readAloud(server.state(speech), thread, thread.say(message('assistant', 'High water is late. '.repeat(50))));
  await page.setViewportSize({ width: 1280, height: 800 });
  await go(page, '/threads');
  await page.getByTestId('main-key').waitFor();
  // Near the bottom left of a wide window, beside the player, the topmost element has to be the
  // player's own container and not something beneath it.
  const hit = () => page.evaluate(() => document.elementFromPoint(100, innerHeight - 30)?.className);
  await expect.poll(hit).toBe('speech-controls');
});

test('a browser pauses a reply of its second server there, also from a list', async () => {
  const boats = sampleThread('Boats', numberedMessages(4));
  const other = await startServer([boats], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer([sampleThread('Tides')]);
  const page = await openPaired(home, '/', { others: [other] });
  await page.getByText('Boats').click();
  await page.getByText('Message 4').waitFor();

  const state = other.state(speech);
  readAloud(state, boats, boats.say(message('assistant', `The boats are ${'very, '.repeat(200)}very dry.`)));
  const mainKey = page.getByTestId('main-key');
  const polls = other.seen('/speech/now').length;
  // Three more polls than before are awaited, so the page is known to follow the second server.
  await expect.poll(() => other.seen('/speech/now').length, patiently).toBeGreaterThan(polls + 2);
  await mainKey.click();
  await expect.poll(() => state.reader.paused, patiently).toBe(true);
  await page.getByRole('link', { name: /^Back/ }).click();
  await page.getByRole('button', { name: 'Resume', exact: true }).click();
  await expect.poll(() => state.reader.paused, patiently).toBe(false);
  const sent = ({ body }: { body: object }) => body;
  // Both presses, the pause and the resume, are the same toggle.
  expect(other.seen('/speech/ctl').map(sent)).toEqual([{ action: 'toggle' }, { action: 'toggle' }]);
  expect(home.seen('/speech/ctl')).toEqual([]);
});
