import { expect, it, vi } from 'vitest';
import { createStore } from '~/lib/store';
import { AudioModeController, type AudioModeDeps } from './AudioModeController';
import type { SpeakerState } from './AudioModeSpeaker';
import type { BriefingItem } from './briefing';
import type { Gesture } from './GestureTracker';

const chat = (who: string, person = who): BriefingItem => ({
  kind: 'unread',
  session: `s-${who}`,
  who,
  person,
  words: '',
  say: `${who}.`,
});
const summary: BriefingItem = { kind: 'summary', session: '', who: '', person: '', words: '', say: 'Nothing else.' };

function briefed() {
  const speaker = {
    state: createStore<SpeakerState>('idle'),
    say: vi.fn(),
    prefetch: vi.fn(),
    halt: vi.fn(),
    pause: vi.fn(),
    resume: vi.fn(() => false),
    dispose: vi.fn(),
  };
  const deps = {
    speaker,
    playEarcon: vi.fn(),
    listen: vi.fn<AudioModeDeps['listen']>(async () => ({ text: 'see you there' })),
    cancelListening: vi.fn(),
    isAsking: vi.fn((_: string) => false),
    runSongCommand: () => false,
    sendReply: vi.fn<AudioModeDeps['sendReply']>(async () => {}),
    openThread: vi.fn(),
  };
  const controller = new AudioModeController(deps);
  controller.brief([chat('Ana'), chat('Ana’s mail', 'Ana'), chat('Ben'), summary]);
  /** Makes gestures one after another, and returns what is shown after the last. */
  async function make(gestures: string) {
    for (const gesture of gestures.split(' ')) {
      controller.handle(gesture as Gesture);
      await new Promise((resolve) => setTimeout(resolve));
    }
    return Object.values(controller.view.get()).join(' | ');
  }
  return { ...deps, controller, make };
}

it.each([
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

it('sends a confirmed reply to the chat being read, and tells how it went', async () => {
  const { make, sendReply, playEarcon } = briefed();
  expect(await make('two-right up double-tap')).toContain('Sent to Ben.');
  sendReply.mockRejectedValue(new Error('The server is away.'));
  expect(await make('long-press double-tap double-tap')).toContain('Not sent: The server is away. Your words');
  expect(playEarcon).toHaveBeenLastCalledWith('error');
  expect(sendReply.mock.calls).toEqual([
    ['s-Ben', 'see you there'],
    ['s-Ben', 'On my way.'],
  ]);
});

it.each([
  ['cancelled', 'I didn’t hear anything.'],
  ['record_no-stt', 'Couldn’t write down what you said. Please say it again.'],
])('explains a hearing that ended with “%s”', async (error, said) => {
  const { make, listen } = briefed();
  listen.mockResolvedValue({ text: '', error });
  expect(await make('up')).toBe(`brief | ${said} | 1 of 3`);
});

it.each([
  ['yes', true, 'This chat asks you something that I can’t answer.'],
  ['the second one', true, 'This chat asks you something that I can’t answer.'],
  ['yes', false, 'You said: yes.'],
  ['I’ll be there at two', true, 'You said: I’ll be there at two.'],
  ['cancel', false, 'Not sent.'],
])('says of “%s”, while the chat asks something: %s: “%s”', async (words, asks, said) => {
  const { make, listen, isAsking } = briefed();
  listen.mockResolvedValue({ text: words });
  isAsking.mockReturnValue(asks);
  expect(await make('up')).toContain(said);
});

it.each(['a palm', 'leaving the page'])('closes the microphone on %s, and drops what it heard', async (cause) => {
  const { controller, make, listen, cancelListening, speaker } = briefed();
  let hear = (_: { text: string }) => {};
  listen.mockReturnValue(new Promise((resolve) => (hear = resolve)));
  expect(await make('up right double-tap')).toBe('listening | Listening… reply to Ana | 1 of 3');
  if (cause === 'a palm') controller.handle('palm');
  else controller.close();
  hear({ text: 'too late' });
  await listen.mock.results[0]?.value;
  expect([cancelListening.mock.calls.length, speaker.say.mock.calls]).toEqual([1, [['3 unread. Ana.']]]);
});

it('warns that the briefing may be wrong when the chats could not be loaded', () => {
  const { controller } = briefed();
  controller.brief([summary], true);
  expect(controller.view.get().words).toMatch(/^I couldn’t get your chats/);
});

it('does not say how a send went into the open microphone', async () => {
  const { make, listen, sendReply, speaker } = briefed();
  let answer = (_: unknown) => {};
  sendReply.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await make('up double-tap');
  listen.mockReturnValue(new Promise(() => {}));
  await make('right up');
  answer({});
  expect(await make('left')).toContain('listening | Sent to Ana.');
  expect(speaker.say).not.toHaveBeenCalledWith('Sent to Ana.');
});
