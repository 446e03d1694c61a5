import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { approvePairRequest, fetchPairRequests } from '~/core/api/devices/pairRequests';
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
  await render(<PairRequestsPanel at="https://home.test" onAnswered={() => {}} />);

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  answerFirst();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fetchPairRequests).toHaveBeenCalledTimes(3);
});

test('why an answer failed stays in view after the server has stopped listing the request', async () => {
  const rest = { kind: 'tv', platform: '', from_ip: '', code: '', suggested_role: '', asked_at: 0, status: 'pending' };
  const answerOf = (name: string) => ({ requests: [{ id: name, name, ...rest }] });
  vi.mocked(fetchPairRequests).mockResolvedValueOnce(answerOf('TV')).mockResolvedValue(answerOf('Radio'));
  vi.mocked(approvePairRequest).mockRejectedValue(new ApiError('conflict', 409));
  await render(<PairRequestsPanel at="https://home.test" onAnswered={() => {}} />);
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('already answered');
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(page.getByText('Pair Radio?')).toBeVisible();
  await expect.element(page.getByRole('alert')).toHaveTextContent('already answered');
});
