/*
 * Checks how changes made on this device lie over listed rows, and when a list, a newer message or
 * the passing of time ends them. Lists go in through `keepRows`, changes through `changeRow` or
 * `patchCachedSession`, and the merged row or the remaining changes are then compared. The stores
 * outlive a single test, so each test gets a fresh session id, and fake time runs on afterwards
 * until accepted changes expire.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SessionRow } from '~/core/model/sessionRow';
import { noteServerTime } from '~/core/net/routing/serverClock';
import { currentMute } from '~/core/sessions/holds/holds';
import { steadyNow } from '~/lib/time';
import { knownSession } from './knownSessions';
import {
  acceptedChanges,
  changedFields,
  changeRow,
  patchCachedSession,
  type RowFields,
  restoreChanges,
} from './rowChanges';
import { keepRows, rowStore, withChanges } from './rowStore';

const minute = 60_000;
let session = '';

beforeEach(() => {
  vi.useFakeTimers({ now: Date.now() });
  session = crypto.randomUUID();
});
afterEach(() => {
  // What was changed here ends with the test.
  vi.advanceTimersByTime(20 * minute);
  // Comes after the advance, because the timer that ends changes is a fake one; 20 minutes exceed
  // the longest hold of 10.
  vi.useRealTimers();
});

/** A list with this row comes in. It was asked for some ms ago. */
function list(fields: Partial<SessionRow>, ago = 0): void {
  // The JSON round trip drops undefined fields, as an answer from a server would lack them.
  const row: SessionRow = JSON.parse(JSON.stringify({ session, title: 'Old', ...fields }));
  // Fake time stands still between steps, so the extra ms dates a list after a change accepted
  // just now. With equal times, `settleChanges` would leave the change alone.
  keepRows([row], () => steadyNow() - ago + 1);
}

const accepted = (fields: RowFields) => changeRow(session, {}).accept(fields);

test.each<[string, RowFields]>([
  ['archived', { archived: true }],
  ['sealed', { sealed: true }],
  ['project', { project: 'Boats' }],
  ['no project', { project: undefined }],
  ['title', { title: 'New', title_whole: undefined }],
  ['pinned', { top: 5 }],
  ['unread', { marked_unread: true }],
  ['speech', { speech: 'quiet', speech_own: true }],
  ['quiet', { quiet: { until: null, at: 5 } }],
  ['reminder', { remind: { at: 9, held: 5 } }],
  ['issue', { issue: { state: 'open', opened: 5 } }],
  ['tags', { tags: ['b'] }],
])('%s stays as it was changed here, until a list that was asked for later has it too', (_, fields) => {
  const old = { project: 'Sea', title_whole: 'Old and long', tags: ['a'] };
  list(old);
  accepted(fields);
  // One second on, a list asked for 2 s ago still predates the change by 999 ms, so its agreement
  // must not end it.
  vi.advanceTimersByTime(1_000);
  // One that was asked for before the change, and one from a server that is behind.
  list({ ...old, ...fields }, 2_000);
  list(old);
  const known = knownSession(session);
  // A list may leave out what is empty.
  for (const [name, value] of Object.entries(fields)) expect(known?.[name as 'title'] || null).toEqual(value || null);

  // This list was asked for later and agrees, which ends the change. The row keeps its identity,
  // as the merged row already equals the listed one.
  list({ ...old, ...fields });
  expect(knownSession(session)).toBe(known);
  list(old);
  expect(knownSession(session)).toMatchObject(old);
});

test('what another device has changed since shows, though no list has had the change from here alone', () => {
  list({ tags: [], marked_unread: true });
  accepted({ tags: ['sea'], marked_unread: false });
  vi.advanceTimersByTime(40_000);
  const theirs = { tags: ['sea', 'tide'], marked_unread: true };
  // Asked for 25 s after the change: too early to overrule it, and the differing values don't
  // agree with it. The next list comes 40 s after, beyond `longestLagMs`, and wins because neither
  // field is a slow one.
  list(theirs, 15_000);
  expect(knownSession(session)).toMatchObject({ tags: ['sea'], marked_unread: false });
  list(theirs);
  expect(knownSession(session)).toMatchObject(theirs);
});

test('a change ends when its time is over, and its row is drawn anew', () => {
  list({});
  accepted({ archived: true, muted: { until: null } });
  const redrawn = vi.fn();
  const stop = rowStore.subscribe(redrawn);
  const shown = () => [knownSession(session)?.archived === true, currentMute(knownSession(session)?.muted)];
  // A mute holds for 2 minutes and an archiving for 10, so one change loses its fields at two
  // moments, with one redraw each.
  vi.advanceTimersByTime(2 * minute - 1);
  expect([redrawn.mock.calls.length, shown()]).toEqual([0, [true, { until: null }]]);
  vi.advanceTimersByTime(1);
  expect([redrawn.mock.calls.length, shown()]).toEqual([1, [true, null]]);
  vi.advanceTimersByTime(8 * minute);
  expect([redrawn.mock.calls.length, shown()]).toEqual([2, [false, null]]);
  stop();
});

test('an undo takes back its own change only', () => {
  list({});
  const first = changeRow(session, { title: 'First' });
  const second = changeRow(session, { title: 'Second' });
  first.undo();
  expect(knownSession(session)?.title).toBe('Second');
  const third = changeRow(session, { title: 'Third' });
  // Accepting replaces the change in its old place, below the third, so it shows only once the
  // third is undone.
  second.accept({ title: 'second' });
  expect(knownSession(session)?.title).toBe('Third');
  third.undo();
  expect(knownSession(session)?.title).toBe('second');
});

test('after a restart, the newest of several changes still counts', () => {
  for (const title of ['Second', 'Third']) accepted({ title });
  const saved = acceptedChanges().filter((change) => change.session === session);
  // A new id has no changes yet, so what is read below comes from the restored ones alone, in
  // their saved order.
  session = crypto.randomUUID();
  restoreChanges(saved.map((change) => ({ ...change, session })));
  expect(changedFields(session)).toEqual({ title: 'Third' });
});

test('a run that was ended here may be listed as live for half a minute', () => {
  accepted({ live: false });
  vi.advanceTimersByTime(30_000);
  list({ live: true });
  expect([changedFields(session).live === false, knownSession(session)?.live]).toEqual([true, false]);
  // The limit is exclusive: at exactly 30 s the listing is still taken for a late one, 1 ms later
  // for a new run.
  vi.advanceTimersByTime(1);
  list({ live: true });
  expect([changedFields(session).live === false, knownSession(session)?.live]).toEqual([false, true]);
});

test('a new message brings back a chat that was archived here', () => {
  list({ at: 5 });
  accepted({ archived: true });
  list({ at: 5 });
  expect(knownSession(session)?.archived).toBe(true);
  vi.advanceTimersByTime(5_000);
  list({ at: Date.now() / 1_000 });
  expect(knownSession(session)?.archived).toBeUndefined();

  // The home page hears of it before the lists do.
  accepted({ archived: true });
  const reply = (seconds: number) => ({ session, at: Date.now() / 1_000 + seconds });
  // A reply must be later than the archiving by more than `clockSlack` to outdate it: 1 s before
  // doesn't, 11 s after does.
  expect([reply(-1), reply(11)].map((row) => 'archived' in withChanges(row))).toEqual([true, false]);
});

test('one that was archived on a slow device stays away, also if its last message came a moment before', () => {
  const serverNow = Date.now() / 1_000 + 3_600;
  // The server's clock runs an hour ahead. Compared with the device's time, a message from a
  // minute before the archiving would seem 59 minutes newer and bring the chat back.
  noteServerTime('', serverNow, Date.now() / 1_000);
  list({ at: serverNow - 60 });
  accepted({ archived: true });
  list({ at: serverNow - 60 });
  expect(knownSession(session)?.archived).toBe(true);
  // Evens out the clocks again for later tests, since restoring the timers doesn't undo this.
  noteServerTime('', Date.now() / 1_000, Date.now() / 1_000);
});

test('an Undo holds against a list from between the two changes, though one from before them said the same', () => {
  list({});
  accepted({ archived: true });
  vi.advanceTimersByTime(2_000);
  accepted({ archived: false });
  // Agrees with the Undo, but may stem from before both changes, so it ends nothing until more
  // than `listLagMs` has passed. The same list 10 s later ends both.
  list({});
  list({ archived: true });
  expect(knownSession(session)?.archived).toBe(false);
  vi.advanceTimersByTime(10_000);
  list({});
  list({ archived: true });
  expect(knownSession(session)?.archived).toBe(true);
});

test('what follows from a sent message holds until the lists surely know of it, also after a restart', () => {
  const old = { at: 1, archived: true };
  const sent = { at: 9, last_from_you: true, archived: false };
  list(old);
  accepted({ archived: true });
  patchCachedSession(session, sent);
  // Still within the 10 s for which a note holds, so the old list changes nothing.
  vi.advanceTimersByTime(9_000);
  list(old);
  expect(knownSession(session)).toMatchObject(sent);
  // The reply.
  const newer = { at: 11, last_from_you: false };
  // Its message at 11 is later than the note's 9, which hides the note and the archiving beneath
  // it. Both stay stored, so they can be saved below.
  list(newer);
  expect(knownSession(session)).toEqual({ session, title: 'Old', ...newer });

  const saved = acceptedChanges().filter((change) => change.session === session);
  session = crypto.randomUUID();
  list(old);
  restoreChanges(saved.map((change) => ({ ...change, session })));
  expect(knownSession(session)).toMatchObject(sent);
  // Restored changes keep their original time, so 9 s and 1,001 ms add up to just over the limit.
  vi.advanceTimersByTime(1_001);
  list(old);
  expect(knownSession(session)).toMatchObject(old);
});
