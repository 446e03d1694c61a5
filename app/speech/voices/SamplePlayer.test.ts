/*
 * Steps a sample player through fake time and reads its state at exact moments. `start` gives each
 * test a new player with stubbed loading, playing and phone speech, and its `after` moves the
 * clock on before it returns the state. The delays of the stubs, 3 seconds to load and 5 to play,
 * explain the times used below.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sleep, systemClock } from '~/lib/time';
import { SamplePlayer } from './SamplePlayer';
import { testVoice } from './testVoices';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const edith = testVoice('kokoro:Edith', { sample: '/edith' });
const otis = testVoice('piper:Otis', { sample: '/otis' });

/** A sample takes 3 s to arrive and 5 s to play. */
function start() {
  const deps = {
    clock: systemClock,
    voiceSampleUrl: vi.fn((path: string) => sleep(3_000).then(() => path)),
    playSound: vi.fn((_url: string, signal: AbortSignal) => sleep(5_000, signal)),
    playPhoneSample: vi.fn(async () => true),
    stopPhoneSample: vi.fn(),
  };
  const player = new SamplePlayer(deps);
  // `get` is handed over without its object, so it has to work unbound. `after(0)` lets pending
  // promises settle without moving the clock.
  const after = (ms: number) => vi.advanceTimersByTimeAsync(ms).then(player.state.get);
  return { ...deps, player, after };
}

test('a slow sample says that it is being made, and one that was replaced meanwhile never plays', async () => {
  const { player, after, playSound } = start();
  player.toggle(otis);
  await after(1_500);
  player.toggle(edith);
  expect(await after(1_999)).toEqual({ playing: edith.name });
  // Edith was pressed at 1,500 ms, so this is 3,500 ms, exactly two seconds into her loading. Her
  // sample arrives at 4,500 and ends at 9,500. That of Otis arrived at 3,000, when he had already
  // been replaced.
  expect(await after(1)).toEqual({ playing: edith.name, making: true });
  expect(await after(1_000)).toEqual({ playing: edith.name });
  expect(await after(5_000)).toEqual({});
  expect(playSound.mock.calls.map(([url]) => url)).toEqual(['/edith']);
});

test('a second press stops the sample, and a failure is shown', async () => {
  const { player, after, playSound, voiceSampleUrl } = start();
  player.toggle(edith);
  await after(4_000);
  player.toggle(edith);
  // At 4,000 ms the sample has been playing for one second. The state is awaited first, so the
  // signal is read after the stop has taken effect.
  expect([await after(0), playSound.mock.lastCall?.[1].aborted]).toEqual([{}, true]);

  voiceSampleUrl.mockRejectedValueOnce(new Error('no engine'));
  player.toggle(edith);
  expect(await after(3_000)).toEqual({ error: 'no engine' });
});

test('the phone speaks a voice without a sample in that voice’s language, and without a phone the server does', async () => {
  const { player, after, playPhoneSample, playSound } = start();
  const greta = testVoice('edge:Greta · neural', { locale: 'de_DE' });
  const text = 'Hallo, ich bin Greta. So werden deine Antworten klingen.';
  player.toggle(greta);
  expect(await after(4_000)).toEqual({});
  expect(playPhoneSample.mock.calls).toEqual([[greta.name, text, 'en-au-x-aua-network']]);

  playPhoneSample.mockResolvedValue(false);
  player.toggle(greta);
  // The phone declined, so the server's sample is one second into playing after three seconds of
  // loading.
  expect(await after(4_000)).toEqual({ playing: greta.name });
  const [url = '', signal] = playSound.mock.lastCall ?? [];
  // The base address is there only so that `URL` can parse a relative path.
  expect(Object.fromEntries(new URL(url, 'https://home.test').searchParams)).toEqual({ text, voice: greta.name });
  player.toggle(greta);
  expect([await after(0), signal?.aborted]).toEqual([{}, true]);
});
