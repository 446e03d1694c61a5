/*
 * Checks how often `loadPlaces` asks the server: once if all names are answered or the caller
 * stops it, twice if a name is missing.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

afterEach(() => vi.useRealTimers());

test.each([
  ['knows everybody', ['Ada'], false, 1],
  ['does not know everybody', ['Ada', 'Bo'], false, 2],
  ['does not know everybody, but the view has closed', ['Ada', 'Bo'], true, 1],
])('a server that %s is asked for places %j', async (_, names, closes, times) => {
  // The answer holds only Ada, so ['Ada'] is complete and ['Ada', 'Bo'] leaves one unknown.
  const { sent } = await startCore(pairedWithBoth(), () => ({ places: { Ada: { country: 'Mali' } } }));
  const { loadPlaces } = await import('./usePeople');
  const onPlaces = vi.fn();
  vi.useFakeTimers();
  const stop = loadPlaces('artist', names, onPlaces);
  await vi.waitFor(() => expect(onPlaces).toHaveBeenCalledOnce());
  if (closes) stop();
  await vi.advanceTimersByTimeAsync(20_000);
  await vi.waitFor(() => expect(onPlaces).toHaveBeenCalledTimes(times));
  // Another minute shows that the second request is the last, although Bo is still unknown.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent.filter(({ path }) => path.startsWith('/media/people'))).toHaveLength(times);
});
