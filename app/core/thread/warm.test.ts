/*
 * Checks which rooms get their log fetched ahead of time, and when the timed passes ask for the
 * session list. Both tests judge by the requests recorded in sent, the first by their order and
 * the second by their number.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

afterEach(() => vi.useRealTimers());

test('the ten most recent rooms are prefetched one at a time, and only when they have new messages', async () => {
  const message = (at: number) => ({ id: `m${at}`, role: 'user', at, parts: [] });
  const { sent } = await startCore(pairedWithBoth(), () => ({ messages: [message(100)], older: true }));
  const { warmRooms } = await import('./warm');
  const { cachedThreadNow, cacheThread } = await import('~/core/cache/threads');
  const { setOpenThread } = await import('~/core/sessions/seen/seen');
  await cacheThread('r10', [message(10) as never], false);
  setOpenThread('r9');
  const room = (name: string, at: number, fields = {}) => ({
    session: name,
    title: '',
    harness: 'matrix',
    at,
    ...fields,
  });
  const rooms = Array.from({ length: 12 }, (_, at) => room(`r${at}`, at));
  const others = [room('agent', 50, { harness: 'claude' }), room('sealed', 50, { sealed: true })];
  const asked = () => sent.map(({ path }) => path.match(/session=(\w+)/)?.[1]).join(' ');

  warmRooms([...rooms, ...others]);
  // The first call is still running, so this one only adds to its queue. There r3 keeps its place
  // but takes the later time, 30.
  warmRooms([...rooms, room('r3', 30)]);
  await expect.poll(() => cachedThreadNow('r2')?.older).toBe(true);
  // r10 is missing because its cache already reaches time 10, r9 because it is open, and r1
  // because it is eleventh. r0 has time 0 and is filtered out.
  expect(asked()).toBe('r11 r8 r7 r6 r5 r4 r3 r2');
  sent.length = 0;
  warmRooms(rooms);
  await expect.poll(() => cachedThreadNow('r3')).toBeDefined();
  expect(asked()).toBe('');
});

test('a pass runs three seconds after the page is shown, and fetches the list at most once a minute', async () => {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });
  vi.stubGlobal('document', page);
  const { sent } = await startCore({ ...pairedWithBoth(), 'mivora.chat.otherPairings': '' }, () => ({ sessions: [] }));
  const { startRoomWarming } = await import('./warm');
  // Switched on only now, so that the setup and the import above run on real timers.
  vi.useFakeTimers();
  const stop = startRoomWarming();
  const listed = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return sent.length;
  };
  await listed(2_000);
  page.dispatchEvent(new Event('visibilitychange'));
  expect(await listed(2_999)).toBe(0);
  // The event at 2 seconds restarted the delay, so the pass runs at 5 seconds, not 3.
  expect(await listed(1)).toBe(1);
  page.dispatchEvent(new Event('visibilitychange'));
  expect(await listed(3_000)).toBe(1);
  // Time goes from 8 to 308 seconds, which includes one interval pass, at 240.
  expect(await listed(300_000)).toBe(2);
  stop();
  expect(await listed(900_000)).toBe(2);
});
