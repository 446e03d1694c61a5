import { expect, test, vi } from 'vitest';
import { codeFailures, codeRetryMs, loadShownCode } from './lazyPart';

test('code of the page is tried for as long as it takes, and the user hears of it once', async () => {
  vi.useFakeTimers();
  const bring = vi.fn().mockRejectedValue(new Error('No such file'));
  const code = loadShownCode(bring);
  await vi.advanceTimersByTimeAsync(10 * codeRetryMs);
  expect(codeFailures.get()).toBe(1);
  bring.mockResolvedValue('code');
  await vi.advanceTimersByTimeAsync(codeRetryMs);
  expect(await code).toBe('code');
});
