/*
 * Speaks to the app through a pretended recogniser or microphone, and checks which words are sent,
 * which wait in a draft and which go into an answer. `openTalk` sets up the thread, the page and
 * `sent`, which lists what reached the server. Where timing matters, `server.hold` keeps
 * transcriptions back until its returned function is called, so a test can type, send or leave in
 * between. Checks on `sent` with an empty list are as important as the others: they show that
 * words did not go out unasked.
 */
import { expect, test } from 'vitest';
import { nowSeconds } from '~/lib/time';
import { permission, question } from '../server/fixtures';
import { dictation } from '../server/subjects/dictation/dictation';
import { speech } from '../server/subjects/speech/speech';
import { go, longPress, threadPath } from './driver';
import { installTalker, installVoice, isMicOpen, openTalk, setVisible, speak, talk } from './fakeRecogniser';

const slowly = { timeout: 20_000 };

test('everyday sentences arrive as they were dictated', { timeout: 60_000 }, async () => {
  const { page, sent, mic } = await openTalk();
  // The sentences hold words that could pass for commands, such as "Delete" and "send it". They
  // must go out whole.
  const sentences = ['Delete the old log files.', 'Write an email to Bob and send it.', 'If the tests pass, send it.'];
  for (const [at, words] of sentences.entries()) {
    await mic.click();
    await speak(page, words);
    // The next sentence waits until this one has arrived, so each becomes a message of its own.
    await expect.poll(sent, slowly).toHaveLength(at + 1);
  }
  expect(sent().map((body) => (body as { text: string }).text)).toEqual(sentences);
});

test('another device’s draft never goes along, whether it came before the microphone or after the screen was off', {
  timeout: 60_000,
}, async () => {
  const { thread, page, sent, box } = await openTalk();
  const write = (text: string) => {
    thread.draft = { text, at: nowSeconds() };
  };
  const beside = (text: string) => page.getByTestId('waiting-words').getByText(text).waitFor();
  write('Dear boss, I quit');
  // The page is opened with the draft already there, and shows it in the box before the microphone
  // starts.
  await go(page, threadPath(thread));
  await expect.poll(() => box.inputValue()).toBe('Dear boss, I quit');
  await longPress(page.getByTestId('mic'));
  await speak(page, 'Please bring bread.');
  await expect.poll(sent, slowly).toMatchObject([{ text: 'Please bring bread.' }]);
  await beside('Dear boss, I quit');
  // The draft changes while the page is hidden, so the page finds the new text only on its return.
  await setVisible(page, false);
  write('Dear boss, I’m ill');
  await setVisible(page, true);
  await speak(page, 'And milk.');
  // `{}` matches any message, as the first was checked above, but the number of messages must
  // still be two. No second press on the microphone is needed, since it goes on listening.
  await expect.poll(sent, slowly).toMatchObject([{}, { text: 'And milk.' }]);
  await beside('Dear boss, I’m ill');
});

test('a question that comes while the user speaks is read first, and the words are a message', async () => {
  const { thread, server, page, sent } = await openTalk();
  server.state(speech).readsReplies = true;
  thread.replyTo = () => 'One choice is left.';
  await longPress(page.getByTestId('mic'));
  await page.waitForFunction(() => '__fakeSpeech' in globalThis);
  await expect.poll(() => isMicOpen(page), slowly).toBe(true);
  // A first, unfinished "Yes" is heard before the question exists. The full "Yes okay" follows
  // once it is on the screen, and could be mistaken for the option "Yes, drop them".
  await page.evaluate(() =>
    (globalThis as never as { __fakeSpeech: { partial(text: string): void } }).__fakeSpeech.partial('Yes'),
  );
  const options = [{ label: 'Yes, drop them' }, { label: 'No' }];
  thread.ask({ ...question, questions: [{ question: 'Drop the production tables?', header: 'Drop', options }] });
  await page.getByText('Drop the production tables?').first().waitFor();
  await speak(page, 'Yes okay');
  // The question hides the box, and the user must see what is about to go.
  await page.locator('.hidden-words', { hasText: 'Yes okay' }).waitFor();
  await expect.poll(sent, slowly).toMatchObject([{ text: 'Yes okay' }]);
  await expect.poll(() => isMicOpen(page), slowly).toBe(true);
  // The words went out as a message, and the question is still without an answer.
  expect(sent('/session/answer')).toEqual([]);
});

test('hands-free says that a message was not sent, and listens again once it was', { timeout: 60_000 }, async () => {
  const { server, page, sent } = await openTalk();
  // One request fails, so the first try ends in "Not sent." and Retry gets through.
  server.faults = [{ path: '/reply', times: 1, do: 500 }];
  await longPress(page.getByTestId('mic'));
  await speak(page, 'Update the tables.');
  await page.getByTestId('hands-free').getByText('Not sent.').waitFor(slowly);
  expect(await isMicOpen(page)).toBe(false);
  await page.getByRole('button', { name: 'Retry' }).click();
  // `sent` counts the failed try as well, hence two.
  await expect.poll(sent, slowly).toHaveLength(2);
  await expect.poll(() => isMicOpen(page), { timeout: 30_000 }).toBe(true);
});

test('words that are written down after the user has left wait in the thread’s draft', async () => {
  const { server, page, sent, mic, box, thread } = await openTalk(installTalker);
  server.state(dictation).script = ['And the last words'];
  // The transcription is held until the user has left the thread, the microphone has closed and
  // the request has arrived. Released sooner, the words could still reach the open box.
  const release = server.hold('/transcribe');
  await mic.click();
  await page.locator('body[data-talked]').waitFor();
  await page.getByRole('link', { name: /^Back/ }).click();
  await page.locator('body[data-mic="closed"]').waitFor();
  await expect.poll(() => server.seen('/transcribe', 'POST').length, slowly).toBe(1);
  release();
  // The whole storage is searched, so the check doesn't depend on the key under which the draft is
  // kept.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).toContain('And the last words');
  await go(page, threadPath(thread));
  await expect.poll(() => box.inputValue(), slowly).toBe('And the last words');
  expect(sent()).toEqual([]);
});

test('the mic key stays in sight while a permission is open, and a spoken yes asks for a tap', async () => {
  const { thread, page, sent, mic } = await openTalk();
  thread.ask(permission);
  await page.getByText(String(permission.question)).first().waitFor();
  await mic.click();
  // More than one microphone key may be in the page, and the one in sight is meant.
  const openMic = page.locator('.mic.listening').filter({ visible: true });
  await openMic.waitFor();
  await speak(page, 'Yes.');
  await page.getByTestId('hands-free').getByText('tap').waitFor(slowly);
  await openMic.click();
  await openMic.waitFor({ state: 'hidden' });
  // The spoken yes went out neither as a message nor as an answer to the permission.
  expect([sent(), sent('/session/answer')]).toEqual([[], []]);
});

test('Send takes along the sentences that are still being written down, also if the user leaves', async () => {
  const { server, page, sent, mic } = await openTalk(installVoice);
  const dictate = async (...sentences: string[]) => {
    server.state(dictation).script = [...sentences];
    // The release is handed to the caller, who decides whether the words are written down before
    // or after the next step.
    const release = server.hold('/transcribe');
    await mic.click();
    for (const _ of sentences) {
      await talk(page);
      // The silence after each sentence lets it end as a phrase of its own before the next begins.
      await page.waitForTimeout(1_200);
    }
    await page.getByRole('button', { name: 'Send', exact: true }).click();
    // A message that was sent too early would have time to arrive, and the check for an empty list
    // would catch it.
    await page.waitForTimeout(300);
    return release;
  };
  const write = await dictate('Delete the logs of May.', 'But keep the errors.');
  expect(sent()).toEqual([]);
  // Send was pressed while both sentences were held. Once released, they go out joined by a space,
  // as one message.
  write();
  await expect.poll(sent, slowly).toMatchObject([{ text: 'Delete the logs of May. But keep the errors.' }]);

  await page.locator('.composer textarea').fill('Buy charts.');
  // The release is not used this time, so "And milk." is still held when the user leaves, and the
  // typed text goes out without it.
  await dictate('And milk.');
  await page.getByRole('link', { name: /^Back/ }).click();
  await expect.poll(sent, slowly).toMatchObject([{}, { text: 'Buy charts.' }]);
});

test('a message sent by hand leaves out what takes long to be written down', async () => {
  const { server, page, sent, mic, box } = await openTalk(installTalker);
  server.state(dictation).script = ['Buy milk.'];
  const release = server.hold('/transcribe');
  await mic.click();
  await page.locator('body[data-talked]').waitFor();
  await mic.click();
  await expect.poll(() => box.inputValue(), slowly).toBe('…');
  // The cursor goes behind the "…" that stands for the held words, so the box reads "… and eggs".
  // The message leaves out the mark but keeps the space before "and".
  await box.press('End');
  await box.pressSequentially(' and eggs');
  await box.press('Control+Enter');
  await expect.poll(sent, slowly).toMatchObject([{ text: ' and eggs' }]);
  release();
  // The late words take their place in the box and stay there, as the message has already gone.
  await expect.poll(() => box.inputValue(), slowly).toBe('Buy milk.');
  expect(sent()).toHaveLength(1);
});

test('a click on Send during the countdown sends what was dictated', async () => {
  const { page, sent, mic } = await openTalk();
  await mic.click();
  await speak(page, 'Run the tests.');
  // The click has to fall within the countdown, before the words go out by themselves.
  await page.getByTestId('sending-in').waitFor();
  // The press closes the microphone, and nothing may move until its release.
  await page.getByRole('button', { name: 'Send', exact: true }).click({ delay: 100 });
  await expect.poll(sent, slowly).toMatchObject([{ text: 'Run the tests.' }]);
});

test('letters that are typed while a phrase is written down stand where they were typed', async () => {
  const { server, page, mic, box } = await openTalk(installVoice);
  server.state(dictation).script = ['The build is red.', 'It fails on Windows.'];
  await mic.click();
  await talk(page);
  await expect.poll(() => box.inputValue(), slowly).toBe('The build is red.');
  // The hold starts after the first phrase is written, so only the second one is open while the
  // user types.
  const release = server.hold('/transcribe');
  await talk(page);
  await expect.poll(() => box.inputValue(), slowly).toBe('The build is red. …');
  await box.click();
  // Position 4 is just behind "The ", so "night" makes "The nightbuild is red. …".
  await box.evaluate((element: HTMLTextAreaElement) => element.setSelectionRange(4, 4));
  await page.keyboard.type('night');
  release();
  await expect.poll(() => box.inputValue(), slowly).toBe('The nightbuild is red. It fails on Windows.');
  // The cursor must still stand behind "night", although the text after it has changed. Otherwise
  // "ly " would land elsewhere.
  await page.keyboard.type('ly ');
  expect(await box.inputValue()).toBe('The nightly build is red. It fails on Windows.');
});

test('hands-free goes on with an own answer that was dictated before', async () => {
  const { thread, page, sent } = await openTalk();
  thread.ask({
    ...question,
    questions: [{ question: 'Where shall I put them?', header: 'Place', options: [{ label: 'Here' }] }],
  });
  // The first part is dictated with the answer's own microphone and stays in its field unsent.
  await page.getByTestId('other-mic').click();
  await speak(page, 'In a folder');
  const own = page.getByRole('textbox', { name: 'Where shall I put them?' });
  await expect.poll(() => own.inputValue(), slowly).toBe('In a folder');
  // Hands-free adds to what the field holds, and sends both parts as one answer without a press on
  // Send.
  await longPress(page.getByTestId('mic').filter({ visible: true }));
  await speak(page, 'next to the old ones');
  await expect
    .poll(() => sent('/session/answer'), slowly)
    .toMatchObject([{ answers: [{ other_text: 'In a folder next to the old ones' }] }]);
  expect(sent()).toEqual([]);
});
