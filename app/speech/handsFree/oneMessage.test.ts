import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { textWithLive } from '~/composer/composerText';
import { sleep } from '~/lib/time';
import { phraseListener } from '~/speech/dictation/mic/phraseListener';
import { recordStretches } from '~/speech/dictation/mic/Recording';
import { testMicrophone } from '~/speech/dictation/mic/testMicrophone';
import { testLoop } from './testLoop';

const mic = testMicrophone();
/**
 * Mock factories run before the module's ordinary constants are set, so the object they share with
 * the tests is hoisted along with them.
 */
const server = vi.hoisted(() => ({ takesMs: 0, said: [] as string[] }));

vi.mock('~/speech/dictation/dictationMode', () => ({
  currentDictationMode: () => 'transcribe',
  canRecord: () => true,
}));
vi.mock('~/speech/dictation/mic/microphone', async (original) => ({
  ...(await original<object>()),
  openMicrophone: (onGone: () => void) => mic.open(onGone),
}));
vi.mock('~/core/api/speech/voiceInput', () => ({
  async transcribeAudio() {
    // The text is taken before the delay, so texts are matched to recordings in the order of the
    // calls, however long each takes. With the queue empty the result is '', as for a sound
    // without words.
    const words = server.said.shift() ?? '';
    await sleep(server.takesMs);
    return words;
  },
}));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());
/**
 * The async form lets pending promises run between timers; the loop needs both to move on.
 */
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

const phrases = ['Delete the old folder', 'but not before Bo', 'has a copy', 'and tell me', 'when it is done'];
/**
 * The pause after each phrase, by index. A delay of 300 ms is shorter than each pause between
 * phrases, while 3,000 ms is longer than the longest of them, 2,000 ms.
 */
const pauses = [1_000, 2_000, 1_500, 1_200, 0];

async function sayAll() {
  for (const [at, phrase] of phrases.entries()) {
    server.said.push(phrase);
    await mic.speak(2_500);
    await wait(pauses[at] ?? 0);
  }
}

/**
 * Compares words without case or punctuation, so "Bo. Has" and "Bo has" are equal. A text without
 * words gives null.
 */
const wordsIn = (text: string) => text.toLowerCase().match(/\w+/g);

test.each([300, 3_000])(
  'hands-free sends all that was said, in one message: written down in %i ms',
  async (takesMs) => {
    server.takesMs = takesMs;
    const { loop, sent, phase } = testLoop({}, phraseListener);
    loop.start();
    await wait(100);
    await sayAll();
    // No part may go out during the pauses. The check stands before the wait that lets the message
    // go.
    expect(sent).toEqual([]);
    await wait(takesMs + 5_000);
    expect([sent.map(wordsIn), phase(), mic.isOpen]).toEqual([[wordsIn(phrases.join(' '))], 'waiting', false]);
    loop.close();
  },
);

test.each([
  ['Cancel.', 300, 1_000],
  ['Cancel.', 300, 2_000],
  ['Never mind.', 3_000, 1_000],
  ['Stop.', 3_000, 2_000],
])(
  '“%s” after an order keeps it from the agent: written down in %i ms, said after %i ms',
  async (command, takesMs, pause) => {
    server.takesMs = takesMs;
    const { loop, sent } = testLoop({}, phraseListener);
    loop.start();
    await wait(100);
    // Both texts are queued up front: the order gets the first, the command the second.
    server.said.push('Delete the old logs.', command);
    await mic.speak(1_500);
    await wait(pause);
    await mic.speak(500);
    // Long enough to show that the order was dropped and not just delayed.
    await wait(30_000);
    expect(sent).toEqual([]);
    loop.close();
  },
);

test.each([300, 3_000])('an answer of several phrases is heard to its end: written down in %i ms', async (takesMs) => {
  server.takesMs = takesMs;
  // The promise is kept and awaited only at the end. Awaiting it here would hang, since fake time
  // moves only through wait.
  const hearing = phraseListener.listen({ chime: false, server: '', settleMs: 2_000 });
  await wait(100);
  await sayAll();
  await wait(takesMs + 3_000);
  expect([(await hearing).text, mic.isOpen]).toEqual([phrases.join(' '), false]);
});

test('a sentence that a phone call cuts off stays in the box', async () => {
  server.takesMs = 300;
  const { loop, sent, box, state } = testLoop({}, phraseListener);
  loop.start();
  await wait(100);
  server.said.push('Delete the old folder');
  await mic.speak(1_000);
  mic.takeAway();
  // Checked with no wait in between: the loss of the microphone has to show in the state at once,
  // before the words are written down.
  expect([mic.isOpen, state().micListening]).toEqual([false, false]);
  await wait(10_000);
  expect([sent, box.get()]).toEqual([[], 'Delete the old folder']);
  loop.close();
});

test('a cough starts the countdown anew, and silence gives nothing', async () => {
  server.takesMs = 300;
  const { loop, sent } = testLoop({}, phraseListener);
  loop.start();
  await wait(100);
  server.said.push('Buy milk.');
  await mic.speak(1_000);
  await wait(2_000);
  // Only one text was queued, so anything recorded from this sound is written down as ''.
  await mic.speak(300);
  await wait(1_500);
  expect(sent).toEqual([]);
  await wait(3_000);
  expect(sent).toEqual(['Buy milk.']);
  loop.close();
});

test('a sentence that was begun before the countdown doesn’t answer it', async () => {
  server.takesMs = 300;
  const { loop, sent, deps, state } = testLoop({ checkWords: true }, phraseListener);
  // The check takes 2,500 ms and finds the words sure, so it leads to no question. That leaves
  // time to begin a second sentence while it runs.
  deps.voiceCheck.mockImplementation(() => sleep(2_500).then(() => ({ sure: true, gist: '', spoken: false })));
  loop.start();
  await wait(100);
  server.said.push('I’m at the door.', 'Wait a moment.');
  await mic.speak(1_000);
  await wait(2_000);
  expect(state()).toMatchObject({ phase: 'checking', micListening: true });
  await mic.speak(1_000);
  await wait(10_000);
  expect(sent).toEqual(['I’m at the door. Wait a moment.']);
  loop.close();
});

test('the words of an answer close no microphone that was opened since', async () => {
  server.takesMs = 3_000;
  server.said.push('Blue.');
  const answer = phraseListener.listen({ chime: false, server: '' });
  await wait(100);
  await mic.speak(1_000);
  phraseListener.stop();
  // Opened while "Blue." still needs its 3,000 ms. The quiet limit of 30,000 ms is beyond the wait
  // of 10,000 ms, so silence can't be what closes this microphone.
  const later = recordStretches({ server: '', quietMs: 30_000, onSegment: () => {} });
  await wait(10_000);
  expect([(await answer).text, mic.isOpen]).toEqual(['Blue.', true]);
  later.cancel();
});

test('a press that ends the countdown leaves “…” in the box until the last phrase is there', async () => {
  server.takesMs = 2_000;
  const { loop, box, press } = testLoop({}, phraseListener);
  loop.start();
  await wait(100);
  server.said.push('Delete the logs of May.', 'But keep the errors.');
  await mic.speak(1_000);
  await wait(4_000);
  await mic.speak(1_000);
  // The press comes right after the speech, with the second phrase still 2,000 ms from being
  // written down. The check at 1,000 ms sees the placeholder, the one at 3,000 ms the words.
  press();
  await wait(1_000);
  expect(textWithLive(box)).toBe('Delete the logs of May. …');
  await wait(2_000);
  expect([box.live.get(), wordsIn(box.get())]).toEqual([null, wordsIn('Delete the logs of May. But keep the errors.')]);
  loop.close();
});
