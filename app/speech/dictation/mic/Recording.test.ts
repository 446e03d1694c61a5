/*
 * Runs a real Recording against a fake microphone and scripted answers, on fake timers, so that
 * half a minute of quiet passes at once. `record` wires these together and collects the words. A
 * test speaks or waits on the fake clock, then checks the words, the requests and the figures that
 * `done` resolves with. Where `done` depends on the quiet or on an answer, the clock must be
 * advanced before awaiting it, or the test hangs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ApiError } from '~/core/model/apiError';
import { sleep, systemClock } from '~/lib/time';
import { Recording, type RecordingOptions } from './Recording';
import { testMicrophone } from './testMicrophone';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** `script`: the server's answers in turn, a number for a refusal. Each takes half a second. */
function record(script: (string | number)[], options: Partial<RecordingOptions> = {}) {
  const mic = testMicrophone();
  const words: string[] = [];
  const transcribe = vi.fn(async () => {
    await sleep(500);
    const next = script.shift() ?? '';
    if (typeof next === 'number') throw new ApiError('refused', next);
    return next;
  });
  const recording = new Recording(
    { server: '', quietMs: 30_000, onSegment: (text) => text && words.push(text), ...options },
    { clock: systemClock, openMicrophone: mic.open, transcribe },
  );
  return { mic, words, transcribe, recording };
}

test('a quiet room sends nothing and closes without a warning', async () => {
  const onClosing = vi.fn();
  const { mic, recording } = record([], { onClosing });
  // The quiet counts from the opening of the microphone, and the extra 100 ms leave room for the
  // 50 ms ticks. No countdown is announced, since nobody has spoken yet.
  await wait(30_100);
  expect(await recording.done).toMatchObject({ stretches: 0, words: 0, meter: 'ok', peakDb: -54, openMs: 0 });
  expect([mic.isOpen, onClosing.mock.calls]).toEqual([false, []]);
});

test('a long monologue goes in two pieces, and speech clears the closing count', async () => {
  const closing: (number | null)[] = [];
  const { mic, words } = record([' one ', 'two'], { onClosing: (seconds) => closing.push(seconds) });
  await mic.speak(40_000);
  // The stretch ends about 900 ms after the last speech, so some 22.6 s of the 30 s quiet have
  // passed: 7.4 s are left, announced as 8.
  await wait(23_500);
  await mic.speak(100);
  expect([words, closing]).toEqual([
    ['one', 'two'],
    [10, 9, 8, null],
  ]);
});

test('beside a hood, a sentence is sent within a second of its last word', async () => {
  const { mic, transcribe } = record([]);
  mic.loudness = 0.018;
  await wait(2_000);
  // 20 s stay under the 25 s at which speech is cut, so each sentence makes one request.
  for (const ms of [1_500, 20_000]) await mic.speak(ms).then(() => wait(1_000));
  expect(transcribe).toHaveBeenCalledTimes(2);
});

test('stopping in mid-sentence closes the microphone at once and still waits for the words', async () => {
  const { mic, words, recording } = record(['last words']);
  await mic.speak(600);
  recording.stop();
  // Copies the words at the moment `done` resolves, so words that came later would be missing.
  const atEnd = recording.done.then(() => [...words]);
  expect(mic.isOpen).toBe(false);
  await wait(600);
  expect(await atEnd).toEqual(['last words']);
});

test('cancelling does not wait for a transcription, and drops its words', async () => {
  const { mic, words, recording } = record(['late']);
  await mic.speak(600);
  // The audio is sent after the 900 ms pause and answered 500 ms later, so the cancel falls in
  // between.
  await wait(1_000);
  recording.cancel();
  expect((await recording.done).error).toBe('cancelled');
  await wait(1_000);
  expect([words, mic.isOpen]).toEqual([[], false]);
});

test.each([
  { script: [500, 'second try'], heard: ['second try'], asked: 2, error: undefined },
  { script: [500, 500, 'never'], heard: [], asked: 2, error: 'transcribe' },
  { script: [503, 'never'], heard: [], asked: 1, error: 'no-stt' },
  { script: ['  '], heard: [], asked: 1, error: undefined },
])('the server answers $script', async ({ script, heard, asked, error }) => {
  const { mic, words, transcribe, recording } = record(script);
  await mic.speak(600);
  await wait(32_000);
  expect([words, transcribe.mock.calls.length, (await recording.done).error]).toEqual([heard, asked, error]);
});

test('without levels everything is sent, until three pieces in a row hold no words', async () => {
  const { mic, words, recording } = record(['unseen']);
  mic.loudness = 0;
  // Levels are given up after 4 s, then a piece goes every 6 s: words at 10 s, blanks at 16, 22
  // and 28 s, and the stop at 34 s.
  await wait(40_000);
  expect([await recording.done, words]).toMatchObject([{ meter: 'suspended', peakDb: -100 }, ['unseen']]);
});

test.each([
  ['refused', new DOMException('Permission denied', 'NotAllowedError')],
  ['no-mic', new DOMException('Requested device not found', 'NotFoundError')],
])('a microphone that doesn’t open: %s', async (error, reason) => {
  const openMicrophone = () => Promise.reject(reason);
  const recording = new Recording(
    { server: '', quietMs: 30_000, onSegment: () => {} },
    { clock: systemClock, openMicrophone, transcribe: async () => '' },
  );
  expect((await recording.done).error).toBe(error);
});

test('a microphone that opens after the stop is closed again', async () => {
  const { mic, recording } = record([]);
  // The opening is still pending here. Once it completes, it finds the recording finished and
  // closes the microphone before `openMs` is set.
  recording.stop();
  await wait(100);
  expect([(await recording.done).openMs, mic.isOpen]).toEqual([-1, false]);
});
