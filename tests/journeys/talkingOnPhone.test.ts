/*
 * These journeys hold spoken conversations with a paired page that runs inside a faked phone
 * shell, with a faked recogniser or a blocked microphone. Each opens the Tides thread, with Ferry
 * as a second thread on the same server, and then drives the page from outside: shell events stand
 * for the phone's keys, and spoken words are fed to the recogniser. Readings are started on the
 * server, and its reader tells which thread is being heard. What happened is judged by the
 * requests the server recorded, by the calls the shell recorded and by the page itself. Order and
 * pauses matter, because a key press is matched to the reply that the user has just heard.
 */
import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { numberedMessages, permission, question, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { go, longPress, openPaired, type Page, startServer, threadPath } from './driver';
import { blockMicrophone, hidePage, installRecogniser, isMicOpen, speak } from './fakeRecogniser';

type Window = typeof globalThis & { fakeShell: ReturnType<typeof installFakeShell> };

/**
 * Fits both expect.poll and a locator's waitFor, which each take a timeout in milliseconds. By
 * default expect.poll gives up after one second, which is too short for speech that has to be
 * heard, counted down and sent.
 */
const slowly = { timeout: 15_000 };

/** Sends an event of the phone, once the page listens for it. */
async function fire(page: Page, event: string, payload: Record<string, unknown>, plugin = 'Screen'): Promise<void> {
  // The tuple type lets the two names be spread as the first arguments of listening and fire.
  const names = [plugin, event] as const;
  // An event fired before the page has registered its listener would reach nobody, and the test
  // would then wait for an effect that can't come. The callback runs in the browser, so the names
  // are handed over as an argument instead of being closed over.
  await page.waitForFunction((listened) => (globalThis as Window).fakeShell.listening(...listened), names);
  await page.evaluate(([fired, body]) => (globalThis as Window).fakeShell.fire(...fired, body), [
    names,
    payload,
  ] as const);
}

/**
 * Pairs the page first, then prepares the microphone, then installs the shell, and only then opens
 * Tides. Init scripts run in documents loaded after they are added, so the navigation has to come
 * last. A test passes its own prepare step to change how the page hears, and plugins to add to the
 * shell.
 */
async function openOnPhone(
  prepare: (page: Page) => Promise<unknown> = installRecogniser,
  plugins: Record<string, object> = {},
) {
  const [tides, ferry] = [sampleThread('Tides', numberedMessages(4)), sampleThread('Ferry', numberedMessages(2))];
  const server = await startServer([tides, ferry]);
  const page = await openPaired(server);
  await prepare(page);
  // A plugin passed by a test replaces the default of the same name, except for Screen, which is
  // merged one level deep. So { Screen: { state: { on: false } } } adds the state and keeps
  // caption, choices, edit and player.
  await page.addInitScript(installFakeShell, {
    SecureStore: { get: {}, set: {}, remove: {} },
    BackgroundNotify: { clear: {} },
    ...plugins,
    Screen: { caption: {}, choices: {}, edit: { editing: true }, player: {}, ...plugins.Screen },
  });
  await go(page, threadPath(tides));
  await page.getByText('Message 4').waitFor();
  // A function and not a list, so that each poll reads the requests anew. It counts attempts: a
  // reply that the server refused with a 500 is in it too.
  return { tides, ferry, server, page, sent: () => server.seen('/reply', 'POST').map(({ body }) => body) };
}

test('the hands-free key of the phone takes a message without a touch', async () => {
  const { tides, page, sent } = await openOnPhone();
  await fire(page, 'handsFree', { at: Date.now() });
  await speak(page, 'Update the tide tables.');
  await expect.poll(sent, slowly).toMatchObject([{ session: tides.row.session, text: 'Update the tide tables.' }]);
  // Once the message has gone, the microphone must not stay open by itself.
  expect(await isMicOpen(page)).toBe(false);
});

test('with the phone locked, a yes to a permission goes to nobody, and the user hears why', async () => {
  const { tides, server, page, sent } = await openOnPhone();
  await hidePage(page);
  // The permission is asked while the page is hidden, so the yes that follows comes from somebody
  // who can't be seen to hold an unlocked phone.
  tides.ask(permission);
  await fire(page, 'handsFree', { at: Date.now() });
  await expect.poll(() => isMicOpen(page), slowly).toBe(true);
  await page.waitForTimeout(1_500);
  await speak(page, 'Yes.');
  const said = () => server.seen('/speech/clip').map(({ query }) => decodeURIComponent(`${query}`));
  await expect.poll(said, slowly).toContainEqual(expect.stringContaining('That needs a tap'));
  // Checked only after the spoken refusal was requested, so the yes has been dealt with by then.
  // It may turn up neither as a reply nor as an answer to the permission.
  expect([sent(), server.seen('/session/answer')]).toEqual([[], []]);
});

test('with the screen off, the lock screen shows what is read, and the hands-free key answers that', async () => {
  const { tides, ferry, server, page, sent } = await openOnPhone();
  // Adds the message to the thread and has it read aloud, so it is both in the conversation and in
  // the reader's queue.
  const read = (thread: typeof tides, text: string) =>
    readAloud(server.state(speech), thread, thread.say(message('assistant', text)));
  const called = (name: string) =>
    page.evaluate((wanted) => (globalThis as Window).fakeShell.calls.filter(([call]) => call === wanted), name);
  // Each recorded call is a pair of name and argument, so this is what the lock screen was last
  // told, or undefined before the first call.
  const shown = async () => (await called('Screen.player')).at(-1)?.[1];
  read(tides, `High water is ${'very, '.repeat(20)}late.`);
  read(ferry, `The ferry is ${'very, '.repeat(60)}late.`);
  await expect.poll(shown, slowly).toMatchObject({ live: true, title: 'Tides' });
  await hidePage(page);
  // Taken before the next message arrives in the open thread. The list must be the same
  // afterwards, which shows that a hidden page didn't clear the notification as if the message had
  // been seen.
  const cleared = await called('BackgroundNotify.clear');
  tides.say(message('assistant', 'May I publish them?'));
  await expect.poll(shown, slowly).toMatchObject({ live: true, title: 'Ferry' });
  // Nobody has seen what has come in the open thread.
  expect(await called('BackgroundNotify.clear')).toEqual(cleared);
  // Before that, the key answers the reply that was read before.
  await page.waitForTimeout(2_000);
  await fire(page, 'handsFree', { at: Date.now() });
  await speak(page, 'Which pier?');
  // The page still has Tides open, but the words go to Ferry: what is being heard decides, not
  // what is on the screen.
  await expect.poll(sent, slowly).toMatchObject([{ session: ferry.row.session, text: 'Which pier?' }]);
});

test('whoever can’t look answers whom they have heard, also as the next reply begins', {
  timeout: 90_000,
}, async () => {
  const { tides, ferry, server, page, sent } = await openOnPhone(installRecogniser, {
    Speech: {},
    SpeechInput: {},
    Screen: { state: { on: false } },
  });
  const state = server.state(speech);
  // Unlike the helper of the test before, this reads a message aloud without adding it to the
  // thread.
  const read = (thread: typeof tides, text: string) => readAloud(state, thread, message('assistant', text));
  // Polls every 20 ms, to notice a reply soon after it begins. The press that follows has to fall
  // into its first moments. The comparison is by identity with the thread object on the server.
  const hasBegun = (thread: typeof tides) =>
    expect.poll(() => state.reader.current?.source?.thread, { interval: 20, ...slowly }).toBe(thread);
  const press = () => fire(page, 'handsFree', { at: Date.now() });
  const answers = () => server.seen('/session/answer').map(({ body }) => body);
  await hidePage(page);

  const asked = 'Which colour shall the pier have, red or blue?';
  const options = [{ label: 'Red' }, { label: 'Blue' }];
  ferry.ask({ ...question, questions: [{ question: asked, header: 'Colour', options }] });
  read(ferry, asked);
  await fire(page, 'sounding', {}, 'Speech');
  read(tides, `High water is ${'very, '.repeat(60)}late.`);
  await hasBegun(tides);
  // Tides has only just begun, so the user must still be answering Ferry's question, which was
  // heard to its end. "The second one." becomes option 2, counted from one, which is Blue.
  await press();
  await speak(page, 'The second one.');
  await expect.poll(answers, slowly).toMatchObject([{ session: ferry.row.session, answers: [{ selected: [2] }] }]);
  // The choice went out as an answer to the question and not as a message as well.
  expect(sent()).toEqual([]);

  server.faults = [{ path: '/reply', times: 1, do: 500 }];
  // After a second Tides is no longer just beginning, so the next press is meant for Tides.
  await page.waitForTimeout(1_000);
  await press();
  await speak(page, 'Publish the tables.');
  const said = () => server.seen('/speech/clip').map(({ query }) => decodeURIComponent(`${query}`));
  await expect.poll(said, slowly).toContainEqual(expect.stringContaining('Not sent'));
  read(ferry, `The ferry is ${'very, '.repeat(60)}late.`);
  // Ends the reading of Tides, so that Ferry's reply begins. The refused message is then sent
  // again from under another thread's reading.
  state.reader.finish();
  await hasBegun(ferry);
  await page.waitForTimeout(2_000);
  await press();
  await speak(page, 'Schick es ab.');
  // The first entry is the refused attempt, which {} matches whatever it holds. The second shows
  // that "Schick es ab." was taken as the command to send the kept words again, to Tides, and not
  // as a message to Ferry, which was being read.
  await expect.poll(sent, slowly).toMatchObject([{}, { session: tides.row.session, text: 'Publish the tables.' }]);
});

test('with a black screen, each agent gets its answer, and what a server refuses is told while the user talks to the next', {
  timeout: 90_000,
}, async () => {
  const { tides, ferry, server, page } = await openOnPhone(installRecogniser, {
    Speech: {},
    SpeechInput: {},
    Screen: { state: { on: true, covered: true } },
  });
  const state = server.state(speech);
  const options = [{ label: 'Red' }, { label: 'Blue' }];
  /** Has a thread ask, and answers by the key as soon as its question is heard. */
  const answer = async (thread: typeof tides, key: string, said: string) => {
    thread.ask({
      ...question,
      key,
      questions: [{ question: `Which ${key}, red or blue?`, header: 'Colour', options }],
    });
    readAloud(state, thread, message('assistant', `Which ${key}, ${'very, '.repeat(20)}red or blue?`));
    await expect.poll(() => state.reader.current?.source?.thread, { interval: 20, ...slowly }).toBe(thread);
    // A press at the very start of a reply can still count for the thread heard before it, so the
    // key waits until this one has been read for 800 ms.
    await page.waitForTimeout(800);
    await fire(page, 'handsFree', { at: Date.now() });
    await speak(page, said);
    // Cuts the reading short, so that the question of the next call can begin.
    state.reader.finish();
  };
  const answers = () => server.seen('/session/answer').map(({ body }) => body);
  const toFerry = { session: ferry.row.session, answers: [{ selected: [2] }] };
  const toTides = { session: tides.row.session, answers: [{ selected: [1] }] };
  await answer(ferry, 'pier', 'The second one.');
  await answer(tides, 'buoy', 'The first one.');
  await expect.poll(answers, slowly).toMatchObject([toFerry, toTides]);
  // Both questions are settled on the server, not merely sent to it.
  expect([ferry.approval, tides.approval]).toEqual([null, null]);

  // The answer about the rope is held back and will be refused when let go. Meanwhile the user
  // already answers Tides about the flag, so the refusal arrives during a later conversation.
  const refuse = server.hold('/session/answer');
  server.faults = [{ path: '/session/answer', times: 1, do: 500 }];
  await answer(ferry, 'rope', 'The second one.');
  await answer(tides, 'flag', 'The first one.');
  refuse();
  const said = () => server.seen('/speech/clip').map(({ query }) => decodeURIComponent(`${query}`));
  await expect.poll(said, slowly).toContainEqual(expect.stringContaining('Not sent'));
  await expect.poll(() => tides.approval, slowly).toBe(null);
  await page.waitForTimeout(1_000);
  await fire(page, 'handsFree', { at: Date.now() });
  await speak(page, 'Send it.');
  // The slice skips the pier and the buoy. What remains is the rope, refused, then the flag, then
  // the rope once more after "Send it.", which reached Ferry although Tides was the last to ask.
  await expect.poll(() => answers().slice(2), slowly).toMatchObject([toFerry, toTides, toFerry]);
});

test('a second press of the assistant key stops a message, in a thread and in a new chat', {
  timeout: 90_000,
}, async () => {
  const { server, page, sent } = await openOnPhone(installRecogniser, {
    Assist: {},
    Screen: { state: { on: true, covered: true } },
  });
  const press = () => fire(page, 'assist', { shown: true, dark: true }, 'Assist');
  /** The second press leads to a new chat. */
  const stop = async () => {
    await page.getByText(/^Sending in \d/).waitFor(slowly);
    await press();
    await page.waitForTimeout(1_500);
    await speak(page, 'Cancel.');
    // Gives a message that was not stopped the time to go out, so that the empty lists below mean
    // something.
    await page.waitForTimeout(5_000);
    expect([new URL(page.url()).pathname, sent(), server.seen('/ask')]).toEqual(['/new', [], []]);
  };
  await press();
  await speak(page, 'Delete the old tables.');
  await stop();
  // The clips are read once, without polling, since the wait at the end of stop has already
  // passed.
  const said = server.seen('/speech/clip').map(({ query }) => decodeURIComponent(`${query}`));
  expect(said).toContainEqual(expect.stringContaining('Not sent'));
  await press();
  await speak(page, 'Delete the old charts.');
  await stop();
  expect(await page.locator('.composer textarea').inputValue()).toBe('');
  await page.goBack();
  // The words stopped in the thread are kept there as waiting words. Those of the new chat didn't
  // take their place.
  await page.getByTestId('waiting-words').getByText('Delete the old tables.').waitFor();
  await page.goForward();

  // What was stopped and kept doesn't hold up the next message, which a server refuses.
  server.faults = [{ path: '/ask', times: 1, do: 500 }];
  // Each press comes a second after the last words, while they still count down. So "No." stops
  // the milk, and only the bread is asked for.
  for (const words of ['Buy milk.', 'No.', 'Buy bread.']) {
    await press();
    await speak(page, words);
    await page.waitForTimeout(1_000);
  }
  const asked = () => server.seen('/ask').map(({ body }) => body.text);
  await expect.poll(asked, slowly).toEqual(['Buy bread.']);
  await page.waitForTimeout(2_000);
  await press();
  await speak(page, 'Send it.');
  // The same words twice: the attempt that got the 500, and the repeat that "Send it." asked for.
  await expect.poll(asked, slowly).toEqual(['Buy bread.', 'Buy bread.']);
});

test('where the web view may not record, the phone’s recogniser hears the user', async () => {
  const SpeechInput = { available: { available: true }, listenQuiet: {}, cancelQuiet: {} };
  const { page, sent } = await openOnPhone(blockMicrophone, { SpeechInput });
  const called = (method: string) =>
    page.evaluate((name) => (globalThis as Window).fakeShell.calls.some(([call]) => call === name), method);
  // Must be set before the page starts to listen. The first call gives the words, and later ones
  // get a promise that stays open, like a recogniser that hears nothing more. Otherwise the same
  // words would be heard again on the next listen.
  const hears = (text: string) =>
    page.evaluate((words) => {
      const { SpeechInput: recogniser = {} } = (globalThis as Window).fakeShell.plugins;
      recogniser.listenQuiet = () => {
        recogniser.listenQuiet = () => new Promise(() => {});
        return { text: words };
      };
    }, text);
  await hears('Update the tide tables.');
  await page.getByTestId('mic').click();
  await expect.poll(sent, slowly).toMatchObject([{ text: 'Update the tide tables.' }]);

  await hears('Buy new charts.');
  await fire(page, 'handsFree', { at: Date.now() });
  await expect.poll(sent, slowly).toMatchObject([{}, { text: 'Buy new charts.' }]);
  expect(await called('SpeechInput.cancelQuiet')).toBe(true);
});

/** Docks the ferry's thread at the foot of the page, as a hold on the player's main key does while that thread is read. */
async function dockFerry(
  { ferry, server, page }: Awaited<ReturnType<typeof openOnPhone>>,
  prepare: () => Promise<void>,
) {
  // The text is 40 times 25 characters, 1,000 in all, so that it is still being read after the
  // pause and the caller's own steps.
  readAloud(server.state(speech), ferry, ferry.say(message('assistant', 'The ferry is late again. '.repeat(40))));
  await page.locator('[data-testid="main-key"].sentence-drag').waitFor({ state: 'attached' });
  // A press right after a reply has begun may be meant for the one before, and does nothing.
  await page.waitForTimeout(900);
  await prepare();
  // No pointerup follows, so the page sees a key that stays down, which is what makes this a hold
  // and not a tap.
  await page.getByTestId('main-key').dispatchEvent('pointerdown', { isPrimary: true, pointerId: 1 });
  const dock = page.getByTestId('talk-dock');
  // Callers speak as soon as they get the dock, so it has to be listening by then.
  await dock.locator('.mic.listening').waitFor();
  return dock;
}

test('words for a docked thread never go to the thread under it', { timeout: 60_000 }, async () => {
  const opened = await openOnPhone();
  const { ferry, page, sent } = opened;
  const dock = await dockFerry(opened, async () => {
    await longPress(page.getByTestId('mic'));
    await page.locator('html.hands-free-on').waitFor();
  });
  // Hands-free was switched on for Tides. Docking Ferry has to end it, or Tides would go on
  // listening underneath.
  await page.locator('html:not(.hands-free-on)').waitFor();

  await dock.locator('textarea').click();
  await speak(page, '', 'cancelled');
  await fire(page, 'captionTap', { text: '', offset: 0 });
  await fire(page, 'captionEdit', { text: 'Which pier?', send: true });
  await dock.locator('.msg.user', { hasText: 'Which pier?' }).waitFor();
  // The same text arrives twice, first with send and then with done. It must give one message and
  // leave no draft in the dock's box.
  await fire(page, 'captionEdit', { text: 'Which pier?', done: true });
  await expect.poll(sent).toMatchObject([{ session: ferry.row.session, text: 'Which pier?' }]);
  // Counted over the whole page, so this also fails if the words showed up in Tides, under the
  // dock.
  expect(await page.locator('.msg.user', { hasText: 'Which pier?' }).count()).toBe(1);
  expect(await dock.locator('textarea').inputValue()).toBe('');

  await fire(page, 'handsFree', { at: Date.now() });
  await speak(page, 'And when?');
  await expect.poll(sent, slowly).toMatchObject([{}, { session: ferry.row.session, text: 'And when?' }]);
});

test('a dictation that counts down stays unsent when another thread docks over it', { timeout: 60_000 }, async () => {
  const opened = await openOnPhone();
  const { ferry, page, sent } = opened;
  // The dictation into Tides is left in its countdown, and the dock opens over it before it has
  // run out.
  await dockFerry(opened, async () => {
    await page.getByTestId('mic').click();
    await speak(page, 'Buy new charts.');
    await page.getByText(/^Sending in \d… tap to edit it$/).waitFor();
  });
  await speak(page, 'Which pier?');
  await expect.poll(sent, slowly).toMatchObject([{ session: ferry.row.session, text: 'Which pier?' }]);
  await page.getByTestId('talk-dock-close').click();
  // The interrupted words come back as a draft in the composer of Tides, and the one request
  // recorded is still Ferry's.
  await expect.poll(() => page.locator('.composer textarea').inputValue()).toBe('Buy new charts.');
  expect(sent()).toHaveLength(1);
});
