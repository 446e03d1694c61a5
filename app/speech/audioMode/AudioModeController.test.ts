/*
 * Drives a real AudioModeController through gestures, with a real briefing and fakes for the
 * speaker, the microphone and the sending. Each test calls briefed, which sets up three unread
 * chats and begins to read them, then makes gestures and checks what is shown, said, sent or kept.
 * Time is faked, and a line has a fixed length, so how long a test waits after a gesture decides
 * whether a line was heard, cut off or not even begun. Requests that must stay open are made with
 * held and answered later by the test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { claimMic } from '~/core/device/oneMic';
import { ApiError } from '~/core/model/apiError';
import type { SessionRow } from '~/core/model/sessionRow';
import { createStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { AudioModeController, type AudioModeDeps, type Known } from './AudioModeController';
import type { LineEvents, SpeakerState } from './AudioModeSpeaker';
import { buildBriefing } from './briefing';
import type { Gesture } from './GestureTracker';

/** The server of “Ana’s mail”. All other chats are on the current one, whose address is empty here. */
const other = 'https://other.test';
// Vitest moves this call above the imports. The constant `other` may therefore be used only inside
// serverOf, which runs later, and not directly in the factory. The other exports of the module
// stay real.
vi.mock('~/core/net/routing/threadServers', async (original) => ({
  ...(await original<object>()),
  // The id has to match what chat() makes of the title, down to the curly apostrophe.
  serverOf: (session: string) => (session === 's-Ana’s mail' ? other : ''),
}));

// The date is faked too, which lets the reminder test choose the hour.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The async form also lets promises settle between timers. So pass(0) is enough for an answered
 * request to reach the controller.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/**
 * The session id is derived from the title, so two chats in one test need different titles. A chat
 * is unread unless `fields` says otherwise.
 */
const chat = (title: string, at: number, fields: Partial<SessionRow> = {}): SessionRow => ({
  session: `s-${title}`,
  title,
  live: true,
  marked_unread: true,
  at,
  ...fields,
});

/**
 * A line begins to sound 100 ms after say() and ends at 3,100 ms. The waits in the tests are
 * reckoned from these two numbers.
 */
const loadingMs = 100;
const lineMs = 3_000;

/** Takes the same time for every line. */
function fakeSpeaker() {
  const state = createStore<SpeakerState>('idle');
  let timers: ReturnType<typeof setTimeout>[] = [];
  function halt() {
    // Clearing the timers also drops onEnd, so a line that is cut off never reports that it was
    // heard to its end.
    timers.forEach(clearTimeout);
    state.set('idle');
  }
  // The server isn't used here, but the parameter gives the mock's calls a third value, which the
  // test about servers reads.
  function say(_: { text: string }[], { onBegin, onEnd }: LineEvents = {}, _server = '') {
    // A new line replaces the one before it, so at most one line has timers running.
    halt();
    const at = (ms: number, next: SpeakerState, tell?: () => void) =>
      setTimeout(() => {
        state.set(next);
        tell?.();
      }, ms);
    state.set('loading');
    timers = [at(loadingMs, 'speaking', onBegin), at(loadingMs + lineMs, 'idle', onEnd)];
  }
  return { state, say: vi.fn(say), halt, prefetch: vi.fn(), pause() {}, resume: () => false, dispose: halt };
}

/** The words in the chats' text boxes. */
function boxes() {
  // A set is enough, since the tests ask which words are in a box and not in whose.
  const inBox = new Set<string>();
  return {
    inBox,
    keepWords: (_: string, text: string) => void inBox.add(text),
    dropWords: (_: string, text: string) => void inBox.delete(text),
  };
}

/**
 * `known` is passed to the first brief(), and `asks` gives Ana an open question. The cast widens
 * the type, so that a test can also pass 'nothing'.
 */
function briefed({ asks = false, known = 'all' as Known } = {}) {
  const ana = { id: 'ana', name: 'Ana' };
  // The first two chats share a contact. That is why a swipe with two fingers from “Ana” skips
  // “Ana’s mail” and lands on Ben, 3 of 3.
  const lists = {
    rows: [chat('Ana', 3, { contact: ana }), chat('Ana’s mail', 2, { contact: ana }), chat('Ben', 1)],
    questions: new Map(asks ? [['s-Ana', 1]] : []),
    missing: [] as string[],
    isPartial: false,
  };
  /** Another message of its agent, or of the people in it. */
  let at = 10;
  // The counter starts at 10, above the times of the three rows, and rises with each call, so a
  // message is newer than all before it. The row is replaced by a copy instead of being changed,
  // so a briefing that was built earlier keeps the old one.
  const moveOn = (title: string, text: string) => {
    at += 1;
    lists.rows = lists.rows.map((row) => (row.title === title ? { ...row, recap: { text, at } } : row));
  };
  const speaker = fakeSpeaker();
  // Both do nothing until the controller subscribes. From then on they hold its callbacks, so a
  // test can close the microphone or report words as a device would.
  let closeMic = () => {};
  let hearPartial = (_: string) => {};
  const listener = {
    listen: vi.fn<AudioModeDeps['listener']['listen']>(async () => ({ text: 'see you there' })),
    stop: vi.fn(),
    cancel: vi.fn(),
    onClosed(listener: () => void) {
      closeMic = listener;
      return () => {};
    },
    onPartial(listener: (words: string) => void) {
      hearPartial = listener;
      return () => {};
    },
    playCue: vi.fn(),
  };
  // The clock and claimMic are the real ones. The clock follows the faked time, and claimMic lets
  // a test take the microphone away from the controller.
  const deps = {
    speaker,
    listener,
    clock: systemClock,
    claimMic,
    playEarcon: vi.fn(),
    readAloudSince: vi.fn((): string[] => []),
    // Reads `lists` at each call, so a test changes what the controller sees by changing that
    // object between gestures.
    look: () => buildBriefing(lists),
    runSongCommand: () => false,
    sendReply: vi.fn<AudioModeDeps['sendReply']>(async () => {}),
    remind: vi.fn(async () => ''),
    ...boxes(),
    openThread: vi.fn(),
    tellLate: vi.fn(),
  };
  const controller = new AudioModeController(deps);
  controller.brief(known);
  // Joins the values in the order in which the view holds them: mode, words, position. Without a
  // position the text ends in a bar and a blank, which the expected texts have to contain.
  const shown = () => Object.values(controller.view.get()).join(' | ');
  /** Makes gestures one after another, with some time to listen after each, and returns what is shown in the end. */
  async function make(gestures: string, listenMs = 1_200) {
    for (const gesture of gestures.split(' ')) {
      controller.handle(gesture as Gesture);
      await pass(listenMs);
    }
    return shown();
  }
  /** The lines that were said since the briefing began. */
  const said = () => speaker.say.mock.calls.slice(1).map(([line]) => line.map(({ text }) => text).join(''));
  return {
    ...deps,
    controller,
    lists,
    moveOn,
    make,
    shown,
    said,
    // Wrapped, so that the callback is looked up when the test calls it and not when this object
    // is made.
    closeMic: () => closeMic(),
    hearPartial: (words: string) => hearPartial(words),
  };
}

/** A request that the test answers. */
function held<T>() {
  // A promise runs its executor at once, so both functions have been replaced by the real ones
  // before they are returned.
  let answer = (_: T) => {};
  let fail = (_: Error) => {};
  const promise = new Promise<T>((resolve, reject) => {
    answer = resolve;
    fail = reject;
  });
  return { promise, answer, fail };
}

// Putting a chat off takes it out of the count: “down” leaves “1 of 2” and one for later. After
// Ben comes a step without a chat, where “down” and “up” have nothing to act on, and only the next
// “right” brings back what was kept. Three steps to the right among the options come round to the
// first one.
it.each([
  ['left palm double-tap', 'brief | 3 unread. Ana. | 1 of 3'],
  ['down', 'brief | Later. Ana’s mail. | 1 of 2 · 1 for later'],
  ['down right right down', 'brief | Nothing to keep here. | 1 for later'],
  ['down right right right', 'brief | Back to the ones you kept for later. Ana. | 1 of 1'],
  [
    'right right right right',
    'brief | That’s everything. Swipe left to hear it again, or two fingers left to go back. | ',
  ],
  ['two-right', 'brief | Ben. | 3 of 3'],
  ['two-right two-right', 'brief | No one after this. | 3 of 3'],
  ['two-right two-left', 'brief | Ana. | 1 of 3'],
  ['right two-left', 'brief | No one before this. | 2 of 3'],
  ['two-right right up', 'brief | Nothing to reply to here. | '],
  ['long-press right right right', 'suggest | Reply: on my way. | 1 of 3'],
  ['long-press down', 'brief | Back. Ana. | 1 of 3'],
  ['up left', 'confirm | You said: see you there. Double tap to send it to Ana. Swipe right to cancel. | 1 of 3'],
])('after %s, nothing is sent and it shows: %s', async (gestures, shown) => {
  const { make, sendReply } = briefed();
  expect(await make(gestures)).toBe(shown);
  // Checked for each row, also for those that end while a reply waits to be confirmed.
  expect(sendReply).not.toHaveBeenCalled();
});

it.each([
  ['a spoken reply', 'up', 'see you there'],
  ['a reply from the options', 'long-press double-tap', 'On my way.'],
])('sends %s only a second after the user began to hear it', async (_, gestures, text) => {
  const { controller, make, sendReply, said } = briefed();
  await make(gestures, 0);
  // Also while the voice is still being fetched.
  await pass(loadingMs - 1);
  // The line begins at 100 ms, so a tap counts from 1,100 ms on. The taps here come at 99, 399 and
  // 1,049 ms and send nothing, and the one after them comes at 1,149 ms. The early taps must not
  // start the line again either, or the last one would be too early as well.
  await make('double-tap double-tap', 300);
  await pass(350);
  controller.handle('double-tap');
  expect(sendReply).not.toHaveBeenCalled();
  await pass(100);
  await make('double-tap', 2 * lineMs);
  expect(sendReply.mock.calls).toEqual([['s-Ana', text]]);
  expect(said().slice(-2)).toEqual(['Sending…', 'Sent to Ana.']);
});

// Ana's reply fails while the user is speaking to Ben. The failure must neither cut into the open
// microphone nor into the confirmation, so it waits until Ben's reply is sent.
it('says which reply was not sent when the next one has been dealt with, and again if that is cut off', async () => {
  const { make, listener, sendReply, playEarcon, shown, said } = briefed();
  const first = held<void>();
  sendReply.mockReturnValueOnce(first.promise);
  await make('up double-tap two-right');
  const speech = held<{ text: string }>();
  listener.listen.mockReturnValue(speech.promise);
  await make('up');
  first.fail(new Error('The server is away.'));
  await pass(lineMs);
  expect(shown()).toBe('listening | Listening… reply to Ben | 3 of 3');
  speech.answer({ text: 'ship it' });
  await pass(2 * lineMs);
  expect(shown()).toContain('You said: ship it.');
  expect(playEarcon).not.toHaveBeenCalledWith('error');

  // Two lines take 6,200 ms, so after 6,000 ms the news is still being said. The “left” below cuts
  // it off, and it has to come again.
  await make('double-tap', 2 * lineMs);
  expect(sendReply.mock.calls).toEqual([
    ['s-Ana', 'see you there'],
    ['s-Ben', 'ship it'],
  ]);
  const news = 'Not sent to Ana: The server is away. Your words are in the chat, to be sent again.';
  expect(said().slice(-2)).toEqual(['Sending…', `${news} Sent to Ben.`]);
  expect(playEarcon).toHaveBeenLastCalledWith('error');
  // This wait of 9,000 ms is enough for both lines. The news has now been heard to its end, and
  // the next “left” says only the name.
  await make('left', 3 * lineMs);
  expect(said().slice(-2)).toEqual(['Ben.', news]);
  await make('left', 3 * lineMs);
  expect(said().at(-1)).toBe('Ben.');
});

it('lets only the server of a chat speak of it, also ahead and of what became of a reply', async () => {
  const { make, speaker, sendReply } = briefed();
  const late = held<void>();
  sendReply.mockReturnValueOnce(late.promise);
  await make('up double-tap right up double-tap');
  late.fail(new Error('No.'));
  await pass(3 * lineMs);
  await make('right right');
  // The server is the third argument of say and the second of prefetch. The failure of the reply
  // to Ana belongs to her own server, so it must not turn up among the lines that are picked out
  // here.
  const said = speaker.say.mock.calls.filter(([, , server]) => server === other);
  const fetched = speaker.prefetch.mock.calls.filter(([, server]) => server === other);
  expect(said.map(([line]) => line.map(({ text }) => text).join(''))).toEqual([
    'Ana’s mail.',
    'You said: see you there. Double tap to send it to Ana’s mail. Swipe right to cancel.',
    'Sending…',
    'Sent to Ana’s mail.',
  ]);
  expect(fetched.map(([text]) => text)).toEqual(['Ana’s mail.']);
});

it('shows after closing what was not sent and not heard', async () => {
  const { controller, make, sendReply, tellLate } = briefed();
  const late = held<void>();
  sendReply.mockRejectedValueOnce(new Error('No.')).mockReturnValueOnce(late.promise);
  // The reply to Ana fails at once, but “two-right” comes 1,200 ms later, while “Sending…” still
  // sounds, so nobody has heard of it when the page closes. The reply to Ben is still open then
  // and is told only when it fails.
  await make('up double-tap two-right up double-tap');
  controller.close();
  expect(tellLate.mock.calls).toEqual([['s-Ana', expect.stringMatching(/^Not sent to Ana: No\./)]]);
  late.fail(new Error('Gone.'));
  await pass(0);
  expect(tellLate).toHaveBeenLastCalledWith('s-Ben', expect.stringMatching(/^Not sent to Ben: Gone\./));
});

it('ends a reply at a double tap, and tells that the microphone is closed while the words are on their way', async () => {
  const { make, listener, closeMic, shown } = briefed();
  const speech = held<{ text: string }>();
  listener.listen.mockReturnValue(speech.promise);
  // Stopping closes the microphone at once, while the words stay open in `speech`. That gap is the
  // mode “writing”.
  listener.stop.mockImplementation(closeMic);
  // A “right” does nothing while the user speaks, nor while the words are being written down. Only
  // the palm cancels there.
  expect(await make('up right')).toBe('listening | Listening… reply to Ana | 1 of 3');
  expect(await make('double-tap right')).toBe('writing | Getting the words… | 1 of 3');
  expect(listener.playCue.mock.calls).toEqual([['end']]);
  speech.answer({ text: 'ship it' });
  await pass(0);
  expect(shown()).toContain('confirm | You said: ship it.');
});

const anyReply = 'You said: see you there. Double tap to send it to Ana. Swipe right to cancel.';

// Each gesture comes 1,200 ms after the reply was read back, in the middle of that line. In the
// row with “up” the second recording is empty, and the first reply is offered again instead of
// being lost.
it.each([
  ['palm', 'hushed | Stopped. Double tap to hear your reply, which still waits. | 1 of 3'],
  ['palm double-tap', `confirm | ${anyReply} | 1 of 3`],
  ['up', `confirm | I didn’t hear anything. Before, y${anyReply.slice(1)} | 1 of 3`],
  ['down', 'brief | Not sent. Your words are in the chat’s text box. | 1 of 3'],
  // The user can't know yet that this means "cancel".
  ['right', 'brief | Not sent. Your words are in the chat’s text box. | 1 of 3'],
  ['palm right', 'brief | Not sent. Your words are in the chat’s text box. | 1 of 3'],
])('keeps a reply that waits for its double tap after %s', async (gestures, shown) => {
  const { make, listener, inBox, sendReply } = briefed();
  await make('up');
  listener.listen.mockResolvedValue({ text: '' });
  expect(await make(gestures)).toBe(shown);
  expect([[...inBox], sendReply.mock.calls]).toEqual([['see you there'], []]);
});

it('keeps what was heard when the page closes, and puts nothing else into the text box', async () => {
  const { controller, make, listener, inBox } = briefed();
  // After 6,000 ms the whole line was heard, with its “Swipe right to cancel”. So “right” is now a
  // real cancel and keeps nothing, unlike the same gesture after 1,200 ms in the test above.
  await make('up', 2 * lineMs);
  expect(await make('right')).toContain('Not sent. |');
  expect([...inBox]).toEqual([]);
  await make('up');
  const speech = held<{ text: string }>();
  listener.listen.mockReturnValue(speech.promise);
  await make('up');
  controller.close();
  expect([...inBox]).toEqual(['see you there']);
  speech.answer({ text: 'see you at two' });
  await pass(0);
  // Words that arrive after closing take the place of the earlier reply in the text box. For that
  // the recording must not be cancelled when the page closes.
  expect([[...inBox], listener.cancel.mock.calls]).toEqual([['see you at two'], []]);
});

it('takes the words that a recogniser has shown before it failed', async () => {
  const { make, listener, hearPartial, shown } = briefed();
  const speech = held<{ text: string; error: string }>();
  listener.listen.mockReturnValue(speech.promise);
  await make('up');
  // The last report is empty. It must not wipe out the words before it, since the final answer has
  // none either.
  for (const words of ['see you', 'see you at two', '']) hearPartial(words);
  speech.answer({ text: '', error: 'error_2' });
  await pass(0);
  expect(shown()).toContain('You said: see you at two.');
});

it('reads each chat as it is now, and at the end what has come meanwhile', async () => {
  const { make, lists, moveOn } = briefed({ asks: true });
  // The question moves from Ana, who has already been announced with it, to Ben, whose turn is
  // still to come.
  lists.questions = new Map([['s-Ben', 2]]);
  moveOn('Ana', 'Deleted nothing.');
  expect(await make('left')).toContain('Ana no longer needs you. Deleted nothing.');
  lists.rows = [chat('Cleo', 9), chat('Moon', 9, { marked_unread: false }), ...lists.rows];
  expect(await make('right right')).toBe('brief | Ben needs you. | 3 of 3');
  moveOn('Ana', 'All done.');
  // Two came: Cleo is new, and Ana has written again since she was read. With “Ana’s mail” and Ben
  // that makes four, and Ana is the third. Moon isn't unread, so it counts only as the quiet chat
  // at the end.
  expect(await make('right')).toBe('brief | 2 more came. Ana. All done. | 3 of 4');
  expect(await make('right right')).toBe('brief | And 1 quiet chat. | ');
  lists.isPartial = true;
  expect(await make('left')).toBe('brief | And 1 quiet chat that I know of. | ');
  expect(await make('right')).toContain('That’s all I know of. Swipe');
  lists.missing = ['Home'];
  expect(await make('right')).toContain('That’s all I know of. I couldn’t get your chats from Home.');
});

it.each([
  ['', 'brief | 1 unread. Ana. | 1 of 1'],
  ['palm', 'brief | Stopped. Double tap to play. | '],
])('who was told that nothing waits hears once more is known, but not after “%s”', async (gesture, expected) => {
  // The rows are emptied before the second brief(), so that “Nothing waiting.” is said while the
  // lists are only partly known.
  const { controller, lists, make, shown } = briefed({ known: 'nothing' });
  const { rows } = lists;
  lists.rows = [];
  controller.brief('some');
  expect(shown()).toBe('brief | Nothing waiting. | ');
  if (gesture) await make(gesture);
  lists.rows = rows.slice(0, 1);
  controller.brief('all');
  expect(shown()).toBe(expected);
});

it('sends nothing to a chat that has moved on before the user has heard so', async () => {
  const { make, lists, moveOn, sendReply, said } = briefed({ asks: true });
  await make('up');
  lists.questions.clear();
  moveOn('Ana', 'Kept them all.');
  const news = 'Wait, this chat has changed. Ana no longer needs you. Kept them all.';
  // The second tap comes 1,100 ms into the new line, which is enough for a reply to an unchanged
  // chat. Here it still sends nothing, because the news has not been heard to its end.
  expect(await make('double-tap double-tap')).toBe(`confirm | ${news} ${anyReply} | 1 of 3`);
  expect(sendReply).not.toHaveBeenCalled();
  await pass(lineMs);
  await make('double-tap', 2 * lineMs);
  expect([sendReply.mock.calls.length, said().at(-1)]).toEqual([1, 'Sent to Ana.']);
});

it('doesn’t say that a reply was not sent when nobody knows', async () => {
  const { make, sendReply, said } = briefed();
  // A plain Error is told as “Not sent”. This error leaves open whether the message has arrived,
  // so the words must not claim either.
  sendReply.mockRejectedValueOnce(new ApiError('Could not reach Home', 0));
  await make('up double-tap', 2 * lineMs);
  expect(said().at(-1)).toBe('Your reply to Ana: Could not reach Home. Your words are in the chat.');
});

it.each([
  [12, 'tonight', 18],
  [22, 'tomorrow morning', 7],
])('at %i:00, sets a reminder for %s', async (hour, when, due) => {
  // Set before briefed(), so that the controller has this hour from the start. Months count from
  // 0, so 4 is May.
  vi.setSystemTime(new Date(2026, 4, 5, hour));
  const { make, remind, said } = briefed();
  expect(await make('long-press right')).toContain(`Remind me ${when}.`);
  await make('double-tap', 2 * lineMs);
  expect(said().at(-1)).toBe(`I’ll remind you of Ana ${when}.`);
  // The morning is on the next day: asked at 22:00 on the 5th, it is due at 7:00 on the 6th. The
  // reminder takes seconds, not milliseconds.
  const at = new Date(2026, 4, due === 7 ? 6 : 5, due).getTime() / 1_000;
  expect(remind.mock.calls).toEqual([['s-Ana', at]]);
});

it('asks for words again that could not be written down, and listens once it has said so', async () => {
  const { make, listener, said, shown } = briefed();
  listener.listen.mockResolvedValueOnce({ text: '', error: 'record_no-stt' });
  await make('up');
  expect(said()).toEqual(['Couldn’t write down what you said. Please say it again.']);
  // After 1,200 ms the request to say it again is still sounding. Opening the microphone now would
  // record that voice, so the second recording has to wait for the end of the line.
  expect(listener.listen).toHaveBeenCalledOnce();
  await pass(lineMs);
  expect(shown()).toContain('You said: see you there.');
});

it.each([
  ['yes', true, 'This chat asks you something that I can’t answer.'],
  ['the second one', true, 'This chat asks you something that I can’t answer.'],
  ['yes', false, 'You said: yes.'],
  ['I’ll be there at two', true, 'You said: I’ll be there at two.'],
  ['Never mind.', false, 'You said: Never mind.'],
  ['high water is at noon', false, 'I only heard what is being read aloud.'],
  ['', false, 'I didn’t hear anything.'],
])('says of “%s”, while the chat asks something: %s: “%s”', async (words, asks, said) => {
  const { make, listener, readAloudSince } = briefed({ asks });
  listener.listen.mockResolvedValue({ text: words });
  readAloudSince.mockReturnValue(['All is well. High water is at noon.']);
  expect(await make('up')).toContain(said);
});

it('says nothing into another microphone, and keeps the reply', async () => {
  const { make, listener, said, inBox, shown } = briefed();
  const speech = held<{ text: string }>();
  listener.listen.mockReturnValue(speech.promise);
  // The words arrive only because the recording is stopped, so they come after the microphone has
  // gone to someone else. They still have to reach the text box, but without a spoken line.
  listener.stop.mockImplementation(() => speech.answer({ text: 'see you there' }));
  await make('up');
  claimMic(() => {});
  await pass(lineMs);
  expect([said(), [...inBox], shown()]).toEqual([[], ['see you there'], expect.stringContaining('Stopped.')]);
});

it('closes the microphone on a palm, and drops what it heard', async () => {
  const { controller, make, listener, said } = briefed();
  const speech = held<{ text: string }>();
  listener.listen.mockReturnValue(speech.promise);
  await make('up');
  controller.handle('palm');
  // The answer comes after the cancel. It must not open a confirmation for words that the user has
  // thrown away.
  speech.answer({ text: 'too late' });
  await pass(lineMs);
  expect([listener.cancel.mock.calls.length, said()]).toEqual([1, []]);
});

it.each(['left', 'palm double-tap'])(
  'says again that the chat has changed after “%s” has cut that off',
  async (gestures) => {
    const { make, moveOn, said } = briefed();
    await make('up');
    moveOn('Ana', 'We are off.');
    // At 500 ms the line has sounded for 400 ms, so the gesture that follows cuts it off before
    // the change can count as heard.
    await make('double-tap', 500);
    await make(gestures);
    expect(said().at(-1)).toMatch(/^Wait, this chat has changed. Ana. We are off. You said: see you there/);
    // With the 1,200 ms after the last gesture this makes 4,200 ms, more than the 3,100 ms of the
    // line. The change has now been heard, and “left” repeats only the reply.
    await pass(lineMs);
    await make('left');
    expect(said().at(-1)).toMatch(/^You said/);
  },
);
