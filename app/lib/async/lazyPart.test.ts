/*
 * Checks that loading continues through failures and counts one missing part meanwhile.
 */
import { expect, test, vi } from 'vitest';
import { codeRetryMs, loadShownCode, missingParts } from './lazyPart';

test('code of the page is tried for as long as it takes, and is missing until then', async () => {
  vi.useFakeTimers();
  const bring = vi.fn().mockRejectedValue(new Error('No such file'));
  const code = loadShownCode(bring);
  // Ten waits outlast the six failures after which `loadCode` would throw.
  await vi.advanceTimersByTimeAsync(10 * codeRetryMs);
  expect(missingParts.get()).toBe(1);
  bring.mockResolvedValue('code');
  await vi.advanceTimersByTimeAsync(codeRetryMs);
  expect([await code, missingParts.get()]).toEqual(['code', 0]);
});
