/*
 * Has a browser play the server's speech, and compares three views of it: the titles in the
 * system's player, the reports that the page sends to `/speech/state`, and the server's own
 * reader. `speakIn` prepares a page by turning speech on, reloading and waiting until it follows
 * the feed. After that a test clicks or types something, since the browser wants a sign of use
 * before it plays sound. Scripts that run in the page replace parts of the browser's media
 * interface, to note what is played or to demand a press for each player.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import type { StandIn } from '../server/StandIn';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { openConversation, openPaired, type Page, say, startServer } from './driver';

const patiently = { timeout: 20_000 };

/** Runs in the page. Notes the sentences that it plays, by the titles in the system's player. */
function noteHeard(): void {
  const heard: string[] = [];
  Object.assign(window, { heard });
  // A title is noted when it differs from the last one, so a sentence that is resumed or played
  // again at once counts as one. A title that is gone within 50 ms may escape.
  setInterval(() => {
    const title = navigator.mediaSession.metadata?.title;
    if (title && title !== heard.at(-1)) heard.push(title);
  }, 50);
}

/** Whether the page has reported its voice as paused, and as heard. */
function isHeard(server: StandIn) {
  // The newest report counts. Before the first one this gives `[undefined, false]`, as
  // `Number(undefined)` is not above 0, so a poll for `[false, true]` simply goes on.
  const state = server.seen('/speech/state').at(-1)?.body;
  return [state?.paused, Number(state?.time_pos) > 0];
}

const heardIn = (page: Page) => page.evaluate<string[]>('heard');

/** Lets the page play a server's speech. Until somebody uses the page, the browser refuses to. */
async function speakIn(page: Page, server: StandIn): Promise<void> {
  // The init script and the stored setting both take effect with the reload. Scripts that a test
  // adds before calling this run from that load on too.
  await page.addInitScript(noteHeard);
  await page.evaluate(() => localStorage.setItem('mivora.webSpeakHere', '1'));
  await page.reload();
  // Speech starts in the tests only after this, when the page is there to hear of it.
  await expect.poll(() => server.feed('speech').followers, patiently).toBe(1);
}

test('a browser that speaks plays a reply sentence by sentence, reports back, and remembers it as finished', async () => {
  const { page, server, thread } = await openConversation();
  const state = server.state(speech);
  state.readsReplies = true;
  // The second sentence has 383 characters, which keeps it sounding while the checks below run.
  const sentences = ['High water is at noon.', `Low water is ${'very, '.repeat(60)}very late.`];
  thread.replyTo = () => sentences.join(' ');
  await speakIn(page, server);

  await say(page, 'When is high water?');
  // The first 20 characters are enough to tell the sentences apart: "High water is at noo" and
  // "Low water is very, v". The list as a whole must match, so order and number count.
  const starts = sentences.map((sentence) => expect.stringContaining(sentence.slice(0, 20)));
  await expect.poll(() => heardIn(page), patiently).toEqual(starts);
  const isPlaying = () => server.seen('/speech/state').some(({ body }) => Number(body.time_pos) > 0);
  await expect.poll(isPlaying, patiently).toBe(true);

  // Of two more polls, at least the first has been answered with the live reply.
  const polls = server.seen('/speech/now').length;
  await expect.poll(() => server.seen('/speech/now').length, patiently).toBeGreaterThan(polls + 1);
  state.reader.finish();
  const stored = (key: string) => page.evaluate((name) => localStorage.getItem(name), key);
  await expect.poll(() => stored('mivora.speech.kept'), patiently).toContain('"title":"Tides"');
  // The page stores the number of the reading that it is done with, as text, since `localStorage`
  // holds nothing else.
  await expect.poll(() => stored('mivora.webSpeechSeq'), patiently).toBe(String(state.reader.seq));
  expect(thread.unheard).toBe(0);
});

/** Runs in the page. As in Safari, a player begins by itself only once a press has loaded or played that very one. */
function needPress(): void {
  // Leave is given to one element for as long as it lives. A player that is created later needs a
  // press of its own.
  const loaded = new WeakSet<HTMLMediaElement>();
  const { load, play } = HTMLMediaElement.prototype;
  const notePress = (player: HTMLMediaElement) => {
    // `window.event` is the event that is being handled just now, so a load from a timer finds
    // none. `isTrusted` rules out events that a script has sent.
    const { event } = window;
    if (event?.isTrusted && /^(?:click|keydown|touchend)$/.test(event.type)) loaded.add(player);
  };
  HTMLMediaElement.prototype.load = function () {
    notePress(this);
    load.call(this);
  };
  HTMLMediaElement.prototype.play = async function () {
    // The press is noted before the check, so a player that is started directly by a press may
    // play. Throwing in an async function rejects the promise, which is how the browser refuses
    // too.
    notePress(this);
    if (!loaded.has(this)) throw new DOMException('No press has loaded it.', 'NotAllowedError');
    return play.call(this);
  };
}

test('a reply is heard where each player needs a press, also one on something else', async () => {
  const { page, server, thread } = await openConversation();
  await page.addInitScript(needPress);
  await speakIn(page, server);
  // The press lands on the text box, and the reply comes only afterwards. It is heard only if the
  // page used this press to load its player.
  await page.getByRole('textbox').click();
  readAloud(server.state(speech), thread, thread.say(message('assistant', `Low water is ${'very, '.repeat(60)}late.`)));
  await expect.poll(() => isHeard(server), patiently).toEqual([false, true]);
});

/** Runs in the page. Keeps what each media key does in `keys`, and the sounds that were played in `sounds`. */
function noteMediaKeys(): void {
  const [keys, sounds] = [{} as Record<string, unknown>, new Set<HTMLMediaElement>()];
  Object.assign(window, { keys, sounds });
  // The handlers are kept here instead of going to the browser, so a test can call them by name. A
  // handler that the page takes back is stored as null, which the end of the test looks for.
  navigator.mediaSession.setActionHandler = (key, run) => void Object.assign(keys, { [key]: run });
  const { play } = HTMLMediaElement.prototype;
  HTMLMediaElement.prototype.play = function () {
    sounds.add(this);
    return play.call(this);
  };
}

test('media keys steer a reply of short sentences, until it has ended', async () => {
  const { page, server, thread } = await openConversation();
  const state = server.state(speech);
  await page.addInitScript(noteMediaKeys);
  await speakIn(page, server);
  await page.getByRole('textbox').click();
  // Each sentence is far shorter than the 5 s that a sound needs to hold the keys, so a player
  // with one sentence alone would not get them.
  const sentences = Array.from({ length: 4 }, (_, at) => `Number ${at} is said in 2 seconds.`);
  readAloud(state, thread, thread.say(message('assistant', sentences.join(' '))));

  // Browsers give their keys only to a sound of more than 5 s.
  const held = () =>
    page.evaluate<[string, boolean]>(
      '[navigator.mediaSession.playbackState, [...sounds].some(({ duration, paused }) => duration > 5 && !paused)]',
    );
  // Past sentence 0, at least one change of sentence has gone by without losing the keys.
  await expect.poll(() => state.reader.sentence, patiently).toBeGreaterThan(0);
  expect(await held()).toEqual(['playing', true]);
  await page.evaluate('keys.pause()');
  await expect.poll(() => state.reader.paused, patiently).toBe(true);
  expect(await held()).toEqual(['paused', false]);
  await page.evaluate('keys.play()');
  // Asking every 100 ms until the reading ends also covers the changes between sentences, where a
  // gap in the sound would give the keys away.
  while (state.reader.current) {
    expect(await held()).toEqual(['playing', true]);
    await page.waitForTimeout(100);
  }
  await expect.poll(held, patiently).toEqual(['none', false]);
  // From now on they are for a film, or another app.
  expect(await page.evaluate('keys.pause')).toBeNull();
});

test('a browser that speaks reads the replies of all servers, one after the other', async () => {
  const other = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer();
  const page = await openPaired(home, '/', { others: [other] });
  await speakIn(page, home);
  // `speakIn` has waited for the first server alone, and the page must follow this one as well
  // before it reads.
  await expect.poll(() => other.feed('speech').followers, patiently).toBe(1);
  await page.getByRole('heading').first().click();

  const read = (server: typeof home) => {
    const { reader, replies } = server.state(speech);
    reader.play(replies.plain(`This takes ${'very, '.repeat(60)}very long.`));
  };
  read(other);
  await expect.poll(() => isHeard(other), patiently).toEqual([false, true]);
  await page.getByRole('button', { name: 'Pause' }).waitFor();
  read(home);
  // The second server's reply is reported as paused at its very start: it waits for its turn. The
  // first goes on undisturbed until its reader finishes.
  await expect.poll(() => isHeard(home), patiently).toEqual([true, false]);
  expect(isHeard(other)).toEqual([false, true]);
  other.state(speech).reader.finish();
  await expect.poll(() => isHeard(home), patiently).toEqual([false, true]);
});

/** The browser reads one thread's reply aloud, while that of another waits in the list. */
async function hearFirst() {
  // Each thread gets its own opening words, "Low water is" or "Berths are", by which a test can
  // tell whose reply is being read.
  const [first, next] = [sampleThread('Tides', numberedMessages(2)), sampleThread('Berths', numberedMessages(2))];
  const server = await startServer([first, next]);
  const state = server.state(speech);
  const page = await openPaired(server, '/chats');
  await speakIn(page, server);
  await page.getByRole('heading').first().click();
  const long = (start: string) => message('assistant', `${start} ${'very, '.repeat(60)}late.`);
  state.replies.add(next, next.say(long('Berths are')), true);
  readAloud(state, first, first.say(long('Low water is')));
  const last = () => server.seen('/speech/state').at(-1)?.body;
  // The callers press Pause right away, so the first reply has to be sounding before they get the
  // page.
  await expect.poll(() => Number(last()?.time_pos) > 0, patiently).toBe(true);
  return { page, state, last };
}

test('a pause ends with the reply that it was meant for', async () => {
  const { page, state, last } = await hearFirst();
  await page.getByRole('button', { name: 'Pause' }).first().click();
  await page.getByTestId('unread-play').click();
  await expect.poll(() => state.reader.current?.sentences[0], patiently).toMatch(/^Berths/);
  // Had the pause passed over to the new reply, the report would still say paused. A position
  // above 1 shows that it really plays on.
  const isSounding = () => [last()?.paused, Number(last()?.time_pos) > 1];
  await expect.poll(isSounding, patiently).toEqual([false, true]);
});

test('a pause without a network holds, also when another reply was asked for in vain', async () => {
  const { page, state } = await hearFirst();
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Pause' }).first().click();
  await page.getByTestId('unread-play').click();
  await page.getByText('Could not play this thread’s replies.').waitFor();
  // The server is read directly here, not through the page's network. It can't know of the pause
  // yet, and must learn of it once the network is back.
  expect(state.reader.paused).toBe(false);
  await page.context().setOffline(false);
  await expect.poll(() => state.reader.paused, patiently).toBe(true);
  await page.getByRole('button', { name: 'Resume' }).first().click();
  await expect.poll(() => state.reader.paused, patiently).toBe(false);
});

test('after a while without a network, a reading goes on with the sentence where it stopped', async () => {
  const { page, server, thread } = await openConversation();
  const state = server.state(speech);
  await speakIn(page, server);
  await page.getByRole('textbox').click();
  const sentences = Array.from({ length: 12 }, (_, at) => `Number ${at} is ${'very, '.repeat(8)}long.`);
  readAloud(state, thread, thread.say(message('assistant', sentences.join(' '))));
  // Two sentences have begun, so the reading is well under way when the network goes.
  await expect.poll(() => heardIn(page), patiently).toHaveLength(2);

  await page.context().setOffline(true);
  const error = page.getByTestId('speech-error');
  // The error shows that the page has noticed the gap. If the network came back sooner, nothing
  // would have been interrupted.
  await error.waitFor();
  const before = (await heardIn(page)).length;
  await page.context().setOffline(false);
  // With 3 sentences heard before, at least 5 are needed now, so the reading has moved on past the
  // place where it stopped.
  await expect.poll(async () => (await heardIn(page)).length, patiently).toBeGreaterThan(before + 1);
  const heard = await heardIn(page);
  // What was heard must be the beginning of the reply, in order. A skipped sentence or a fresh
  // start from "Number 0" would break the match.
  expect(heard).toEqual(sentences.slice(0, heard.length));
  // The reading has not reached its end, so the reply still counts as unheard.
  expect(thread.unheard).toBe(1);
});
