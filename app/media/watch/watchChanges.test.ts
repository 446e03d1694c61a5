/*
 * Checks that changeWatchedCount counts on from what is shown now, and that a later read is merged
 * with the changes instead of added to them. Each step builds on the ones before.
 */
import { expect, test, vi } from 'vitest';
import type { WatchItem } from '~/core/api/media/watch';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

test('episodes that are ticked in a row are counted one by one, whether a read has some of them or not', async () => {
  vi.useFakeTimers();
  await startCore(pairedWithBoth());
  const { changeWatchedCount, seasonChanges } = await import('./watchChanges');
  const read = async (completed: number) => {
    vi.advanceTimersByTime(1);
    const seasons = await seasonChanges.read('7', home, async () => [{ number: 1, aired: 8, completed }]);
    return seasonChanges.over('7', home, seasons)[0]?.completed;
  };
  const tick = (by: number) =>
    changeWatchedCount(
      { ids: { trakt: 7 } } as WatchItem,
      1,
      ({ completed }) => completed + by,
      async () => {},
    );
  await read(2);
  await tick(1);
  await tick(1);
  // The ticks ask for at least 3, then at least 4, so reads of 2 and 3 both show 4.
  expect(await read(2)).toBe(4);
  expect(await read(3)).toBe(4);
  // Another device has ticked one more.
  expect(await read(5)).toBe(5);
  await tick(1);
  expect(await read(5)).toBe(6);
  // Going down caps the count instead: 6 becomes at most 5.
  await tick(-1);
  expect(await read(5)).toBe(5);
  vi.useRealTimers();
});
