/*
 * Tests ListActions with archive and mute replaced by mocks: which toast shows, what Undo sends,
 * and how ticks change. Each test makes its own ListActions, but the toast store, the row store
 * and both mocks are shared by the whole module. Nothing here resets them between tests, so tests
 * set the mock behaviour that they need and mostly check calls through arrays of their own.
 */
import { expect, test, vi } from 'vitest';
import type { SessionRow } from '~/core/model/sessionRow';
import { keepRows } from '~/core/sessions/rows/rowStore';
import type { RowTarget } from '~/sessions/menu/rowTarget';
import { isTicked, ListActions } from './ListActions';

/**
 * vi.mock is moved above the imports, so what its factory uses must be hoisted too, or it would
 * not be initialised yet.
 */
const { archive, mute } = vi.hoisted(() => ({ archive: vi.fn(), mute: vi.fn() }));
vi.mock('~/core/sessions/changes/actions', () => ({ sessionActions: { archive, mute } }));
// No test here marks anything as heard, so an empty module is enough.
vi.mock('~/speech/store/heardMarks', () => ({}));

/**
 * The first chat keeps the plain name and the others get their index: target('noor', {}, {}) has
 * the chats noor, noor1 and noor2. The row is the same object as the first chat, so a change to
 * one shows in the other.
 */
function target(session: string, ...others: Partial<SessionRow>[]): RowTarget {
  const rooms = [{}, ...others].map((fields, at) => ({
    session: at ? `${session}${at}` : session,
    title: '',
    ...fields,
  }));
  return { row: rooms[0] as SessionRow, rooms };
}

test('of two overlapping actions, the success of one does not hide why the other failed', async () => {
  // The title kept here is what puts "Ann: " before the refusal below.
  keepRows([{ session: 'a', title: 'Ann' }]);
  const told: string[][] = [];
  // Records what would be told to a user who has left the list: the action alone for a success,
  // with the message for a failure.
  const actions = new ListActions(
    () => {},
    (_, action = '') => ({
      worked: () => told.push([action]),
      failed: ({ message }) => told.push([action, message]),
    }),
  );
  // Holds one function per request in the order sent, so the test decides which request ends
  // first.
  const ends: ((ok: boolean) => void)[] = [];
  archive.mockImplementation(
    (session) =>
      new Promise((end) => ends.push((ok) => end({ ok, message: `${session} ${ok ? 'archived' : 'refused'}` }))),
  );
  const swipes = ['a', 'b'].map((session) => actions.runOnRow('archive', target(session)));
  ends[0]?.(false);
  // The failure must be on show before the other action succeeds, or the test would not prove that
  // it stays.
  await swipes[0];
  ends[1]?.(true);
  await swipes[1];
  expect(actions.toast.get()).toMatchObject({ text: 'Ann: a refused', failed: true });
  expect(told).toEqual([['archive:a', 'a refused'], ['archive:b']]);

  const next = ['c', 'd'].map((session) => actions.runOnRow('archive', target(session)));
  // Beginning a new action clears the earlier failure.
  expect(actions.toast.get()).toBeUndefined();
  // The list still has the entries of a and b, so index 2 is c and index 3 is d. The newer one
  // ends first here.
  ends[3]?.(true);
  await next[1];
  ends[2]?.(true);
  await next[0];
  // The Undo is that of the newest action, whichever ended last.
  expect(actions.toast.get()?.text).toBe('d archived');
});

test('a swipe archives all chats of a person, and Undo takes back those that it changed', async () => {
  const actions = new ListActions(() => {});
  const sent: string[] = [];
  archive.mockImplementation(async (session, archived) => {
    sent.push(`${session} ${archived}`);
    return { ok: session !== 'noor2', message: session === 'noor2' ? 'Refused' : 'Archived.' };
  });
  // The last chat, noor3, is archived already and isn't sent, which is why the toast counts 3 and
  // not 4.
  await actions.runOnRow('archive', target('noor', {}, {}, { archived: true }));
  // splice(0) also empties the list, so the next check sees only later calls.
  expect(sent.splice(0)).toEqual(['noor true', 'noor1 true', 'noor2 true']);
  expect(actions.toast.get()).toMatchObject({ text: 'Archive: 2 of 3 done. Refused', failed: true });
  // Answers just the next call, the one for noor, without recording it. The Undo then goes on to
  // noor1 with the implementation above, so only noor1 appears in sent.
  archive.mockResolvedValueOnce({ ok: false, message: 'Not unarchived.' });
  actions.toast.get()?.undo?.();
  await vi.waitFor(() => expect(actions.toast.get()?.text).toBe('Unarchive: 1 of 2 done. Not unarchived.'));
  expect(sent.splice(0)).toEqual(['noor1 false']);
  // This second Undo covers only noor, which the first one failed to take back.
  actions.toast.get()?.undo?.();
  await vi.waitFor(() => expect(sent).toEqual(['noor false']));
});

test('Undo of several archived threads can be tried again for those that were refused', async () => {
  const actions = new ListActions(() => {});
  const sent: string[] = [];
  let refused = ['b', 'c'];
  archive.mockImplementation(async (session, archived) => {
    sent.push(`${session} ${archived}`);
    return { ok: archived || !refused.includes(session), message: 'Locked' };
  });
  await actions.runOnMany(
    'archive',
    ['a', 'b', 'c'].map((session) => target(session)),
  );
  // Each new value of refused applies to the next Undo. The first round is refused for b and c,
  // the second sends those two and is refused for c, and the last Undo sends c alone.
  for (const left of [['c'], []]) {
    sent.length = 0;
    actions.toast.get()?.undo?.();
    await vi.waitFor(() => expect(actions.toast.get()?.text).toMatch(/done/));
    refused = left;
  }
  expect(sent).toEqual(['b false', 'c false']);
  expect(actions.toast.get()).toMatchObject({ text: 'Unarchive: 1 of 2 done. Locked', failed: true });
  actions.toast.get()?.undo?.();
  await vi.waitFor(() => expect(actions.toast.get()?.text).toBe('Unarchive: done for 1 thread.'));
});

test('a refusal of the only ticked row counts it, that of a swipe gives the reason alone', async () => {
  const actions = new ListActions(() => {});
  archive.mockResolvedValue({ ok: false, message: 'Locked' });
  await actions.runOnMany('archive', [target('a')]);
  expect(actions.toast.get()?.text).toBe('Archive: 0 of 1 done. Locked');
  await actions.runOnRow('archive', target('a'));
  // The row store may still have a title for a from the first test, so the prefix is optional.
  expect(actions.toast.get()?.text).toMatch(/^(.*: )?Locked$/);
});

test('Undo of a mute brings back the end that an earlier one had', async () => {
  const actions = new ListActions(() => {});
  // In seconds, one hour from now.
  const until = Date.now() / 1_000 + 3_600;
  const targets = [target('a'), target('b')];
  Object.assign(targets[0]?.row ?? {}, { muted: { until } });
  mute.mockResolvedValue({ ok: true, message: '' });
  await actions.runOnMany('mute', targets, ({ session }) => mute(session, null));
  actions.toast.get()?.undo?.();
  // The first two calls are the mutes themselves. A test that called mute before this one would
  // shift them.
  await vi.waitFor(() =>
    expect(mute.mock.calls.slice(2)).toEqual([
      ['a', until],
      ['b', false],
    ]),
  );
});

test('a person stays ticked when another chat becomes the newest, and a finger’s last tick ends the selection', () => {
  const actions = new ListActions(() => {});
  const { rooms } = target('noor', {});
  // The same two chats with the other one first, as when a newer message reorders them.
  const reordered = rooms.toReversed();
  actions.toggle(rooms);
  expect(isTicked(actions.selection.get() ?? new Set(), reordered)).toBe(true);
  // From the keyboard the selection stays open with nothing ticked, so it is an empty set and not
  // undefined.
  actions.toggle(reordered, true);
  expect(actions.selection.get()).toEqual(new Set());
  actions.toggle(rooms);
  actions.toggle(reordered);
  expect(actions.selection.get()).toBeUndefined();
});
