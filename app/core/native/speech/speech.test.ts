/*
 * Checks that settleSpeech lasts the full 250 ms whether the shell answers immediately, on time or
 * with an error. The fake shell is installed before the import because speech.ts registers its
 * plugin as it loads.
 */
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { sleep } from '~/lib/time';

const speech: Record<string, unknown> = { settle: {} };
installFakeShell({ Speech: speech });
const { settleSpeech } = await import('./speech');

test.each([
  ['comes back at once', {}],
  ['waits as asked', ({ ms }: { ms: number }) => sleep(ms)],
  ['fails', () => Promise.reject(new Error('busy'))],
])('a wait takes its whole time, and no more, if the shell %s', async (_, settle) => {
  vi.useFakeTimers();
  // The fake plugin object is shared, so replacing its handler changes what the next settle call
  // meets.
  speech.settle = settle;
  const settled = vi.fn();
  void settleSpeech(250).then(settled);
  await vi.advanceTimersByTimeAsync(249);
  expect(settled).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(settled).toHaveBeenCalled();
});
