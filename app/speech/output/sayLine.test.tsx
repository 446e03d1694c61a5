/*
 * Checks with fake timers and a stubbed `speak` which lines count as audible.
 */
import { expect, test, vi } from 'vitest';
import { readAloudSince } from '~/core/speech/readAloud';
import { sayLine } from './sayLine';

vi.mock('~/core/api/speech/speech', async (original) => ({
  ...(await original<object>()),
  fetchSpeechClip: async () => new Blob([]),
}));

test('a line may be heard until it is over, however long, or cut off by the next', async () => {
  vi.useFakeTimers();
  // The mock only starts an utterance; its end is sent by hand below.
  const speak = vi.spyOn(speechSynthesis, 'speak').mockImplementation((utterance) => {
    utterance.onstart?.(new SpeechSynthesisEvent('start', { utterance }));
  });
  const audible = () => readAloudSince(Date.now() + 1);
  const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const long = 'The server has refused this. '.repeat(10);
  void sayLine(long, '');
  // 290 characters allow 10,000 + 290 × 250 = 82,500 ms, so 30 s is within the limit.
  await wait(30_000);
  expect(audible()).toEqual([long]);

  const over = new AbortController();
  void sayLine('Sending.', '', over);
  await wait(1_000);
  void sayLine('Sent.', '');
  await wait(1_000);
  // “Sent.” has already cut this line off, so the late abort must not halt its successor.
  over.abort();
  await wait(0);
  expect(audible()).toEqual(['Sent.']);
  const utterance = speak.mock.lastCall?.[0];
  utterance?.onend?.(new SpeechSynthesisEvent('end', { utterance }));
  await wait(0);
  expect(audible()).toEqual([]);
  vi.useRealTimers();
});
