/*
 * Plays a server whose reply is paused by a toggle, and a browser voice that starts and stops,
 * against the code that keeps this device's replies paused. One scenario runs in steps on fake
 * time, and each step builds on the reply and the number of toggles that the last one left.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

test('what this device reads aloud is paused, also a reply that begins later; what another one reads goes on, and so does it at the end', async () => {
  let reply = { live: true, paused: false, sentences: ['High water', 'is at noon.'] };
  let isDown = true;
  const { sent } = await startCore(pairedWithBoth(), ({ path }) => {
    if (path === '/speech/now') return reply;
    if (path !== '/speech/ctl') return {};
    if (isDown) return 'down';
    // Each request flips the state, so one too many would set the reply going again. That is why
    // count and state are checked together.
    reply = { ...reply, paused: !reply.paused };
    speaks(!reply.paused);
    return {};
  });
  const { browserVoice } = await import('~/speech/output/browserVoice');
  const speaks = (on: boolean) => browserVoice.set((voice) => ({ ...voice, state: on ? 'reads' : 'silent' }));
  const { speech } = await import('~/speech/store/speech');
  const { keepRepliesPaused } = await import('./otherVoice');
  const { readAloudSince } = await import('~/core/speech/readAloud');
  const readAloud = () => readAloudSince(Date.now());
  const pauses = () => sent.filter(({ path }) => path === '/speech/ctl').map(({ to, body }) => [to, body]);
  const toggle = [home, { action: 'toggle' }];

  const stopSpeech = speech.start();
  const stopPausing = keepRepliesPaused();
  await pass(5_000);
  // The reply is live but the voice here is silent, so no toggle goes out.
  expect([pauses(), readAloud()]).toEqual([[], ['High water is at noon.']]);

  // A pause that fails is tried again, but not at once.
  speaks(true);
  await pass(100);
  expect(pauses()).toEqual([toggle]);
  isDown = false;
  await pass(10_000);
  expect([pauses(), readAloud(), reply.paused]).toEqual([[toggle, toggle], [], true]);

  reply = { ...reply, paused: false };
  speaks(true);
  await pass(10_000);
  expect([pauses().length, reply.paused]).toEqual([3, true]);

  // Sends the fourth toggle, because this run has paused the reply and it is still live.
  stopPausing();
  await pass(10_000);
  expect([pauses().length, reply.paused]).toEqual([4, false]);

  // What the user has paused stays so.
  reply = { ...reply, paused: true };
  await pass(10_000);
  // Stopped at once, this run has paused nothing itself, so it resumes nothing.
  keepRepliesPaused()();
  await pass(10_000);
  expect([pauses().length, reply.paused]).toEqual([4, true]);
  stopSpeech();
});
