import { afterEach, expect, test, vi } from 'vitest';
import { fetchBridges } from '~/core/api/people/bridges';
import { dismissForToday, forgetBridges, isDismissedToday, loadBridges } from './knownBridges';

vi.mock('~/core/api/people/bridges', () => ({ fetchBridges: vi.fn() }));

afterEach(() => void vi.useRealTimers());

test('the bridges are asked for once a minute, failures included', async () => {
  vi.useFakeTimers();
  const fetched = vi.mocked(fetchBridges).mockRejectedValue(new Error('down'));
  const running = loadBridges();
  forgetBridges();
  expect(await Promise.all([running, loadBridges()])).toEqual([null, null]);
  vi.advanceTimersByTime(59_999);
  expect(await loadBridges()).toBeNull();
  expect(fetched).toHaveBeenCalledTimes(1);

  vi.advanceTimersByTime(1);
  fetched.mockResolvedValue({ bridges: [] });
  expect(await loadBridges()).toEqual([]);
  expect(fetched).toHaveBeenCalledTimes(2);
});

test('a dismissed banner comes back at local midnight', () => {
  vi.useFakeTimers({ now: new Date(2031, 2, 4, 23, 59) });
  dismissForToday('signal');
  expect([isDismissedToday('signal'), isDismissedToday('telegram')]).toEqual([true, false]);
  vi.advanceTimersByTime(60_000);
  expect(isDismissedToday('signal')).toBe(false);
});
