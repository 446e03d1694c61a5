/*
 * Runs a Recording with its real Transcriber and `transcribeAudio` against a test core whose
 * server can be switched away and back, on a fake clock. The tests check that sentences spoken
 * meanwhile keep their order, and that waiting for the server has an end. `dictate` returns the
 * switch, the collected words and a reader for the current queue length.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';
import { systemClock } from '~/lib/time';
import { testMicrophone } from './testMicrophone';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());
const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Records for a server that writes down one sentence after the other, while it can be reached. */
async function dictate(whileAway: () => 'down' | Response = () => 'down') {
  const server = { isAway: false };
  const sentences = ['One.', 'Two.', 'Three.'];
  await startCore(pairedWithBoth(), ({ path }) => {
    if (server.isAway) return whileAway();
    return path === '/transcribe' ? { text: sentences.shift() } : {};
  });
  const { Recording } = await import('./Recording');
  const { transcribeAudio } = await import('~/core/api/speech/voiceInput');
  const mic = testMicrophone();
  const words: string[] = [];
  let waiting = 0;
  const recording = new Recording(
    {
      server: home,
      quietMs: 30_000,
      onSegment: (text) => words.push(text),
      onCut: (count) => {
        waiting = count;
      },
    },
    { clock: systemClock, openMicrophone: mic.open, transcribe: transcribeAudio },
  );
  return { server, mic, words, recording, waiting: () => waiting };
}

test.each([
  ['the network is away', () => 'down' as const],
  ['a proxy answers for the server', () => new Response('<h1>Service unavailable</h1>', { status: 503 })],
])('what is said while %s is written down in its order once that is back', async (_, whileAway) => {
  const { server, mic, words, waiting } = await dictate(whileAway);
  await mic.speak(2_000);
  await wait(2_000);
  server.isAway = true;
  await mic.speak(9_000);
  await wait(2_000);
  await mic.speak(9_000);
  // The third sentence is still being spoken, so only the second one is queued.
  expect([words, waiting()]).toEqual([['One.'], 1]);
  server.isAway = false;
  // This is shorter than what remains of the 30 s fallback, so the words arrive in time only if
  // something wakes the retry earlier.
  await wait(12_000);
  expect([words, waiting()]).toEqual([['One.', 'Two.', 'Three.'], 0]);
});

test('it counts as failed when the network stays away', async () => {
  const { server, mic, recording } = await dictate();
  server.isAway = true;
  await mic.speak(1_000);
  const ended = vi.fn();
  void recording.done.then(ended);
  // The quiet closes the microphone after about 32 s, but `done` waits for the queue, which keeps
  // asking for 300 s from the first request.
  await wait(240_000);
  expect([mic.isOpen, ended.mock.calls]).toEqual([false, []]);
  await wait(120_000);
  expect(ended).toHaveBeenCalledWith(expect.objectContaining({ error: 'transcribe' }));
});
