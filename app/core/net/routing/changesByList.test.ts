/*
 * Checks that a removal in one list leaves another list's reads alone and ends once its own list
 * is read without the item.
 */
import { expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a change of one list outlasts the reads of others, and ends with one of its own', async () => {
  vi.useFakeTimers();
  await startCore(pairedWithBoth());
  const { changesByList } = await import('./changesByList');
  const films = changesByList<string[]>();
  const read = async (list: string, ...held: string[]) =>
    films.over(list, home, await films.read(list, home, async () => held));

  await films.make(
    'listed',
    home,
    (all) => all.filter((film) => film !== 'a'),
    async () => {},
  );
  // A read ends a change only when asked strictly later than its answer; without this step the
  // last read would still hide 'a'.
  vi.advanceTimersByTime(1);
  expect(await read('watched', 'a')).toEqual(['a']);
  expect(await read('listed', 'a', 'b')).toEqual(['b']);
  expect(await read('listed', 'b')).toEqual(['b']);
  expect(await read('listed', 'a', 'b')).toEqual(['a', 'b']);
  vi.useRealTimers();
});
