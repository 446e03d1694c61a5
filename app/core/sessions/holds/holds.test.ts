/*
 * Checks when threads are on hold, when reminders are announced and how they are cleared, against
 * a started core with fake time. Each test gets a fresh core, feeds it rows as a server would list
 * them, and moves the clock on. Times in rows are in seconds, while the fake timers count in
 * milliseconds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

const minute = 60;
const now = new Date(2026, 5, 3, 12).getTime() / 1_000;
let stored: Awaited<ReturnType<typeof startCore>>['storage'];
let sent: Awaited<ReturnType<typeof startCore>>['sent'];
let reply: object | number;
let holds: typeof import('./holds');

/**
 * Passing the storage of an earlier start imitates a restart of the app. `reply` is read at each
 * request, so a test can change the server's answer midway.
 */
const start = async (storage = {}) => {
  ({ storage: stored, sent } = await startCore({ ...pairedWithBoth(), ...storage }, () => reply));
  holds = await import('./holds');
};

beforeEach(async () => {
  vi.useFakeTimers({ now: now * 1_000 });
  reply = {};
  await start();
});
afterEach(() => vi.useRealTimers());

const pass = (seconds: number) => vi.advanceTimersByTime(seconds * 1_000);
const row = (session: string, fields = {}) => ({ session, title: `The ${session}`, ...fields });

test('what was changed here counts before what the lists say', async () => {
  const { patchCachedSession } = await import('~/core/sessions/rows/rowChanges');
  patchCachedSession('a', { quiet: { until: now + 3_600, at: now } });
  holds.mergeServerHolds([row('a', { quiet: null, quiet_rule: null, remind: null })]);
  expect(holds.isHeld('a')).toBe(true);
  // The hold itself would last another 49 minutes. It ends here because the local change no longer
  // outranks the list, which says there is none.
  pass(11 * minute);
  expect(holds.isHeld('a')).toBe(false);
});

test('a quiet time that only echoes a reminder is no quiet, and ends with the reminder', async () => {
  const at = now + 3_600;
  // The mark `remind: true` keeps this quiet time from counting by itself, so the hold comes from
  // the reminder alone.
  holds.mergeServerHolds([row('a', { quiet: { until: at, remind: true }, remind: { at } })]);
  expect([holds.isHeld('a'), holds.isQuiet(row('a'))]).toEqual([true, false]);
  (await import('~/core/sessions/rows/rowChanges')).patchCachedSession('a', { remind: null });
  expect(holds.isHeld('a')).toBe(false);
});

test('subscribers are notified when a hold expires', () => {
  const notified = vi.fn();
  holds.mergeServerHolds([
    row('a', { quiet: { until: now + minute } }),
    row('b', { quiet: { until: now + 60 * 86_400 } }),
  ]);
  // Subscribing after the merge keeps the merge itself out of the count.
  holds.quietMarks.subscribe(notified);
  pass(minute - 1);
  expect(notified).not.toHaveBeenCalled();
  pass(2);
  expect([notified.mock.calls.length, holds.isHeld('a')]).toEqual([1, false]);
  // Beyond the maximum timer delay.
  pass(60 * 86_400);
  expect(holds.isHeld('b')).toBe(false);
});

test('a hold ends by the clock of its server', async () => {
  const { noteServerTime } = await import('~/core/net/routing/serverClock');
  // The server's clock is a day behind. By the device's clock this hold would be long over, yet it
  // must last one more minute.
  const there = now - 86_400;
  noteServerTime(home, there, now);
  holds.mergeServerHolds([row('a', { quiet: { until: there + minute } })]);
  expect(holds.isHeld('a')).toBe(true);
  pass(minute + 1);
  expect(holds.isHeld('a')).toBe(false);
});

test('a reminder is announced once per device, across restarts, and ends its thread’s quiet hold', async () => {
  const notified = vi.fn();
  // The quiet hold has no end of its own, so only the due reminder can end it.
  const rows = [row('a', { remind: { at: now + minute, held: now }, quiet: { until: null } })];
  (await import('./holds')).onReminderDue(notified);
  (await import('~/core/sessions/rows/rowStore')).keepRows(rows);
  holds.mergeServerHolds(rows);
  expect([holds.isHeld('a'), notified.mock.calls.length]).toEqual([true, 0]);
  pass(minute + 1);
  expect(notified.mock.calls).toEqual([['a', 'The a']]);
  expect(stored.get('mivora.chat.remindedTold')).toBe(`["a@${(now + minute) * 1_000}"]`);
  expect(holds.isHeld('a')).toBe(false);

  // The new core knows of the announcement only through storage.
  await start(Object.fromEntries(stored));
  (await import('./holds')).onReminderDue(notified);
  holds.mergeServerHolds(rows);
  expect(notified).toHaveBeenCalledTimes(1);
  // Another time makes another key, so this one is announced anew. It is due at once, as 61
  // seconds have passed and it was set for 10.
  holds.mergeServerHolds([row('a', { remind: { at: now + 10, held: now } })]);
  expect(notified).toHaveBeenCalledTimes(2);
});

test('a reminder is announced by name, also if a list comes just as it is due', async () => {
  const notified = vi.fn();
  const rows = [row('a', { remind: { at: now + minute, held: now } })];
  (await import('./holds')).onReminderDue(notified);
  holds.mergeServerHolds(rows);
  // A reminder counts as due at its exact second, so the list and the timer may both find it. It
  // must still be announced only once.
  pass(minute);
  holds.mergeServerHolds(rows);
  pass(1);
  expect(notified.mock.calls).toEqual([['a', 'The a']]);
});

test('a due reminder is cleared when its thread opens, unless the server refuses', async () => {
  holds.mergeServerHolds([row('a', { remind: { at: now - 1 } })]);
  reply = 500;
  const clearing = holds.clearDueReminder('a');
  // Checked before the request ends: the reminder goes at once and comes back if the server
  // answers with an error.
  expect(holds.isReminderDue('a')).toBe(false);
  await clearing;
  expect(holds.isReminderDue('a')).toBe(true);
  reply = {};
  await holds.clearDueReminder('a');
  expect(holds.isReminderDue('a')).toBe(false);
});

test('a reminder that another device has moved to a later time is not dropped with the one that was due', async () => {
  const later = { at: now + 86_400, held: now };
  holds.mergeServerHolds([row('a', { remind: { at: now - 1 } })]);
  // The server's list already has the later time, so clearing must adopt it and send no change.
  reply = { sessions: [row('a', { remind: later })] };
  await holds.clearDueReminder('a');
  expect(holds.reminderOf('a')).toEqual(later);
  expect(sent.some(({ path }) => path === '/session/remind')).toBe(false);
});

test('a reminder that is set while the one before is being dropped stays', async () => {
  const { remindSession } = await import('~/core/sessions/changes/holdSession');
  holds.mergeServerHolds([row('a', { remind: { at: now - 1 } })]);
  const clearing = holds.clearDueReminder('a');
  // The new reminder is set while the clearing is still under way. Only the new time may reach the
  // server, as a late removal would wipe it out.
  await Promise.all([clearing, remindSession('a', now + minute)]);
  expect(holds.reminderOf('a')?.at).toBe(now + minute);
  expect(sent.flatMap(({ path, body }) => (path === '/session/remind' ? body : []))).toMatchObject([
    { at: now + minute },
  ]);
});

test('between shifts a thread is quiet until the next one', async () => {
  const { holdBy } = await import('./holdRules');
  // The shifts run from 9 to 17 and from 33 to 41. Hour 12 is within the first, so there is no
  // hold; 18 is quiet from 17 until 33; after 41 no shift follows, so the quiet has no end.
  const shifts = [9, 33].map((hour): [number, number] => [hour, hour + 8]);
  const rule = { rule: 'shifts', shifts };
  const at = (hour: number) => holdBy({ quiet: { until: 0 }, quiet_rule: rule }, hour);
  expect([at(12), at(18), at(50)]).toEqual([null, { until: 33, at: 17, rule }, { until: null, at: 41, rule }]);
});
