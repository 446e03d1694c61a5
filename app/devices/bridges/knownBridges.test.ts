import { afterEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

afterEach(() => void vi.useRealTimers());

test('each server’s bridges are asked for once a minute, failures included', async () => {
  let isAway = true;
  const { sent } = await startCore(pairedWithBoth(), ({ to }) => (to === other && isAway ? 500 : { bridges: [] }));
  const { forgetBridges, loadBridges } = await import('./knownBridges');
  vi.useFakeTimers();
  const running = loadBridges(other);
  forgetBridges(other);
  expect(await Promise.all([running, loadBridges(other), loadBridges(home)])).toEqual([null, null, []]);
  vi.advanceTimersByTime(59_999);
  expect(await loadBridges(other)).toBeNull();
  expect(sent.map(({ to }) => to)).toEqual([other, home]);

  vi.advanceTimersByTime(1);
  isAway = false;
  expect(await loadBridges(other)).toEqual([]);
});

test('a banner is dismissed for one server, and comes back at local midnight', async () => {
  vi.useFakeTimers({ now: new Date(2031, 2, 4, 23, 59) });
  await startCore(pairedWithBoth());
  const { dismissForToday, isDismissedToday } = await import('./knownBridges');
  dismissForToday(other, 'signal');
  expect([isDismissedToday(other, 'signal'), isDismissedToday(home, 'signal')]).toEqual([true, false]);
  vi.advanceTimersByTime(60_000);
  expect(isDismissedToday(other, 'signal')).toBe(false);
});
