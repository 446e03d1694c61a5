/*
 * Plays audio mode through in a browser. What the mode says is also on the page as text, so the
 * tests read that, and steer with swipes, a held pointer and keys. On the server, seen tells what
 * was requested, while hold and faults delay or spoil the answers. Where a test is about what the
 * app knew before, it waits until that has been saved and opens audio mode afterwards.
 */
import { expect, test } from 'vitest';
import { numberedMessages, permission, sampleThread } from '../server/fixtures';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { go, openApp, openPaired, type Page, savedText, startServer, threadPath } from './driver';

async function swipe(page: Page, dx: number, dy: number): Promise<void> {
  // Begins at a fixed point and moves in one step. As y grows downwards, a dy of -90 is a swipe
  // up, from 400 to 310.
  await page.mouse.move(195, 400);
  await page.mouse.down();
  await page.mouse.move(195 + dx, 400 + dy);
  await page.mouse.up();
}

/** Opens audio mode with a recogniser that always hears the same. */
async function openAudioMode(page: Page): Promise<void> {
  // An init script runs on the next page load, so it has to be added before the route is opened.
  await page.addInitScript(() => {
    localStorage.setItem('mivora.dictationMode', 'phone');
    Object.assign(window, { __fakeSpeech: { quiet: async () => ({ text: 'ship it' }) } });
  });
  await go(page, '/audio-mode');
}

const wordsOf = (page: Page) => page.getByTestId('audio-mode-words').textContent();

/** Speaks a reply and presses Enter until it is sent: at first that does nothing. */
async function reply(page: Page): Promise<void> {
  await swipe(page, 0, -90);
  await expect.poll(() => wordsOf(page)).toMatch(/^You said: ship it\./);
  await expect
    .poll(async () => {
      // Looks at the words before each press, because Enter is a different command once the reply
      // has gone.
      if ((await wordsOf(page))?.startsWith('You said')) await page.keyboard.press('Enter');
      return wordsOf(page);
    })
    .not.toMatch(/^You said/);
}

test('the chats that wait are heard, answered and opened without looking', async () => {
  const release = sampleThread('Release', numberedMessages(2), { recap: { text: 'May I **publish**?' } });
  const tides = sampleThread('Tides', numberedMessages(2), { marked_unread: true, recap: { text: 'All green.' } });
  release.ask(permission);
  // Release comes first because it needs an answer, though Tides is listed before it. Moon neither
  // asks nor is unread, so the round has two chats.
  const server = await startServer([tides, release, sampleThread('Moon')]);
  const page = await openPaired(server);
  await openAudioMode(page);
  const words = () => wordsOf(page);
  const clips = () => server.seen('/speech/clip').length;

  // The recap is told without its Markdown: **publish** becomes publish.
  await expect.poll(words).toBe('1 needs you, 1 unread. Release needs you. May I publish?');
  await expect.poll(clips).toBe(2);
  await swipe(page, 90, 0);
  await expect.poll(words).toBe('Tides. All green.');
  expect(await page.getByTestId('audio-mode-status').textContent()).toMatch(/ · 2 of 2$/);

  await reply(page);
  await expect.poll(words).toBe('Sent to Tides.');
  expect(server.seen('/reply').map(({ body }) => body)).toEqual([{ session: tides.row.session, text: 'ship it' }]);

  // Spoils one request, so just the next reply fails.
  server.faults.push({ path: '/reply', times: 1, do: 500 });
  await reply(page);
  await expect.poll(words).toMatch(/^Not sent to Tides: .* Your words are in the chat, to be sent again\.$/);

  // The pointer is still where the last swipe ended. Held down without moving, it opens the
  // options.
  await page.mouse.down();
  await expect.poll(words).toBe('Options for Tides. Reply: on my way.');
  await page.mouse.up();
  // Two steps on from the first option is the one that opens the chat, and Enter takes it.
  for (const key of ['ArrowRight', 'ArrowRight', 'Enter']) await page.keyboard.press(key);
  await page.waitForURL(`**${threadPath(tides)}`);
  // The failed words must stand in the chat itself, ready to be sent again.
  await page.locator('.msg.user', { hasText: 'ship it' }).getByRole('button', { name: 'Retry' }).waitFor();
});

test.each([
  ['Workbench', 'off'],
  ['Boathouse', 'off'],
  ['Boathouse', 'broken'],
])('with %s %s, audio mode says so, and never that this is everything', async (off, how) => {
  const other = await startServer([sampleThread('Boats')], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer([sampleThread('Tides')]);
  const page = await openPaired(home, '/', { others: [other] });
  await page.getByText('Tides').waitFor();
  // Both lists must be saved before one server fails, as its chats can then be told from memory
  // alone.
  await expect.poll(() => savedText(page)).toMatch(/thread_links.*Tides.*Boats/);
  const missing = off === 'Workbench' ? home : other;
  if (how === 'off') await missing.stop();
  else missing.faults.push({ path: '/targets', times: 99, do: 'webPage' });
  await openAudioMode(page);
  // Given a string, toMatch asks that it be contained. The two quiet chats are Tides and Boats,
  // one from each server, so the failing one still counts.
  await expect
    .poll(() => wordsOf(page))
    .toMatch(`from ${off}, so this may be out of date. 2 quiet chats that I know of.`);
  await page.keyboard.press('ArrowRight');
  await expect.poll(() => wordsOf(page)).toMatch(`That’s all I know of. I couldn’t get your chats from ${off}.`);
});

test('a question from an earlier run is not read as news, however slow the answers are', async () => {
  const release = sampleThread('Release');
  release.ask(permission);
  const server = await startServer([release]);
  const page = await openPaired(server);
  // Once the question is saved on the device, ask() removes it from the server, which leaves the
  // saved copy out of date.
  await expect.poll(() => savedText(page)).toMatch(/approval/);
  release.ask();
  const answer = server.hold('/sessions/state');
  // Begins to listen before the page opens, as a response that came earlier would be missed.
  const list = page.waitForResponse(/targets/);
  await openAudioMode(page);
  await list;
  // Lets the state go after the list has arrived: the old question must not be told in the time
  // between.
  answer();
  await expect.poll(() => wordsOf(page)).toBe('1 quiet chat.');
});

test('on a hanging connection, audio mode soon tells what it knows, and blames no server that may still answer', async () => {
  const server = await startServer([sampleThread('Tides', [], { marked_unread: true })]);
  const page = await openPaired(server);
  await expect.poll(() => savedText(page)).toMatch(/list:targets.*Tides/);
  // None of these is let go again, so the words have to come from what was saved.
  for (const path of ['/targets', '/sessions/state', '/speech/clip']) server.hold(path);
  await openAudioMode(page);
  await expect.poll(() => wordsOf(page)).toBe('1 unread. Tides.');
  // The clip is held too, yet it must not even have been asked for.
  expect(server.seen('/speech/clip')).toEqual([]);
});

test('a question that was answered elsewhere takes no reply before the user has heard so', async () => {
  const release = sampleThread('Release', numberedMessages(2), { recap: { text: 'May I delete them?' } });
  release.ask(permission);
  const tides = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([release, tides]);
  const page = await openPaired(server);
  await openAudioMode(page);
  await expect.poll(() => wordsOf(page)).toBe('1 needs you. Release needs you. May I delete them?');
  await swipe(page, 0, -90);
  await expect.poll(() => wordsOf(page)).toMatch(/^You said: ship it\./);
  // The change comes between the dictation and its sending, so the words were meant for a question
  // that is gone.
  release.ask();
  tides.ask(permission);
  await expect
    .poll(async () => {
      // Pressed again while the dictated words still wait, since news of the change may not have
      // reached the page yet.
      if ((await wordsOf(page))?.startsWith('You said')) await page.keyboard.press('ArrowLeft');
      return wordsOf(page);
    })
    .toMatch(/^Wait, this chat has changed\. Release no longer needs you\./);
  expect(server.seen('/reply')).toEqual([]);
  for (const key of ['ArrowRight', 'ArrowRight']) await page.keyboard.press(key);
  await expect.poll(() => wordsOf(page)).toMatch(/^1 more came\. Tides needs you\./);
});

test('a reply that this device begins to read waits until audio mode is closed', async () => {
  const tides = sampleThread('Tides', numberedMessages(2), { marked_unread: true });
  const server = await startServer([tides]);
  const page = await openPaired(server);
  // Stored now, so that it is in place when audio mode loads.
  await page.evaluate(() => localStorage.setItem('mivora.webSpeakHere', '1'));
  await openAudioMode(page);
  await expect.poll(() => wordsOf(page)).toMatch(/Tides\./);
  // A browser plays nothing before the first touch.
  await page.mouse.click(195, 400);
  // The device has to follow the speech feed before the reading starts.
  await expect.poll(() => server.feed('speech').followers).toBe(1);

  const state = server.state(speech);
  const [message] = tides.messages.slice(-1);
  if (message) readAloud(state, tides, message);
  // Paused with a current reply means that the reading is kept for later and not dropped; leaving
  // audio mode sets it going.
  await expect.poll(() => state.reader.paused).toBe(true);
  expect(state.reader.current).toBeDefined();

  await page.locator('.audio-mode-exit').click();
  await expect.poll(() => state.reader.paused).toBe(false);
});

test('a reply that fails after audio mode was closed is told of where the user is then', async () => {
  const server = await startServer([sampleThread('Tides', numberedMessages(2), { marked_unread: true })]);
  const page = await openPaired(server);
  await openAudioMode(page);
  await expect.poll(() => wordsOf(page)).toMatch(/Tides\./);
  server.faults.push({ path: '/reply', times: 1, do: 500 });
  // The request is both held and due to fail, so the failure arrives after the user has left.
  const release = server.hold('/reply');
  // Returns as soon as the words no longer begin with “You said”, which doesn't need the server's
  // answer.
  await reply(page);
  await page.locator('.audio-mode-exit').click();
  await page.waitForURL('**/chats');
  release();
  await page.getByTestId('late-news').getByText('Not sent to Tides').waitFor();
});

test('Escape first stops the voice, and then leaves: the arrow keys are all commands', async () => {
  const page = await openPaired(await startServer([sampleThread('Tides', [], { marked_unread: true })]));
  await openAudioMode(page);
  await expect.poll(() => wordsOf(page)).toMatch(/Tides/);
  await page.keyboard.press('Escape');
  // Without this wait, the second Escape could come before the first has taken effect.
  await expect.poll(() => wordsOf(page)).toMatch(/^Stopped/);
  await page.keyboard.press('Escape');
  await page.waitForURL('**/chats');
});

test('audio mode needs a server', async () => {
  // Opened without pairing, unlike the other tests, so the app has no server and turns to the
  // pairing page.
  const page = await openApp('/audio-mode');
  await page.waitForURL('**/pairing');
});
