/*
 * Tests the box in which messages are written: drafts, uploads, voice clips, photo edits,
 * completion, undo and height. Most tests hold a server answer back with server.hold, act while it
 * is pending, and then call the returned function to let it go. That makes races between user and
 * network happen in a fixed order. A fault with “times: 1” hits one request, so the next try
 * succeeds. Results are read from the box, the file chips and the requests that the server has
 * seen, which add up over a test.
 */
import { expect, test } from 'vitest';
import { nowSeconds } from '~/lib/time';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { Bytes } from '../server/http/answers';
import { samplePicture } from '../server/media';
import { sampleCommands } from '../server/samples/commands';
import { composer } from '../server/subjects/conversation/composer';
import { files } from '../server/subjects/conversation/files';
import { dictation } from '../server/subjects/dictation/dictation';
import { lists } from '../server/subjects/lists/lists';
import { go, openConversation, openPaired, type Page, say, startServer, threadPath } from './driver';

const boxOf = (page: Page) => page.locator('.composer textarea');
const chipsOf = (page: Page) => page.locator('.composer .file-chips > li');
/**
 * The file's content is its own name, so no two of them are alike.
 */
const textFile = (name: string) => ({ name, mimeType: 'text/plain', buffer: Buffer.from(name) });
const photo = { name: 'beach.png', mimeType: 'image/png', buffer: samplePicture('beach', 60, 40).data };

test('the server’s newer draft replaces the device’s, and waits beside the box while the user types', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const page = await openPaired(server);
  const box = boxOf(page);
  // Brings about the same conflict twice: the device holds “old” from time 100, the server “new”
  // from time 200. The server's answer is held, so the device's draft shows first. The caller
  // decides when to release it.
  const openWithBothDrafts = async () => {
    // Leaves the thread first, so that both drafts are set up while its box is closed and are read
    // afresh on the next visit.
    await go(page, '/');
    thread.draft = { text: 'new', at: 200 };
    await page.evaluate((session) => {
      localStorage.setItem(`mivora.chat.draft.${session}`, '{"text":"old","at":100}');
      localStorage.setItem(`mivora.chat.taken.${session}`, '["old"]');
    }, thread.row.session);
    const release = server.hold('/draft');
    await go(page, threadPath(thread));
    await expect.poll(() => box.inputValue()).toBe('old');
    return release;
  };

  // Released at once, with nothing typed: the newer draft from the server takes over the box.
  (await openWithBothDrafts())();
  await expect.poll(() => box.inputValue()).toBe('new');

  const release = await openWithBothDrafts();
  // Typing comes before the release, so the server's draft now meets words the user is still
  // writing and may not overwrite them.
  await box.fill('older');
  release();
  const waiting = page.getByTestId('waiting-words').filter({ hasText: 'new' });
  await waiting.waitFor();
  expect([await box.inputValue(), thread.draft.text]).toEqual(['older', 'new']);
  // Edit swaps the two: the waiting words go into the box, and those from the box wait in their
  // place.
  await waiting.getByRole('button', { name: 'Edit' }).click();
  expect(await box.inputValue()).toBe('new');
  await page.getByTestId('waiting-words').getByText('older').waitFor();
});

test('a failed upload stops the rest, and the files before it can be sent alone', async () => {
  const { server, page } = await openConversation();
  server.state(composer).refusedUploads.add('two.txt');
  await boxOf(page).click();
  // The wait has to begin before the click, or the file chooser could open unnoticed.
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Attach images or files' }).click();
  await (await choosing).setFiles(['one.txt', 'two.txt', 'three.txt'].map(textFile));

  await page.getByText('the disk is full (1 sent)').waitFor();
  // The files go one after another. After the refusal of two.txt, three.txt is not even tried.
  expect(server.seen('/upload', 'POST').map(({ query }) => query)).toEqual(['name=one.txt', 'name=two.txt']);
  expect(await chipsOf(page).allInnerTexts()).toEqual(['one.txt']);
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  // The message holds the one file that arrived, and no text besides, as nothing was typed.
  await expect.poll(() => server.seen('/reply')[0]?.body.text).toMatch(/^Shared file: \S+\/one\.txt$/);
  await page.getByText('the disk is full').waitFor({ state: 'detached' });
});

test('an upload that ends after the user has left and come back joins what they have typed since, which Undo brings back', async () => {
  const server = await startServer([sampleThread('Tides', numberedMessages(2))]);
  const page = await openPaired(server);
  await page.getByText('Tides').click();
  const release = server.hold('/upload');
  await page.getByTestId('attach-files-input').setInputFiles(photo);
  // Back and in again while the upload is still pending, so the box that started it is gone when
  // it ends.
  await page.goBack();
  await page.getByText('Tides').click();
  await page.locator('.composer textarea').fill('Look');
  release();
  await expect.poll(() => chipsOf(page).count()).toBe(1);
  // The file joins as a chip and leaves the typed text alone.
  expect(await page.locator('.composer textarea').inputValue()).toBe('Look');

  await page.getByRole('button', { name: 'Clear' }).click();
  expect(await boxOf(page).inputValue()).toBe('');
  await page.getByTestId('cleared-toast').getByRole('button', { name: 'Undo' }).click();
  // Nothing is clicked before this, so Undo must also have put the focus back in the box, with the
  // caret after “Look”.
  await page.keyboard.type(' here');
  expect(await boxOf(page).inputValue()).toBe('Look here');
});

test('a message waits for its file in the thread: through a restart of the server, or for Retry', async () => {
  const { server, page } = await openConversation();
  const box = boxOf(page);
  const sent = page.locator('.msg.user', { hasText: 'What is this?' });
  // Sends a message while its upload is still held, and lets the given fault strike only when the
  // message stands in the thread and the box is empty. “drop” breaks the connection, a number is
  // the status of the answer.
  const attachAndSend = async (fault: number | 'drop') => {
    const release = server.hold('/upload');
    server.faults = [{ path: '/upload', times: 1, do: fault }];
    await page.getByTestId('attach-files-input').setInputFiles(photo);
    await box.fill('What is this?');
    await box.press('Control+Enter');
    // Both runs send the same words, so the last match is the message just sent.
    await sent.last().waitFor();
    expect(await box.inputValue()).toBe('');
    release();
  };
  const replies = () => server.seen('/reply').map(({ body }) => body.text);
  const whole = expect.stringMatching(/^What is this\?\n\nShared file: \S+beach\.png$/);
  await attachAndSend('drop');
  // No key is pressed after the dropped connection: the upload is tried again by itself, and the
  // reply follows with the file's path.
  await expect.poll(replies).toEqual([whole]);

  // An answer with status 507 is not repeated unasked. The message waits until Retry is pressed,
  // and the list then holds the replies of both runs.
  await attachAndSend(507);
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(replies).toEqual([whole, whole]);
});

test('a question about a document waits for its file wherever the user goes, and how it went finds them there', async () => {
  const server = await startServer([sampleThread('Tides', numberedMessages(2))]);
  const path = '/home/ada/harbour/guide.md';
  server.state(files).disk.set(path, new Bytes(Buffer.from('High water at six.'), 'text/plain'));
  const page = await openPaired(server);
  const box = boxOf(page);
  const sendKey = page.getByRole('button', { name: 'Start a chat about this' });
  const news = page.getByTestId('late-news');
  // Sends a question with a photo, goes back to the list while the upload is held, and returns the
  // function that releases it.
  const askAndLeave = async () => {
    const release = server.hold('/upload');
    await page.getByTestId('attach-files-input').setInputFiles(photo);
    await box.fill('Is this the slipway?');
    await sendKey.click();
    // The busy key shows that the question is on its way. Going back any sooner could leave before
    // it was sent.
    await page.locator('.send[aria-busy="true"]').waitFor();
    await page.goBack();
    await page.getByText('Tides').waitFor();
    return release;
  };
  // Changes the address without loading a new document, and the popstate event makes the router
  // follow. The list stays one step back in the same running app, where the pending upload lives
  // on.
  await page.evaluate((address) => {
    history.pushState({ idx: 1 }, '', address);
    dispatchEvent(new PopStateEvent('popstate'));
  }, `/doc?path=${path}`);

  server.faults = [{ path: '/upload', times: 1, do: 507 }];
  // Released only after the user has left, so the news of the failure has to find them on the
  // list.
  (await askAndLeave())();
  await news.getByText('Couldn’t start the chat “Is this the slipway?”').click();
  // A press on the news leads back to the document with the question still in the box. Nothing was
  // asked, since the file never arrived.
  expect([await box.inputValue(), server.seen('/doc/ask')]).toEqual(['Is this the slipway?', []]);

  const release = await askAndLeave();
  // A second hold, set before the upload is released, splits the work in two: the file has
  // arrived, but the chat has not been created.
  const answer = server.hold('/doc/ask');
  release();
  await expect.poll(() => server.seen('/doc/ask').length).toBe(1);
  await page.goForward();
  // Back at the document, the box shows the pending question and cannot be edited until the answer
  // comes.
  await page.locator('.composer textarea[readonly]').waitFor();
  expect(await box.inputValue()).toBe('Is this the slipway?');
  answer();
  await news.getByText('The new chat is ready: “Is this the slipway?”').waitFor();
  // Success empties the box but does not take the user away from the document.
  expect([await box.inputValue(), new URL(page.url()).pathname]).toEqual(['', '/doc']);
  expect(server.seen('/doc/ask').map(({ body }) => body.text)).toEqual([
    expect.stringMatching(/^Is this the slipway\?\n\nShared file: \S+beach\.png$/),
  ]);
});

test('a voice clip survives thin mode and a failed upload, and goes along with a message; leaving while recording or ✕ loses nothing', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const page = await openPaired(server, '/', { permissions: ['microphone'] });
  // Wraps the browser's way to open a microphone and collects the opened tracks in an array inside
  // the page. The handle refers to that array itself, so tracks added later are seen through it
  // too.
  const tracks = await page.evaluateHandle(async () => {
    const opened: MediaStreamTrack[] = [];
    const devices = await navigator.mediaDevices.enumerateDevices();
    // Takes the last microphone, so that the choice stored in the settings is likely to differ
    // from the browser's default.
    const chosen = devices.findLast(({ kind }) => kind === 'audioinput')?.deviceId ?? '';
    localStorage.setItem('mivora.webMic', chosen);
    // Bound to its owner, because the browser refuses to run this method without it.
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices);
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted);
      // Fails the recording if the app has opened a microphone other than the stored one.
      if (stream.getTracks()[0]?.getSettings().deviceId !== chosen) throw new Error('Another one was chosen.');
      opened.push(...stream.getTracks());
      return stream;
    };
    return opened;
  });
  await page.getByText('Tides').click();
  // Starts a clip and waits until its clock shows at least one second, so that there is sound to
  // keep.
  const record = async () => {
    await boxOf(page).click();
    await page.getByTestId('clip-record').click();
    await page
      .getByTestId('clip-bar')
      .getByText(/0:0[1-9]/)
      .waitFor();
  };

  server.state(dictation).script = ['Low water at six'];
  // The first upload fails. The clip must remain, so that a second press on the same key can send
  // it again.
  server.faults = [{ path: '/upload', times: 1, do: 503 }];
  await record();
  await page.getByTestId('composer-grip').click();
  // The composer shrinks in the middle of the recording, which must go on regardless.
  await page.getByTestId('composer-size-thin').click();
  await page.getByTestId('clip-keep').click();
  await page.locator('.clip-bar.failed').waitFor();
  await page.getByTestId('clip-keep').click();
  await page.getByText('“Low water at six”').waitFor();
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.locator('.msg.user .file-chip', { hasText: 'voice-clip-' }).waitFor();

  await record();
  await boxOf(page).fill('Listen');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  // The clip is still being recorded when Send is pressed, so sending has to end it, upload it and
  // add it to the text. Index 1, because the first clip's message was reply 0.
  await expect.poll(() => server.seen('/reply')[1]?.body.text).toMatch(/^Listen\n\nShared file: \S+voice-clip-/);

  await record();
  await page.goBack();
  // Three recordings so far, each reported to the server as opened and then closed, the last one
  // by leaving.
  await expect
    .poll(() => server.seen('/device/mic').map(({ body }) => body.open))
    .toEqual([true, false, true, false, true, false]);
  // The server's view is not enough: the tracks themselves must have ended, or the browser would
  // go on listening. This has to be read before the reload below, which discards the page and the
  // array in it.
  expect(await tracks.evaluate((all) => all.every(({ readyState }) => readyState === 'ended'))).toBe(true);
  expect(await page.locator('html.clip-recording').count()).toBe(0);
  await page.getByText('Tides').click();
  await page.getByText('You left while recording').waitFor();
  // The clip cut short by leaving was kept as a file, the first of four that gather here.
  await chipsOf(page).waitFor();

  await record();
  await page.getByTestId('clip-cancel').click();
  await page.getByTestId('thrown-away-toast').getByRole('button', { name: 'Undo' }).click();
  // Cancelling can be undone, which makes the second chip.
  await expect.poll(() => chipsOf(page).count()).toBe(2);

  await record();
  // A reload gives the page no time to upload the clip, yet the clip returns afterwards as the
  // third chip.
  await page.reload();
  await page.getByText('You left while recording').waitFor();
  await expect.poll(() => chipsOf(page).count()).toBe(3);
  await record();
  // Now the reload comes during the upload and not during the recording. The clip must arrive
  // once, as the fourth chip.
  const release = server.hold('/upload');
  await page.getByTestId('clip-keep').click();
  await page.getByText('Saving the clip…').waitFor();
  await page.reload();
  release();
  await expect.poll(() => chipsOf(page).count()).toBe(4);
});

test('a thread of a second server refers to threads there, and its photos are uploaded and edited there', async () => {
  const threads = ['Boats', 'Moorings'].map((title) => sampleThread(title, numberedMessages(2)));
  const other = await startServer(threads, { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer([sampleThread('Tides', numberedMessages(2))]);
  // The page is paired with both servers, and the list shows threads of the two together.
  const page = await openPaired(home, '/', { others: [other] });
  await page.getByText('Tides').waitFor();
  await page.getByText('Boats').click();
  await boxOf(page).pressSequentially('@');
  await page.getByRole('option', { name: 'Moorings' }).waitFor();
  // Tides is on the home server, so a thread of the other one cannot refer to it.
  expect(await page.getByRole('option', { name: 'Tides' }).count()).toBe(0);
  await page.keyboard.press('Backspace');
  await page.getByTestId('attach-files-input').setInputFiles(photo);

  await page.locator('.file-edit').click();
  const sheet = page.getByTestId('photo-edit-sheet');
  const press = (name: string) => sheet.getByRole('button', { name }).click();
  await sheet.getByTestId('photo-edit-provider').waitFor();
  // The first edit is refused because of the limit; the same press after it goes through.
  other.state(composer).editFailures = ['limit'];
  await press('Brighten');
  await sheet.getByText('That’s all the edits for today').waitFor();
  await press('Brighten');
  await press('Watercolour');
  await press('Try again');
  await sheet.getByTestId('photo-edit-result').waitFor();
  // A click in the corner lies outside the sheet and closes it. The edited picture is not lost, as
  // Undo opens the sheet with it again.
  await page.mouse.click(5, 5);
  await sheet.waitFor({ state: 'detached' });
  await page.getByTestId('thrown-away-toast').getByRole('button', { name: 'Undo' }).click();
  const release = other.hold('/upload');
  await press('Use this');
  // This time the edit has been accepted, so closing the sheet during the held upload must not
  // discard it.
  await page.mouse.click(5, 5);
  await sheet.waitFor({ state: 'detached' });
  // Four edits were requested. The skipped one was refused, “first” is Brighten, “second” is
  // Watercolour and “again” is the press on “Try again”.
  const [, first, second, again] = other.seen('/photo/edit', 'POST');
  expect(first?.raw).toEqual(photo.buffer);
  // Watercolour works on the brightened picture, so edits build on each other. Trying again sends
  // the same input once more and does not stack a third edit on the result.
  expect(second?.raw).not.toEqual(photo.buffer);
  expect([again?.query, again?.raw]).toEqual([second?.query, second?.raw]);
  // The edited picture takes the place of the original.
  expect(await chipsOf(page).count()).toBe(1);

  await say(page, 'The slipway');
  // The message waits for the held upload, so no reply has been requested yet.
  expect(other.seen('/reply')).toEqual([]);
  release();
  await page.getByText(/You said: The slipway/).waitFor();
  await page.reload();
  await page.locator('.msg.user .file-tile img').waitFor();
  expect(other.seen('/reply')[0]?.body.text).toMatch(/beach-edited\.png$/);
  expect(home.seen('/upload')).toEqual([]);
});

test('a slash command and a mention are completed, and Escape dismisses a list', async () => {
  // The usual lists lack what has rested for a month.
  const boats = sampleThread('Boats', [], { live: false, at: nowSeconds() - 40 * 86_400 });
  const server = await startServer([sampleThread('Tides', numberedMessages(2)), boats]);
  // Boats has rested for 40 days and the list goes back 30, so a mention has to find it in some
  // other way.
  server.state(lists).historySeconds = 30 * 86_400;
  server.state(composer).commands = sampleCommands;
  const page = await openPaired(server);
  await page.getByText('Tides').click();
  const box = boxOf(page);

  await box.pressSequentially('/');
  await page.getByRole('button', { name: 'All commands…' }).click();
  // Capitals and the slash do not get in the way of the search.
  await page.getByPlaceholder('Find a command').fill('/PLOT');
  await page.getByRole('button', { name: '/plot' }).click();
  await page.locator('.composer textarea:focus').waitFor();
  await page.keyboard.type('@b');
  await page.getByRole('option', { name: 'Boats' }).waitFor();
  await page.keyboard.press('Escape');
  await page.keyboard.type('o');
  // After Escape, typing on in the same word does not bring the list back. The new “@” below does.
  expect(await page.getByRole('option').count()).toBe(0);

  await page.keyboard.type(' @bo');
  const option = page.getByRole('option', { name: 'Boats' });
  await option.waitFor();
  await page.getByText('Message 2').click();
  // The list goes when the box loses the focus, and returns once the caret is at the end of the
  // mention again.
  await option.waitFor({ state: 'detached' });
  await box.click();
  await page.keyboard.press('End');
  await option.waitFor();
  // Calls the page's handler for the Back key, which closes the open list.
  await page.evaluate(() => window.__mivoraBack?.());
  await option.waitFor({ state: 'detached' });
  await page.keyboard.press('Backspace');
  await page.keyboard.press('Backspace');
  await page.keyboard.press('Backspace');
  await page.keyboard.type('@boa');
  await option.waitFor();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect.poll(() => box.inputValue()).toBe('/charts:plot @bo @[Boats] ');
  await box.press('Control+Enter');
  await expect.poll(() => server.seen('/reply')[0]?.body.refs).toEqual({ Boats: boats.row.session });
});

test('a word of a draft gives way to another by a double click, and what was typed can be undone and redone', async () => {
  const { page } = await openConversation();
  const box = boxOf(page);
  await box.click();
  await page.keyboard.type('Low water at six');
  await page.keyboard.press('Control+z');
  // One step takes back the whole phrase, not a single letter.
  expect(await box.inputValue()).toBe('');
  await page.keyboard.press('Control+Shift+z');
  expect(await box.inputValue()).toBe('Low water at six');

  await page.getByText('Message 4').click();
  // The box must have lost the focus first, because the double click is meant to focus it and
  // select a word in one go.
  await page.locator('html:not(.box-focus)').waitFor();
  // The position lies on the first word. Typing right after the click replaces it, which works
  // only if the selection outlives the change of focus.
  await box.dblclick({ position: { x: 20, y: 22 }, delay: 100 });
  await page.locator('html.box-focus').waitFor();
  await page.keyboard.type('High');
  expect(await box.inputValue()).toBe('High water at six');
});

test('the grip stores the height only on release, and two taps remove it', async () => {
  const { page } = await openConversation();
  const stored = () => page.evaluate(() => localStorage.getItem('mivora.composerHeight'));
  const height = async () => (await boxOf(page).boundingBox())?.height;
  await boxOf(page).click();
  await page.getByTestId('composer-grip').hover();
  // Measured with the focus in the box, since that is the height from which the drag starts.
  const before = Number(await height());
  // boundingBox gives null for an element that is not visible; the defaults then keep the
  // arithmetic valid.
  const {
    x = 0,
    y = 0,
    width = 0,
    height: gripHeight = 0,
  } = (await page.getByTestId('composer-grip').boundingBox()) ?? {};
  await page.mouse.down();
  // From the middle of the grip 100 pixels up, so a box of 120 pixels would grow to 220.
  await page.mouse.move(x + width / 2, y + gripHeight / 2 - 100, { steps: 4 });
  await expect.poll(height).toBe(before + 100);
  // The box already has its new height, but a drag that is still going on stores nothing.
  expect(await stored()).toBeNull();
  await page.mouse.up();
  await expect.poll(stored).toBe(String(before + 100));

  await page.getByTestId('composer-grip').dblclick();
  await expect.poll(stored).toBeNull();
});

test('a message that is on its way during a reload stands as sent, and the box is empty', async () => {
  const { server, page } = await openConversation();
  const release = server.hold('/reply');
  const message = page.locator('.msg.user', { hasText: 'Set the alarm' });
  await boxOf(page).fill('Set the alarm');
  // The draft has to be on the server before the message is sent, so that the reload meets an old
  // copy that could refill the box.
  await expect.poll(() => server.seen('/draft', 'POST').length).toBe(1);
  await boxOf(page).press('Control+Enter');
  await expect.poll(() => server.seen('/reply').length).toBe(1);

  await page.reload();
  await page.getByText('Message 4').waitFor();
  await message.waitFor();
  // The page clears the server's copy with an empty draft, otherwise the sent words would return
  // on another device.
  await expect.poll(() => server.seen('/draft', 'POST').at(-1)?.body.text).toBe('');
  expect(await message.getByRole('button', { name: 'Retry' }).count()).toBe(0);
  expect(await boxOf(page).inputValue()).toBe('');

  release();
  await page.getByText('You said: Set the alarm').waitFor();
  // The late answer belongs to the message already shown, so no second one appears. The reload did
  // not send it again either.
  expect(await message.count()).toBe(1);
  expect(server.seen('/reply')).toHaveLength(1);
});

test('a draft is on every device, and leaves all boxes when one of them sends it', async () => {
  const { server, thread, page: phone } = await openConversation();
  await phone.getByRole('textbox').pressSequentially('Low water at six');
  // Waits for the full text, as drafts saved during the typing may hold only part of it.
  await expect.poll(() => server.seen('/draft', 'POST').at(-1)?.body.text).toBe('Low water at six');
  const laptop = await openPaired(server, threadPath(thread));
  const box = laptop.getByRole('textbox');
  await expect.poll(() => box.inputValue()).toBe('Low water at six');
  await phone.keyboard.press('Control+Enter');
  // Looks in the messages alone, because the laptop's own box may still hold the same words.
  await laptop.locator('.messages').getByText('Low water at six', { exact: true }).waitFor();
  await expect.poll(() => box.inputValue()).toBe('');
});
