/*
 * Follows removals through `changesOver` on fake time: one hides its task in stale reads, ends by
 * a read that has it or by age, and is undone when the request rejects.
 */
import { expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

test('a change shows until a later read has it, or half a minute has passed, and goes if it is refused', async () => {
  vi.useFakeTimers();
  await startCore(pairedWithBoth());
  const { changesOver } = await import('./changesOver');
  const tasks = changesOver<string[]>();
  const read = async (...held: string[]) => tasks.over(home, await tasks.read(home, async () => held));
  // Returns the list as it is when the task is gone already; an unchanged result is how `read`
  // sees that the server has caught up.
  const remove = (task: string, send = async () => {}) =>
    tasks.make(home, (all) => (all.includes(task) ? all.filter((one) => one !== task) : all), send);

  await remove('a');
  vi.advanceTimersByTime(1);
  expect(await read('a', 'b')).toEqual(['b']);
  expect(await read('b')).toEqual(['b']);
  // Another device has added it again.
  expect(await read('a', 'b')).toEqual(['a', 'b']);

  // A list that is sent whole may be read from before a change that another read has shown.
  const toSend = () => tasks.readToSend(home, async () => ['a', 'b']);
  // The change is marked as shown but only 1 ms old, so `readToSend` still applies it. At 30,002
  // ms it exceeds the limit of 30,000 and is left out.
  expect(await toSend()).toEqual(['b']);
  vi.advanceTimersByTime(30_001);
  expect(await toSend()).toEqual(['a', 'b']);

  await remove('a');
  vi.advanceTimersByTime(30_001);
  expect(await read('a')).toEqual(['a']);

  // `make` adds the change before it awaits the request, so the task is hidden at once, and the
  // rejection brings it back.
  const refused = remove('a', () => Promise.reject(new Error('No')));
  expect(tasks.over(home, ['a'])).toEqual([]);
  await expect(refused).rejects.toThrow('No');
  expect(tasks.over(home, ['a'])).toEqual(['a']);
  vi.useRealTimers();
});
