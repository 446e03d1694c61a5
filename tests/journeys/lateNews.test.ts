/*
 * Checks what happens when an answer, a failure or a file comes after the user has moved on. The
 * usual course is to hold a path on the sample server, act, go elsewhere or type on, and then
 * release it. The late event may be reported, marked in a list or lead back to the words, but it
 * must not take the user away, move the caret or close what is open. Some tests show the other
 * side: who stays and waits is taken along, and a message that has been sent off goes out even if
 * its chat is left.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { addFileSamples } from '../server/samples/files';
import { files } from '../server/subjects/conversation/files';
import { contacts } from '../server/subjects/people/contacts';
import { go, openPaired, say, startServer, threadPath } from './driver';

test('a person chosen for a new chat stays with the words, and gets them as a text', async () => {
  const server = await startServer([sampleThread('Tides')]);
  server.state(contacts).contacts = [
    { id: 'ann', name: 'Ann Lindqvist', phones: ['+44 1'], networks: [{ id: 'sms', name: 'SMS' }] },
  ];
  const first = await openPaired(server, '/new?to=person');
  await first.getByTestId('new-to-search').fill('Ann');
  await first.getByTestId('people-found').getByText('Ann Lindqvist', { exact: true }).last().click();
  await first.getByRole('textbox').fill('See you at the pier');
  await first.getByRole('link', { name: 'Back' }).click();
  await first.getByRole('link', { name: 'New chat', exact: true }).click();
  await first.getByText('Ann Lindqvist').first().waitFor();
  // A second page in the same context shares local storage but not session storage or memory.
  // Closing the first one leaves the draft and its person to what both pages can reach.
  const page = await first.context().newPage();
  await first.close();
  await go(page, '/new');
  await page.getByText('Ann Lindqvist').first().waitFor();
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('See you at the pier');
  await page.getByRole('textbox').press('Control+Enter');
  await page.waitForURL(/\/t\/ann-sms$/);
  // With a person chosen, the words go as a reply into that person’s SMS thread, and no agent is
  // asked.
  expect([server.seen('/reply').map(({ body }) => body), server.seen('/ask')]).toEqual([
    [{ session: 'ann-sms', text: 'See you at the pier' }],
    [],
  ]);
});

test('what fails after the user has left is told where they are, and leads back to the words', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread, sampleThread('Berths')]);
  const page = await openPaired(server, '/new');
  const news = page.getByTestId('late-news');
  server.faults.push({ path: '/ask', times: 1, do: 500 });
  // Fault and hold work together: the request waits here, and fails only when it is released,
  // after the chat has been left.
  const failAsk = server.hold('/ask');
  await say(page, 'Low water?');
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByText('Recaps').waitFor();
  failAsk();
  await news.waitFor();
  // The news leads back to the words that were not sent, which have to be in the text box again.
  await news.getByRole('button').first().click();
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('Low water?');

  await go(page, threadPath(thread));
  server.faults.push({ path: '/session/forward', times: 1, do: 503 });
  // Forwarding is held in the same way, and the dialog is closed before the failure comes, so the
  // dialog can’t be what tells of it.
  const failForward = server.hold('/session/forward');
  await page.getByTestId('reply-react').last().click();
  await page.getByTestId('forward').click();
  await page.getByRole('checkbox', { name: 'Berths' }).check();
  await page.getByRole('dialog').getByRole('button', { name: 'Send', exact: true }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  failForward();
  await news.waitFor();
});

// The first value only completes the test’s name. A plain 500 means that the message was refused,
// while a web page in place of an answer leaves open whether it arrived, so the two get different
// marks.
test.each([
  ['is refused', 500, 'Not sent'],
  ['may not have arrived', 'webPage', 'Draft'],
] as const)('a message that %s after its chat was left is marked in the lists at once', async (_, fault, mark) => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  const page = await openPaired(server, '/chats');
  await page.getByText('Tides').click();
  await page.getByText('Message 4').waitFor();
  server.faults.push({ path: '/reply', times: 1, do: fault });
  const release = server.hold('/reply');
  await say(page, 'Low water?');
  await page.getByText('Low water?').first().waitFor();
  await page.goBack();
  const row = page.locator('.thread-row', { hasText: 'Tides' });
  await row.waitFor();
  // The list is already on screen when the failure comes, so the mark has to appear without the
  // list being opened again.
  release();
  await row.getByText(mark).waitFor();
  await page.getByRole('button', { name: 'Show: Active' }).click();
  await page.getByRole('menuitemradio', { name: 'Drafts' }).click();
  // Both kinds are found under Drafts, and discarding the words there has to leave the list empty.
  await row.getByText(mark).click();
  await page.getByRole('button', { name: 'Discard' }).click();
  await page.goBack();
  await page.getByText('No drafts waiting to send').waitFor();
});

test('a branch that is ready doesn’t take away whoever is typing', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  await page.getByTestId('reply-react').last().click();
  await page.getByTestId('branch-history').click();
  // The branch is held so that its answer comes in the middle of the next message.
  const release = server.hold('/session/branch');
  await say(page, 'Use feet');
  await page.getByRole('textbox').pressSequentially('Also use metres');
  release();
  await page.getByTestId('late-news').waitFor();
  // Typing goes on after the news has come. The whole sentence in one box, at the same address,
  // shows that neither the page nor the caret was taken away.
  await page.getByRole('textbox').pressSequentially(' instead of feet');
  expect(new URL(page.url()).pathname).toBe(threadPath(thread));
  expect(await page.getByRole('textbox').inputValue()).toBe('Also use metres instead of feet');
});

test('who waits for “Move to”, or for a new chat that is tried again, is taken there', async () => {
  const [tides, berths] = [sampleThread('Tides', numberedMessages(4)), sampleThread('Berths')];
  const server = await startServer([tides, berths]);
  const page = await openPaired(server, threadPath(tides));
  await page.getByTestId('my-move').last().click();
  await page.getByTestId('move-pick').click();
  // Nothing was typed or opened in between, so here the user is led to the other thread without a
  // further press.
  await page.waitForURL(`**${threadPath(berths)}`);

  await go(page, '/new');
  // The single fault is used up by the first attempt, so Retry gets through, and its answer still
  // opens the chat.
  server.faults = [{ path: '/ask', times: 1, do: 'drop' }];
  await say(page, 'Low water?');
  await page.getByRole('button', { name: 'Retry' }).click();
  await page.getByText('You said: Low water?').waitFor();
});

test('a message that waits for its file is sent although the user has gone on', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  const page = await openPaired(server);
  await page.getByText('Tides').click();
  // With the upload held, the message can’t go out yet, as its text has to name the stored file.
  // The user leaves in the meantime, and the message must be sent all the same.
  const release = server.hold('/upload');
  await page.getByTestId('attach-files-input').setInputFiles({
    name: 'pier.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from('pier'),
  });
  await page.getByRole('textbox').fill('What is this?');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await page.goBack();
  await page.getByText('Recaps').waitFor();
  release();
  await expect
    .poll(() => server.seen('/reply').map(({ body }) => body.text))
    .toEqual([expect.stringMatching(/^What is this\?\n\nShared file: \S+pier\.txt$/)]);
});

test('“Send through” another network takes the written words along, unless its sheet was closed', async () => {
  const networks = [
    { id: 'sms', name: 'SMS' },
    { id: 'signal', name: 'Signal' },
  ];
  const row = { session: 'bo-sms', harness: 'matrix', contact: { id: 'bo', name: 'Bo' }, network: networks[0] };
  const chat = sampleThread('Bo', numberedMessages(2), row);
  const server = await startServer([chat]);
  server.state(contacts).contacts = [{ id: 'bo', name: 'Bo', phones: ['+44 1'], networks }];
  const page = await openPaired(server, threadPath(chat));
  await page.getByRole('textbox').fill('See you at the pier');
  const pickSignal = async () => {
    await page.getByRole('button', { name: 'Via SMS' }).click();
    await page.getByTestId('send-through-list').getByText('Signal').click();
  };
  // The same path tells the networks.
  await expect.poll(() => server.seen('/contacts/bo/text').length).toBe(1);
  const start = server.hold('/contacts/bo/text');
  await pickSignal();
  // Closing the sheet takes the choice back while its request is still under way. When the answer
  // comes, the chat has to stay open with its words.
  await page.keyboard.press('Escape');
  // The method is checked because the path also serves the list of networks, whose response would
  // end the wait too early.
  const started = page.waitForResponse(
    (answer) => answer.url().endsWith('/bo/text') && answer.request().method() === 'POST',
  );
  start();
  await started;
  // The words are added in the old chat, after the answer to the cancelled choice. The second
  // choice then takes along the full text, “See you at the pier at six”.
  await page.getByRole('textbox').pressSequentially(' at six');
  await pickSignal();
  await page.waitForURL(/\/t\/bo-signal$/);
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('See you at the pier at six');
});

test('a video that has come doesn’t open over a message that is being written', async () => {
  const server = await startServer();
  addFileSamples(server.state(files), server);
  const page = await openPaired(server, '/t/ingrid');
  const release = server.hold('/room/media/waves');
  await page.getByTestId('room-media-card').filter({ hasText: '0:03' }).click();
  const box = page.getByRole('textbox');
  await box.pressSequentially('Nice vid');
  // The wait is set up before the release, so that the response can’t slip by. `finished` then
  // waits for the whole body, not just its headers.
  const came = page.waitForResponse(/media\/waves$/);
  release();
  await (await came).finished();
  await page.waitForTimeout(500);
  // These keys go to whatever has the focus, not to the box by name. Had the video opened over it,
  // “eo!” would be missing from the text.
  await page.keyboard.type('eo!');
  expect(await box.inputValue()).toBe('Nice video!');
});

test('the caret stays in the next message while its chat opens', async () => {
  const server = await startServer();
  const page = await openPaired(server, '/new');
  // The chat can’t open until this is released, so the next message is begun in the box of the new
  // chat.
  const release = server.hold('/ask');
  await say(page, 'Low water?');
  await page.keyboard.type('Use feet here');
  // One press for each of the five characters of “ here” puts the caret right after “feet”. Typing
  // “ too” there gives “Use feet too here”; a caret that had jumped to the end would give “Use
  // feet here too”.
  for (const _ of ' here') await page.keyboard.press('ArrowLeft');
  release();
  await page.getByText('You said: Low water?').waitFor();
  await page.keyboard.type(' too');
  expect(await page.getByRole('textbox').inputValue()).toBe('Use feet too here');
});

test.each(['branch', 'new chat'])('a %s that is ready doesn’t close the menu', async (what) => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  const page = await openPaired(server, what === 'branch' ? threadPath(thread) : '/new');
  if (what === 'branch') {
    await page.getByTestId('reply-react').last().click();
    await page.getByTestId('branch-history').click();
  }
  // The same check runs for both ways to a chat that opens late: a branch from a message, and a
  // first message in a new chat.
  const release = server.hold(what === 'branch' ? '/session/branch' : '/ask');
  await say(page, 'Use feet');
  // Opens the menu through the app’s own event, while the answer is still held.
  await page.evaluate(() => dispatchEvent(new Event('mivora:open-chat-menu')));
  // Settings may be a link, a button or a menu item, and any of them shows that the menu is open.
  const menu = page
    .getByRole('link', { name: 'Settings' })
    .or(page.getByRole('button', { name: 'Settings' }))
    .or(page.getByRole('menuitem', { name: 'Settings' }));
  await menu.first().waitFor();
  release();
  // That nothing happens can’t be waited for, so the answer gets two seconds in which it could
  // close the menu.
  await page.waitForTimeout(2_000);
  expect(await menu.first().isVisible()).toBe(true);
});
