/*
 * Checks what speech settings show when a server acknowledges a change with a bare OK, or tells
 * only part of an output's state. One test takes a thread's thinking speech from its own choice
 * back to the default under reads of differing age; the other checks how the chosen output is
 * derived from the current one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A server that only acknowledges changes. `reads` holds what it says of each path. */
const startWith = (reads: Record<string, object>) =>
  startCore(pairedWithBoth(), ({ method, path }) =>
    method === 'POST' ? new Response('OK') : (reads[path.replace(/\?.*/, '')] ?? 404),
  );

test.each([false, true])('thinking that goes back to the default shows that default: %s', async (enabled) => {
  const byDefault = { enabled, own: false, supported: true };
  const chosen = { enabled: !enabled, own: true, supported: true };
  const reads = { '/speech/thinking': { enabled }, '/session/thinking-speech': byDefault };
  await startWith(reads);
  const { fetchThinkingSpeech, setThinkingSpeech } = await import('./voices');
  expect(await setThinkingSpeech('a', !enabled)).toEqual(chosen);
  // Fake timers hold the clock still, so it is moved by hand to put the next call later than the
  // change before it.
  vi.advanceTimersByTime(1);
  // The list may know nothing of either change, only of the first one, or of both.
  for (const read of [byDefault, chosen, byDefault]) {
    reads['/session/thinking-speech'] = read;
    expect(await setThinkingSpeech('a', null)).toEqual(byDefault);
    vi.advanceTimersByTime(1);
    expect(await fetchThinkingSpeech('a')).toEqual(byDefault);
  }
});

test.each([
  [{ current: 'phone' }, 'default'],
  [{ current: 'desk', overridden: true }, 'desk'],
  [{ current: 'phone', overridden: true }, 'phone'],
  [{ current: 'desk', next: 'default' }, 'default'],
])('of the output %o, %s is what was chosen', async (speech, next) => {
  // With phone as the default, a bare current phone counts as no choice, while overridden makes
  // the same phone a chosen one. A `next` that the server does send is kept, even where desk is
  // still playing.
  await startWith({ '/audio/targets': { channels: { speech: { default: 'phone', ...speech } } } });
  const { fetchAudioTargets } = await import('./audioOutputs');
  expect((await fetchAudioTargets({ server: home })).channels.speech).toMatchObject({ next });
});
