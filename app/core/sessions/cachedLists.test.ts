import { expect, test, vi } from 'vitest';
import { sleep } from '~/lib/time';
import { loadCachedTargets, targetsStore } from './cachedLists';

vi.mock('~/core/cache/db', async (original) => ({
  ...(await original<typeof import('~/core/cache/db')>()),
  async readCacheEntry(key: string) {
    if (key === 'list:targets') return { sessions: [{ session: 'a', title: 'Old' }] };
    await sleep(5);
    return [{ session: 'a', fields: { title: 'New' }, at: Date.now(), isNote: false }];
  },
}));

test('the first list after a start already has what was changed before', async () => {
  const shown: unknown[] = [];
  targetsStore.subscribe(() => shown.push(...(targetsStore.get()?.sessions ?? [])));
  await loadCachedTargets();
  expect(new Set(shown)).toEqual(new Set([{ session: 'a', title: 'New' }]));
});
