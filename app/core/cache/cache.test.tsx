import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { ServerMessage } from '~/core/thread/messageTypes';

const put = vi.spyOn(IDBObjectStore.prototype, 'put');
const written = () => put.mock.calls.map(([, key]) => key);

/** The caches as they are after a start of the page; the database stays. */
async function start() {
  vi.resetModules();
  return { lists: await import('./lists'), threads: await import('./threads') };
}

const messages = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ id: `m${at}`, role: 'user', at, parts: [] }) as unknown as ServerMessage);

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  await (await start()).lists.clearAllCaches();
  put.mockClear();
});
afterEach(() => vi.useRealTimers());

test('the newest messages of the threads used last outlive the page', async () => {
  const { threads } = await start();
  await threads.cacheThread('a', messages(70), false);
  await threads.cacheThread('a', messages(70), false);
  expect(written()).toEqual(['thread:a']);
  for (let at = 1; at <= 40; at += 1) {
    vi.advanceTimersByTime(1);
    await threads.cacheThread(`t${at}`, messages(1), false);
  }
  expect(threads.cachedThreadNow('a')).toBeUndefined();

  const later = (await start()).threads;
  expect(await later.loadCachedThread('a')).toBeUndefined();
  expect(await later.loadCachedThread('t1')).toMatchObject({ older: false, messages: [{ id: 'm0' }] });
  await later.cacheThread('t2', messages(61), false);
  expect(later.cachedThreadNow('t2')).toMatchObject({ older: true, messages: { length: 60, 0: { id: 'm1' } } });
  await later.dropCachedThread('t1');
  expect(await (await start()).threads.loadCachedThread('t1')).toBeUndefined();
});

test('a list is written when something of it has changed, and goes with its server', async () => {
  const { lists } = await start();
  const { dashboard } = await import('~/core/sessions/reads/dashboardAnswer');
  const v = await import('valibot');
  const keep = async (record: object) => {
    lists.cacheDashboard(v.parse(dashboard, record));
    vi.advanceTimersByTime(500);
    // The database answers in turn: what was to be written is written then.
    await lists.loadCachedStates();
  };
  await keep({ at: 1 });
  await keep({ at: 2 });
  expect(written()).toEqual(['home:dashboard']);
  await keep({ at: 3, replies: [] });
  expect(written()).toHaveLength(2);
  expect(await (await start()).lists.loadCachedDashboard()).toMatchObject({ at: 3, replies: [] });
  await lists.clearListCaches();
  expect(await (await start()).lists.loadCachedDashboard()).toBeUndefined();
});
