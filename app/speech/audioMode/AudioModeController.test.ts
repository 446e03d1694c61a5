import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { AudioModeController, type AudioModeDeps } from './AudioModeController';
import type { LineEvents, SpeakerState } from './AudioModeSpeaker';
import type { BriefingItem } from './briefing';
import type { Gesture } from './GestureTracker';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

const chat = (who: string, person = who): BriefingItem => ({
  kind: 'unread',
  session: `s-${who}`,
  who,
  person,
  words: '',
  say: `${who}.`,
});
const summary: BriefingItem = { kind: 'summary', session: '', who: '', person: '', words: '', say: 'Nothing else.' };

const loadingMs = 100;
const lineMs = 3_000;

/** Takes the same time for every line. */
function fakeSpeaker() {
  const state = createStore<SpeakerState>('idle');
  let timers: ReturnType<typeof setTimeout>[] = [];
  function halt() {
    timers.forEach(clearTimeout);
    state.set('idle');
  }
  function say(_: string, { onBegin, onEnd }: LineEvents = {}) {
    halt();
    const at = (ms: number, next: SpeakerState, tell?: () => void) =>
      setTimeout(() => {
        state.set(next);
        tell?.();
      }, ms);
    state.set('loading');
    timers = [at(loadingMs, 'speaking', onBegin), at(loadingMs + lineMs, 'idle', onEnd)];
  }
  return { state, say: vi.fn(say), halt, prefetch() {}, pause() {}, resume: () => false, dispose: halt };
}

function briefed() {
  const speaker = fakeSpeaker();
  let closeMic = () => {};
  const listener = {
    listen: vi.fn<AudioModeDeps['listener']['listen']>(async () => ({ text: 'see you there' })),
    stop: vi.fn(),
    cancel: vi.fn(),
    onClosed(listener: () => void) {
      closeMic = listener;
      return () => {};
    },
    playCue: vi.fn(),
  };
  const deps = {
    speaker,
    listener,
    clock: systemClock,
    playEarcon: vi.fn(),
    readAloudSince: vi.fn((): string[] => []),
    isAsking: vi.fn((_: string) => false),
    runSongCommand: () => false,
    sendReply: vi.fn<AudioModeDeps['sendReply']>(async () => {}),
    keepWords: vi.fn(),
    openThread: vi.fn(),
    tellLate: vi.fn(),
  };
  const controller = new AudioModeController(deps);
  controller.brief([chat('Ana'), chat('Ana’s mail', 'Ana'), chat('Ben'), summary]);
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
  const said = () => speaker.say.mock.calls.slice(1).map(([words]) => words);
  return { ...deps, controller, make, shown, said, closeMic: () => closeMic() };
}

/** A request that the test answers. */
function held<T>() {
  let answer = (_: T) => {};
  let fail = (_: Error) => {};
  const promise = new Promise<T>((resolve, reject) => {
    answer = resolve;
    fail = reject;
  });
  return { promise, answer, fail };
}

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
  ['long-press right double-tap', 'brief | Reminders are not built yet. | 1 of 3'],
  ['long-press down', 'brief | Back. Ana. | 1 of 3'],
  ['up left', 'confirm | You said: see you there. Double tap to send it to Ana. Swipe right to cancel. | 1 of 3'],
  ['up right', 'brief | Not sent. | 1 of 3'],
  ['up palm double-tap', 'brief | Ana. | 1 of 3'],
])('after %s, nothing is sent and it shows: %s', async (gestures, shown) => {
  const { make, sendReply } = briefed();
  expect(await make(gestures)).toBe(shown);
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
  await make('double-tap double-tap', 300);
  await pass(350);
  controller.handle('double-tap');
  expect(sendReply).not.toHaveBeenCalled();
  await pass(100);
  await make('double-tap', 2 * lineMs);
  expect(sendReply.mock.calls).toEqual([['s-Ana', text]]);
  expect(said().slice(-2)).toEqual(['Sending…', 'Sent to Ana.']);
});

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

  await make('double-tap', 2 * lineMs);
  expect(sendReply.mock.calls).toEqual([
    ['s-Ana', 'see you there'],
    ['s-Ben', 'ship it'],
  ]);
  const news = 'Not sent to Ana: The server is away. Your words are in the chat’s text box.';
  expect(said().slice(-2)).toEqual(['Sending…', `${news} Sent to Ben.`]);
  expect(playEarcon).toHaveBeenLastCalledWith('error');
  await make('left', 3 * lineMs);
  expect(said().slice(-2)).toEqual(['Ben.', news]);
  await make('left', 3 * lineMs);
  expect(said().at(-1)).toBe('Ben.');
});

it('shows after closing what was not sent and not heard', async () => {
  const { controller, make, sendReply, tellLate } = briefed();
  const late = held<void>();
  sendReply.mockRejectedValueOnce(new Error('No.')).mockReturnValueOnce(late.promise);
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
  listener.stop.mockImplementation(closeMic);
  expect(await make('up right')).toBe('listening | Listening… reply to Ana | 1 of 3');
  expect(await make('double-tap right')).toBe('writing | Getting the words… | 1 of 3');
  expect(listener.playCue.mock.calls).toEqual([['end']]);
  speech.answer({ text: 'ship it' });
  await pass(0);
  expect(shown()).toContain('confirm | You said: ship it.');
});

it.each(['while it is written down', 'before it is sent'])(
  'keeps a spoken reply when the page closes %s',
  async (when) => {
    const { controller, make, listener, closeMic, keepWords, said } = briefed();
    const speech = held<{ text: string }>();
    listener.listen.mockReturnValue(speech.promise);
    await make('up');
    closeMic();
    if (when === 'while it is written down') controller.close();
    speech.answer({ text: 'ship it' });
    await pass(0);
    if (when === 'before it is sent') controller.close();
    else expect(said()).toEqual([]);
    expect(keepWords.mock.calls).toEqual([['s-Ana', 'ship it']]);
  },
);

it('asks for words again that could not be written down, and listens once it has said so', async () => {
  const { make, listener, said, shown } = briefed();
  listener.listen.mockResolvedValueOnce({ text: '', error: 'record_no-stt' });
  await make('up');
  expect(said()).toEqual(['Couldn’t write down what you said. Please say it again.']);
  expect(listener.listen).toHaveBeenCalledOnce();
  await pass(lineMs);
  expect(shown()).toContain('You said: see you there.');
});

it.each([
  ['yes', true, 'This chat asks you something that I can’t answer.'],
  ['the second one', true, 'This chat asks you something that I can’t answer.'],
  ['yes', false, 'You said: yes.'],
  ['I’ll be there at two', true, 'You said: I’ll be there at two.'],
  ['cancel', false, 'Not sent.'],
  ['high water is at noon', false, 'I only heard what is being read aloud.'],
  ['', false, 'I didn’t hear anything.'],
])('says of “%s”, while the chat asks something: %s: “%s”', async (words, asks, said) => {
  const { make, listener, isAsking, readAloudSince } = briefed();
  listener.listen.mockResolvedValue({ text: words });
  isAsking.mockReturnValue(asks);
  readAloudSince.mockReturnValue(['All is well. High water is at noon.']);
  expect(await make('up')).toContain(said);
});

it.each(['a palm', 'leaving the page'])('closes the microphone on %s, and drops what it heard', async (cause) => {
  const { controller, make, listener, said } = briefed();
  const speech = held<{ text: string }>();
  listener.listen.mockReturnValue(speech.promise);
  await make('up');
  if (cause === 'a palm') controller.handle('palm');
  else controller.close();
  speech.answer({ text: 'too late' });
  await pass(lineMs);
  expect([listener.cancel.mock.calls.length, said()]).toEqual([1, []]);
});
