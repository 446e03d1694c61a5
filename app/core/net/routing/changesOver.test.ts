import { expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';
import { toggled } from '~/lib/data/lists';

test('a change shows until a later read has it, or half a minute has passed, and goes if it is refused', async () => {
  vi.useFakeTimers();
  await startCore(pairedWithBoth());
  const { changesOver } = await import('./changesOver');
  const tasks = changesOver<string[]>();
  const read = async (...held: string[]) => tasks.over(home, await tasks.read(home, async () => held));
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
  expect(await toSend()).toEqual(['b']);
  vi.advanceTimersByTime(30_001);
  expect(await toSend()).toEqual(['a', 'b']);

  await remove('a');
  vi.advanceTimersByTime(30_001);
  expect(await read('a')).toEqual(['a']);

  const refused = remove('a', () => Promise.reject(new Error('No')));
  expect(tasks.over(home, ['a'])).toEqual([]);
  await expect(refused).rejects.toThrow('No');
  expect(tasks.over(home, ['a'])).toEqual(['a']);
  vi.useRealTimers();
});

test('a restart doesn’t forget what was just changed, and keeps what another device has changed since', async () => {
  const start = async (stored: Record<string, string>) => {
    const core = await startCore(stored);
    const { changesOver } = await import('./changesOver');
    return { ...core, chats: changesOver<{ session: string; tags: string[] }>('tags') };
  };
  const before = await start(pairedWithBoth());
  const tagged = (session: string, ...tags: string[]) => ({ session, tags });
  before.chats.note(home, (chat) => ({ ...chat, tags: toggled(chat.tags, 'sea', true) }), tagged('a'));
  const { chats } = await start(Object.fromEntries(before.storage));
  const read = (chat: ReturnType<typeof tagged>) => chats.readToSend(home, async () => chat);
  expect(await read(tagged('a'))).toEqual(tagged('a', 'sea'));
  expect(await read(tagged('a', 'sea'))).toEqual(tagged('a', 'sea'));
  expect(await read(tagged('a', 'boat'))).toEqual(tagged('a', 'boat', 'sea'));
  expect(await read(tagged('b'))).toEqual(tagged('b'));
});
