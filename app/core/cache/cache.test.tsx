/*
 * Checks that cached threads and lists outlive a reload: the tests write through the cache, empty
 * the memory and read back from IndexedDB. A spy on `put` collects the keys written, which also
 * shows when a write was skipped. List writes wait on a timer, so those tests must advance the
 * fake clock before they look for a result.
 */
import * as v from 'valibot';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ServerMessage } from '~/core/model/messageTypes';
import { resetAllServerStores } from '~/core/servers/serverStore';
import * as lists from '~/core/sessions/cachedLists';
import { dashboard } from '~/core/sessions/reads/dashboardAnswer';
import { targetsList } from '~/core/sessions/reads/listAnswers';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { patchCachedSession } from '~/core/sessions/rows/rowChanges';
import { deleteSavedLists, writeCacheEntry } from './db';
import * as threads from './threads';

const put = vi.spyOn(IDBObjectStore.prototype, 'put');
/**
 * The store has no key path, so the key is the second argument of `put`.
 */
const written = () => put.mock.calls.map(([, key]) => key);

/** Empties the memory as a reload does, so that the next read must come from the database. */
function reload() {
  threads.forgetCachedThreads();
  resetAllServerStores();
}

const messages = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ id: `m${at}`, role: 'user', at, parts: [] }) as unknown as ServerMessage);

beforeEach(async () => {
  // Other timing functions stay real, so awaited database work can finish without the clock being
  // advanced.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  await lists.clearAllCaches();
  // The spy is shared by the tests; without this, `written` would include keys from earlier ones.
  put.mockClear();
});
afterEach(() => {
  // Runs delayed writes while the timers are still fake, so none is left hanging.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
});

test('the latest messages of recently used threads survive a reload', async () => {
  await threads.cacheThread('a', messages(70), false);
  await threads.cacheThread('a', messages(70), false);
  expect(written()).toEqual(['thread:a']);
  // With `a` that makes 41 threads: `a`, the oldest, must go while `t1` stays. The clock moves on
  // so that save times differ.
  for (let at = 1; at <= 40; at += 1) {
    vi.advanceTimersByTime(1);
    await threads.cacheThread(`t${at}`, messages(1), false);
  }
  expect(threads.cachedThreadNow('a')).toBeUndefined();

  reload();
  expect(await threads.loadCachedThread('a')).toBeUndefined();
  expect(await threads.loadCachedThread('t1')).toMatchObject({ older: false, messages: [{ id: 'm0' }] });
  // Of 61 messages the last 60 stay: `m0` is cut, and `older` turns true although false was
  // passed.
  await threads.cacheThread('t2', messages(61), false);
  expect(threads.cachedThreadNow('t2')).toMatchObject({ older: true, messages: { length: 60, 0: { id: 'm1' } } });
  await threads.dropCachedThread('t1');
  reload();
  expect(await threads.loadCachedThread('t1')).toBeUndefined();
});

test('a list is written only when it changed, and is cleared with its server', async () => {
  const keep = async (record: object) => {
    lists.cacheDashboard(v.parse(dashboard, record));
    vi.advanceTimersByTime(500);
    // Database requests complete in order, so pending writes are done after this read.
    await lists.loadCachedStates();
  };
  await keep({ at: 1 });
  await keep({ at: 2 });
  expect(written()).toEqual(['home:dashboard']);
  // An empty `replies` differs from an absent one, so this is a second write, unlike a new `at`
  // alone.
  await keep({ at: 3, replies: [] });
  expect(written()).toHaveLength(2);
  reload();
  expect(await lists.loadCachedDashboard()).toMatchObject({ at: 3, replies: [] });
  await deleteSavedLists();
  reload();
  expect(await lists.loadCachedDashboard()).toBeUndefined();
});

// `{"cut` cannot be parsed, while `7` is valid JSON but no list of messages.
test.each(['{"cut', '', '7'])('a cached thread with the JSON %j reads as none', async (json) => {
  await writeCacheEntry('thread:a', { session: 'a', json, older: false, savedAt: 1 });
  expect(await threads.loadCachedThread('a')).toBeUndefined();
  expect(threads.cachedThreadNow('a')).toBeUndefined();
});

test('a patched row shows in the cached list and survives a reload', async () => {
  lists.cacheTargets(v.parse(targetsList, { sessions: [{ session: 'a', title: 'Old' }] }));
  vi.advanceTimersByTime(500);
  const stopSaving = lists.keepRowChanges();
  patchCachedSession('a', { title: 'New' });
  // `toBe` demands the same object, so list and known row cannot drift apart.
  expect(lists.cachedTargets()?.sessions[0]).toBe(knownSession('a'));
  vi.advanceTimersByTime(500);
  stopSaving();
  reload();
  // Proves that the memory is empty, so the new title below can only come from the database.
  expect(knownSession('a')).toBeUndefined();
  await lists.loadCachedTargets();
  expect(knownSession('a')?.title).toBe('New');
});
