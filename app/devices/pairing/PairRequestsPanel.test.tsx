import { afterEach, expect, test, vi } from 'vitest';
import { fetchPairRequests } from '~/core/api/devices/pairRequests';
import { ApiError } from '~/core/net/apiError';
import { render } from '~/lib/testing/render';
import { PairRequestsPanel } from './PairRequestsPanel';

vi.mock('~/core/api/devices/pairRequests', { spy: true });
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('polls on while the page is hidden and after a failure, until the server offers no requests', async () => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  let answerFirst = () => {};
  vi.mocked(fetchPairRequests)
    .mockReturnValueOnce(new Promise((resolve) => (answerFirst = () => resolve({ requests: [] }))))
    .mockRejectedValueOnce(new ApiError('broken', 500))
    .mockRejectedValue(new ApiError('not allowed', 405));
  await render(<PairRequestsPanel onAnswered={() => {}} />);

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  answerFirst();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fetchPairRequests).toHaveBeenCalledTimes(3);
});
