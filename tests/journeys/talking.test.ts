/*
 * Plays through dictation and hands-free talk, from the press on a mic key to the message that
 * reaches the server. The function given to openTalk decides how speech gets in: with a fake
 * recogniser, speak() hands over the words; with a fake voice, talk() makes the sound and the
 * server’s dictation script supplies the words. The tests set up the server’s state before they
 * talk, then poll the page and the list of sent requests. A key that is held starts hands-free,
 * one that is clicked starts plain dictation.
 */
import { expect, test } from 'vitest';
import { question } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { dictation } from '../server/subjects/dictation/dictation';
import { speech } from '../server/subjects/speech/speech';
import { go, longPress, type Page } from './driver';
import {
  blockMicrophone,
  hidePage,
  installRecogniser,
  installTalker,
  installVoice,
  isMicOpen,
  openTalk,
  speak,
  talk,
} from './fakeRecogniser';

/**
 * For steps that sit out a countdown or an answer of the server, which take longer than a poll
 * waits by default.
 */
const slowly = { timeout: 15_000 };

const holdMic = (page: Page) => longPress(page.getByTestId('mic'));

test('a whole hands-free round needs no touch after the hold', { timeout: 60_000 }, async () => {
  const { thread, server, page, sent } = await openTalk();
  server.state(speech).readsReplies = true;
  // Two sentences, so that the question below can arrive while the reply is still being read.
  thread.replyTo = () => 'The tables are ready. One choice is left.';

  await holdMic(page);
  await speak(page, 'Update the tide tables.');
  await page.getByText(/^Sending in \d… tap to edit it$/).waitFor();
  await expect.poll(sent, slowly).toMatchObject([{ text: 'Update the tide tables.', voice: true }]);

  await page.locator('.sentence.now', { hasText: 'The tables are ready.' }).waitFor();
  // The microphone has to stay closed while a reply is read aloud.
  expect(await isMicOpen(page)).toBe(false);
  // Cut down to one question, so that a single spoken choice completes the answer.
  thread.ask({ ...question, questions: (question.questions as unknown[]).slice(0, 1) });
  await page.locator('.sentence.now', { hasText: 'One choice is left.' }).waitFor();

  await speak(page, 'the second one');
  await page.getByText(/^Picking 2: A small database/).waitFor();
  // Choices count from 1, so “the second one” is sent as 2.
  await expect.poll(() => sent('/session/answer'), slowly).toMatchObject([{ answers: [{ selected: [2] }] }]);

  await speak(page, 'stop');
  await page.getByText('Hands-free ended: you said stop').waitFor();
  expect(await isMicOpen(page)).toBe(false);
  // Only the first words became a message. The choice went to another address, and “stop” was a
  // command.
  expect(sent()).toHaveLength(1);
});

// The second column is the server’s shortest delay in milliseconds, and the test doubles it for
// the longest: 1,000 gives 1 to 2 s, and 0 an answer at once.
test.each([
  ['at once', 0],
  ['after 1 to 2 s', 1_000],
])(
  'a press on the mic key ends a reply that has just begun, and no later one: a server that answers %s',
  {
    timeout: 90_000,
  },
  async (_, ms) => {
    // The test itself says when the agent replies.
    const pace = { takeUp: [90_000, 90_000], answer: [ms, 2 * ms], slowAnswer: [ms, 2 * ms] } as const;
    const { thread, server, page, sent, mic } = await openTalk(installRecogniser, { pace });
    // Object.assign returns the state itself and no copy, so reader.current shows at each later
    // look what the server is reading by then.
    const { reader } = Object.assign(server.state(speech), { readsReplies: true });
    const reply = () =>
      thread.finishReply(message('assistant', 'The tables are ready, and so are the charts. '.repeat(9)));
    // The key bears this label while a reply is awaited as well as while one is read, so a press
    // can fall in either time.
    const isWaiting = () => expect.poll(() => mic.getAttribute('aria-label'), slowly).toBe('Interrupt and listen');

    await holdMic(page);
    await speak(page, 'Update the tide tables.');
    await isWaiting();
    reply();
    // Lets the reading begin. The text is repeated nine times so that it is still going on when
    // the press comes.
    await page.waitForTimeout(500);
    await mic.click();
    await expect.poll(() => reader.current, slowly).toBeUndefined();
    await speak(page, 'Not the charts.');
    // The first message was checked by the steps before, so an empty pattern is enough for it.
    await expect.poll(sent, slowly).toMatchObject([{}, { text: 'Not the charts.' }]);

    await isWaiting();
    // This press comes before there is any reply. It opens the microphone, but must not silence
    // the reply that follows.
    await mic.click();
    await expect.poll(() => isMicOpen(page)).toBe(true);
    reply();
    await expect.poll(() => isMicOpen(page), slowly).toBe(false);
    // Twice the delay is the server’s slowest answer, so a late order to stop would have taken
    // effect by now.
    await page.waitForTimeout(2 * ms);
    expect(reader.current).toBeDefined();
  },
);

test('a “cancel” that the server can’t write down holds the message back', { timeout: 60_000 }, async () => {
  const { server, page, sent, box } = await openTalk(installVoice);
  // Each request to write something down takes the next entry, and a number is an error status.
  // The second talk uses up both 500s, as the app tries again once, so the third one gets
  // “cancel”.
  server.state(dictation).script = ['Tell Bob that he is fired.', 500, 500, 'cancel'];
  await holdMic(page);
  await talk(page);
  await page.getByTestId('sending-in').waitFor(slowly);
  await talk(page);
  await page.getByTestId('hands-free').getByText('Couldn’t write down what you said.').waitFor(slowly);
  // What failed might have been a “cancel”, so the message has to wait in the box instead of going
  // out.
  expect(await box.inputValue()).toBe('Tell Bob that he is fired.');
  await talk(page);
  await expect.poll(() => box.inputValue(), slowly).toBe('');
  expect(sent()).toEqual([]);
});

test('words that were withdrawn stay in the box, and do not go with the next message', {
  timeout: 60_000,
}, async () => {
  const { page, sent, box } = await openTalk();
  await holdMic(page);
  await speak(page, 'Tell Bob that he is fired.');
  await speak(page, 'stop');
  await page.getByText('Hands-free ended: you said stop').waitFor();
  // The withdrawn words have to outlast a reload, too.
  await page.reload();
  await holdMic(page);
  await speak(page, 'What is the weather?');
  // The older words are set aside while the new ones are dictated. They return only after the new
  // message has gone without them.
  await expect.poll(() => box.inputValue()).toBe('What is the weather?');
  await expect.poll(sent, slowly).toMatchObject([{ text: 'What is the weather?' }]);
  await expect.poll(() => box.inputValue()).toBe('Tell Bob that he is fired.');
});

test('hands-free goes on in the thread that its first message opens', { timeout: 60_000 }, async () => {
  const { server, page } = await openTalk();
  server.state(speech).readsReplies = true;
  // There is no thread here yet: the first message creates one, and the page moves on to it while
  // hands-free is running.
  await go(page, '/new');
  await holdMic(page);
  await speak(page, 'Which tides come tonight?');
  await page.locator('.sentence.now', { hasText: 'You said' }).waitFor(slowly);
  expect(await isMicOpen(page)).toBe(false);
  await speak(page, 'stop');
  await page.getByText('Hands-free ended: you said stop').waitFor();
});

test('what was dictated can be read until the user turns to something else', async () => {
  const { page, mic, box } = await openTalk();
  // Text that is higher than its box has to be scrolled, so equal heights mean that all of it
  // shows.
  const isShownWhole = () => box.evaluate(({ scrollHeight, clientHeight }) => scrollHeight <= clientHeight);
  await mic.click();
  await speak(page, 'Tell the harbour master that the boat comes on Tuesday.');
  await speak(page, 'Not on Monday, since the mast is not ready by then.');
  // The second phrase is joined to the first with a space.
  await expect.poll(() => box.inputValue()).toMatch(/Tuesday\. Not on Monday.*then\.$/);
  // Any press closes the microphone.
  const elsewhere = page.getByText('Message 2');
  await elsewhere.click();
  await expect.poll(() => page.locator('html').getAttribute('class')).not.toContain('mic-open');
  // Longer than it takes the composer to fold.
  await page.waitForTimeout(600);
  expect(await isShownWhole()).toBe(true);
  // The first press only closed the microphone and left the box open. This second one folds it.
  await elsewhere.click();
  await expect.poll(isShownWhole).toBe(false);
});

test('a question’s own mic key records where there is no recogniser', async () => {
  const { thread, server, page } = await openTalk(installVoice);
  server.state(dictation).script = ['Under the table'];
  thread.ask(question);
  await page.getByTestId('other-mic').first().click();
  await talk(page);
  // The words belong in the field of the question whose key was pressed.
  await expect.poll(() => page.locator('.own-words textarea').first().inputValue(), slowly).toBe('Under the table');
});

test('hands-free ends after an error of the recogniser', async () => {
  const { page } = await openTalk();
  await holdMic(page);
  // The third argument is the error with which the recogniser ends, here one of the standard codes
  // of the Web Speech API, and no words come with it.
  await speak(page, '', 'audio-capture');
  await page.getByText('Hands-free couldn’t use the microphone.').waitFor();
  expect(await isMicOpen(page)).toBe(false);
});

test('every mic key says when the microphone is blocked', async () => {
  const { thread, page, mic } = await openTalk(blockMicrophone);
  const why = 'The microphone is blocked for this app.';
  const bubble = page.getByTestId('hands-free').getByText(why);
  await mic.click();
  await bubble.waitFor();
  // Clears the first bubble, which would otherwise satisfy the second wait before the hold has
  // done anything.
  await page.reload();
  await holdMic(page);
  await bubble.waitFor();

  // The keys of a question and of the search show the reason in a line of their own, not in the
  // hands-free bubble.
  const line = page.getByTestId('mic-refused').getByText(why);
  thread.ask(question);
  await page.getByTestId('other-mic').first().click();
  await line.waitFor();
  await go(page, '/find');
  await page.getByTestId('search-mic').click();
  await line.waitFor();
});

test('the mic key shows no open microphone while the browser still asks for it', async () => {
  const { page, mic } = await openTalk(async (opened) => {
    await installVoice(opened);
    await opened.addInitScript(() => {
      const getUserMedia = navigator.mediaDevices.getUserMedia;
      // Keeps the request open, as a browser does while it asks the user, until the test calls
      // allow() in the page. That function appears only when the app asks for the microphone, so
      // waiting for it proves the request was made.
      navigator.mediaDevices.getUserMedia = (options) =>
        new Promise((allow) => Object.assign(globalThis, { allow: () => allow(getUserMedia(options)) }));
    });
  });
  const isShownOpen = async () => /listening/.test((await mic.getAttribute('class')) ?? '');
  await mic.click();
  await page.waitForFunction(() => 'allow' in globalThis);
  await page.getByTestId('hands-free').getByText('Opening microphone…').waitFor();
  expect(await isShownOpen()).toBe(false);
  await page.evaluate(() => (globalThis as never as { allow(): void }).allow());
  await expect.poll(isShownOpen).toBe(true);
});

test('leaving the page closes the microphone, and keeps what was said', async () => {
  const { server, page } = await openTalk(installTalker);
  server.state(dictation).script = ['And the last words'];
  await holdMic(page);
  await page.locator('body[data-talked]').waitFor();
  // Leaves by the app’s own link. The document lives on, so the marks on its body can still be
  // read and the last recording can still be written down.
  await page.getByRole('link', { name: /^Back/ }).click();
  await page.locator('body[data-mic="closed"]').waitFor();
  await expect.poll(() => page.locator('html').getAttribute('class')).not.toMatch(/hands-free-on|mic-open/);
  // Searches all that is stored, so the test doesn’t depend on the key under which the draft is
  // kept.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage)), slowly).toContain('And the last words');
});

test('a press on the mic key that comes before its code is not lost', async () => {
  let release = () => {};
  const released = new Promise<void>((resolve) => {
    release = resolve;
  });
  const { page, mic } = await openTalk(async (opened) => {
    await installRecogniser(opened);
    // The route is set in the function given to openTalk, so it is there before the key is pressed
    // and its code asked for.
    await opened.route(/VoiceInput/, (route) => released.then(() => route.continue()));
  });
  await mic.click();
  expect(await mic.getAttribute('aria-busy')).toBe('true');
  release();
  // There is no second click, so the first one must have been remembered.
  await expect.poll(() => isMicOpen(page)).toBe(true);
});

test('dictated words send themselves from an empty box only, and a press stops that', async () => {
  const { page, sent, mic, box } = await openTalk();
  const countdown = page.getByTestId('sending-in');
  await mic.click();
  await speak(page, 'Keep these words.');
  await countdown.waitFor();
  // A press anywhere on the page stops the countdown but leaves the words in the box.
  await page.getByText('Message 4').click();
  await countdown.waitFor({ state: 'detached' });
  // Lets the recogniser end without another word, so that the next click opens the microphone
  // instead of closing it.
  await speak(page, '');
  await expect.poll(() => mic.getAttribute('class')).not.toContain('listening');
  expect(await box.inputValue()).toBe('Keep these words.');

  await box.fill('hello world, bye');
  // Selects “world”, characters 6 to 11. “there” replaces it and is just as long, so the caret
  // ends at 6 + 5 = 11.
  await box.evaluate((element: HTMLTextAreaElement) => element.setSelectionRange(6, 11));
  await mic.click();
  await speak(page, 'there');
  await expect.poll(() => box.inputValue()).toBe('hello there, bye');
  await expect.poll(() => box.evaluate((element: HTMLTextAreaElement) => element.selectionStart)).toBe(11);
  // The box wasn’t empty when the dictation began, so nothing may be sent by itself.
  expect(await countdown.count()).toBe(0);
  await speak(page, '', 'cancelled');

  await box.fill('');
  await mic.click();
  await speak(page, 'Send these words.');
  await expect.poll(sent, slowly).toMatchObject([{ text: 'Send these words.' }]);
  // Plain dictation ends with its message, whereas hands-free would go on.
  expect(await isMicOpen(page)).toBe(false);
});

test('stopping in mid-sentence keeps the last words', async () => {
  const { server, page, mic, box } = await openTalk(installTalker);
  server.state(dictation).script = ['And the last words'];
  await mic.click();
  await page.locator('body[data-talked]').waitFor();
  // This click comes in mid-sentence. The sound so far still has to be written down, which is why
  // the words are polled for with the longer timeout.
  await mic.click();
  await expect.poll(() => box.inputValue(), slowly).toBe('And the last words');
  // Whoever stops by hand gets the words without a countdown.
  expect(await page.getByTestId('sending-in').count()).toBe(0);
});

test('words that wait for the server leave no “…” in the draft, and their loss is shown', async () => {
  const { server, page, mic, box } = await openTalk(installTalker);
  // Two errors, since the app tries a second time before it gives up.
  server.state(dictation).script = [500, 500];
  // Keeps the requests waiting until release() is called, so that the time in between can be
  // looked at.
  const release = server.hold('/transcribe');
  await mic.click();
  await page.locator('body[data-talked]').waitFor();
  await mic.click();
  await expect.poll(() => box.inputValue(), slowly).toBe('…');
  // Looks for a stored text that begins with the “…”. JSON within JSON has its quotes escaped, but
  // the quote still stands right before the text, so that is found as well.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('"…');
  release();
  await page.getByText('Couldn’t write down what you said.').waitFor();
  expect(await box.inputValue()).toBe('');
});

test('a suggested reply is picked by its number', async () => {
  const { thread, page, sent, mic } = await openTalk();
  thread.more.suggestions = ['Sounds good', 'Not now'].map((text) => ({ text, source: 'model' }));
  // The suggestions were changed on the server only, and the reload fetches them.
  await page.reload();
  await page.getByText('Not now').waitFor();
  await mic.click();
  // Counts from 1 in the order above, so two is “Not now”.
  await speak(page, 'reply two');
  await page.getByText(/^Sending “Not now” in \d… tap to edit$/).waitFor();
  await expect.poll(sent, slowly).toMatchObject([{ text: 'Not now' }]);
});

test('a song command steers the song and types nothing', async () => {
  const { page, mic, box } = await openTalk(async (opened) => {
    await installRecogniser(opened);
    await opened.addInitScript(() => {
      const song = { up: true, title: 'Night Ferry', key: 'ferry', pos_s: 10, end_s: 600, dur_s: 900, kept: false };
      // Leaves the action on the body, where the test can wait for it with a selector.
      const songAction = async ({ action }: { action: string }) => {
        document.body.dataset.songAction = action;
        return { ok: true };
      };
      Object.assign(globalThis, { __fakeSong: { songStatus: async () => song, songAction } });
    });
  });
  await page.getByText('Night Ferry').first().waitFor();
  await mic.click();
  // Neither the “please”, the capital nor the exclamation mark keeps this from being a command.
  // The longer sentence further down is taken as dictation.
  await speak(page, 'Please keep playing!');
  await page.locator('body[data-song-action="keep"]').waitFor();
  expect(await box.inputValue()).toBe('');
  // A click while the microphone is still open would close it, so the next one has to wait for
  // this.
  await expect.poll(() => mic.getAttribute('class')).not.toContain('listening');

  await mic.click();
  await speak(page, 'please keep playing the song now');
  await expect.poll(() => box.inputValue()).toMatch(/^please keep playing the song now$/i);
});

test('a device without a microphone asks the phone, until the user’s message arrives', async () => {
  const borrow = (page: Page) => page.evaluate(() => localStorage.setItem('mivora.borrowMic', '1'));
  const { thread, server, page, sent } = await openTalk(borrow);
  await page.getByRole('button', { name: 'Speak on your phone' }).click();
  await page.getByText('Asked your phone').waitFor();
  expect(sent('/mic/ask')).toEqual([{ session: thread.row.session }]);

  // Plays the part of the phone, which takes up the request.
  for (const ask of server.state(dictation).micAsks.values()) ask.taken = true;
  await page.getByText('Your phone is listening.').waitFor();
  // The message comes from elsewhere, and its arrival is what makes the app withdraw its request.
  thread.say(message('user', 'Said on the phone'));
  await expect.poll(() => sent('/mic/cancel')).toEqual([{ id: 'ask-1' }]);
  await page.getByTestId('mic-ask').waitFor({ state: 'detached' });
});

test('one tab hears at a time, and the one before keeps its words', { timeout: 60_000 }, async () => {
  const { server, page, sent, box } = await openTalk(installVoice);
  // Both tabs draw on this one script, so the first tab has to talk first to get “the rope.”
  server.state(dictation).script = ['the rope.', 'Buy milk.'];
  await box.fill('Bring');
  await page.getByTestId('mic').click();
  await talk(page);
  await expect.poll(() => box.inputValue(), slowly).toBe('Bring the rope.');

  // A page of the same context shares its storage with the first, as two tabs of one browser do.
  const other = await page.context().newPage();
  await installVoice(other);
  await go(other, new URL('/new', page.url()).href);
  await holdMic(other);
  // The first tab’s talk function goes when its microphone closes. Only then may the other tab
  // talk.
  await page.waitForFunction(() => !(globalThis as { talk?: unknown }).talk, undefined, slowly);
  await talk(other);
  await expect.poll(() => sent('/ask'), slowly).toMatchObject([{ text: 'Buy milk.' }]);
  // The other tab’s message opened a new thread through /ask, so nothing was sent from the first,
  // and its words still stand in the box.
  expect([await box.inputValue(), sent()]).toEqual(['Bring the rope.', []]);
});

test('a hidden page misses no word, and sends none that may be meant for somebody else', {
  timeout: 60_000,
}, async () => {
  const { server, page, sent, box } = await openTalk(installVoice);
  const phrases = ['Hello everybody.', 'Yes.', 'The boat comes on Friday.', 'Can you hear me?', 'Good.'];
  // One entry for each talk: the five phrases, then the command.
  server.state(dictation).script = [...phrases, 'Send it.'];
  await holdMic(page);
  await talk(page);
  await hidePage(page);
  // The first phrase was spoken while the page still showed, so four are left for the time when it
  // is hidden.
  for (const _ of phrases.slice(1)) {
    await page.waitForTimeout(900);
    await talk(page);
  }
  await expect.poll(() => box.inputValue(), slowly).toBe(phrases.join(' '));
  // Visible, hands-free would have sent the first phrases by now. Hidden, it only gathers them.
  expect(sent()).toEqual([]);
  await talk(page);
  // All five go as one message, without the words of the command.
  await expect.poll(sent, slowly).toMatchObject([{ text: phrases.join(' ') }]);
});
