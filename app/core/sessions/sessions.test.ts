/*
 * Drives the session feeds, local row changes and unheard counts against a simulated server whose
 * answer is the variable `list`. Tests of the lists assign `list`, cause a read, and compare what
 * the feeds or the known sessions then hold. The modules under test are imported only once the
 * core has started. Where waiting matters, fake timers are switched on before the code sets its
 * own, and real ones return at the end.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';
import { speechLevelOf } from './rows/rowKinds';

/**
 * Read through a closure at each request, so a test changes the answer by assigning it. With
 * 'down' a read ends in an error.
 */
let list: object | 'down';
let sessions: typeof import('./sessions');
let known: typeof import('./rows/knownSessions');
let changes: typeof import('./rows/rowChanges');

beforeEach(async () => {
  await startCore({ ...pairedWithBoth(), 'mivora.chat.otherPairings': '' }, () => list);
  sessions = await import('./sessions');
  known = await import('./rows/knownSessions');
  changes = await import('./rows/rowChanges');
});

const row = (session: string, fields = {}) => ({ session, title: session, ...fields });

test('what a new list leaves unchanged stays the same object', async () => {
  const { view, start, reload } = sessions.sessionsFeed();
  const done = () => vi.waitFor(() => expect(view.get().loading).toBe(false));
  // Relies on `reload` setting `loading` before it returns; otherwise `done` would pass at once on
  // the old view.
  const read = async (next: typeof list) => {
    list = next;
    reload();
    await done();
    return view.get();
  };
  list = { sessions: [row('a', { recap: { text: 'x', at: 1 } }), row('b', { live: true }), row('c')] };
  const stop = start(false);
  await done();
  const first = view.get();
  expect(first.sessions.map(({ session }) => session)).toEqual(['b', 'a', 'c']);

  // The clone has equal content but new objects, so `toBe` passes only if the feed reuses its
  // earlier ones.
  const same = await read(structuredClone(list));
  expect(same.sessions).toBe(first.sessions);
  expect(same.places).toBe(first.places);

  const changed = await read({
    sessions: [row('a', { recap: { text: 'y', at: 2 } }), row('b', { live: true }), row('c')],
  });
  // Compared by identity in the order b, a, c: only a, whose recap differs, is a new object.
  expect(changed.sessions.map((now, at) => now === first.sessions[at])).toEqual([true, false, true]);

  // A local change shows in the list immediately, and the other rows keep their identity.
  changes.patchCachedSession('c', { live: true });
  const [b, a, c] = changed.sessions;
  // An index of -1 marks a new object: c was copied for the change and now stands with the live b,
  // ahead of a.
  expect(view.get().sessions.map((now) => [b, a, c].indexOf(now))).toEqual([0, -1, 1]);

  const failed = await read({ ok: false, error: 'Not now' });
  // A refused read keeps the earlier rows, with the local change to c. A feed made afterwards gets
  // the same array, marked stale.
  expect(failed).toMatchObject({ error: 'Not now', sessions: [{ session: 'b' }, { session: 'c' }, { session: 'a' }] });
  expect(sessions.sessionsFeed().view.get()).toMatchObject({ stale: true, sessions: failed.sessions });

  // After a change of server, none of its sessions are known.
  const { resetAllServerStores } = await import('~/core/servers/serverStore');
  // Set before the reset, which by itself causes the next read; no `reload` is called here.
  list = { sessions: [row('other')] };
  resetAllServerStores();
  expect(known.sessionTitle('a')).toBe('');
  await done();
  expect(known.knownSessions().map(({ session }) => session)).toEqual(['other']);
  stop();
});

test('the error of a list goes when the list comes for another part of the page', async () => {
  list = 'down';
  const { view, start } = sessions.sessionsFeed();
  const stop = start(false);
  await vi.waitFor(() => expect(view.get().error).not.toBe(''));
  list = { sessions: [row('a')] };
  await sessions.refreshSessions();
  expect(view.get()).toMatchObject({ error: '', sessions: [{ session: 'a' }] });
  stop();
});

test('a session is known by its last list and by what was changed here', async () => {
  list = { sessions: [row('a', { priority: 1, title_whole: 'a whole' }), row('b', { speech: 'off' })] };
  await sessions.refreshSessions();
  changes.patchCachedSession('a', { title: 'new', title_whole: undefined });
  changes.patchCachedSession('nowhere', { title: 'x' });
  expect(known.knownSessions()[0]).toEqual(row('a', { title: 'new', priority: true }));
  // A known row without `speech` gives 'auto', while a session that no list has named gives
  // 'normal'. Patching 'nowhere' has not made it known.
  const levels = ['a', 'b', 'nowhere'].map((session) => speechLevelOf(known.knownSession(session)));
  expect(levels).toEqual(['auto', 'off', 'normal']);
  expect(known.sessionTitle('nowhere')).toBe('');
});

test('a reminder that the server refuses to drop is due again, though a list came meanwhile', async () => {
  const { isReminderDue } = await import('./holds/holds');
  const dropping = changes.changeRow('a', { remind: null });
  // Five seconds after the epoch is long past, so this reminder is due as soon as the pending
  // change stops hiding it.
  list = { sessions: [row('a', { remind: { at: 5 } })] };
  await sessions.refreshSessions();
  expect(isReminderDue('a')).toBe(false);
  dropping.undo();
  expect(isReminderDue('a')).toBe(true);
});

test('the unheard stream overrides only the sessions it names', async () => {
  const { unheardCountOf, unheardFromPoll, unheardFromStream } = await import('./reads/unheard');
  const counts = () => ['a', 'b', 'c'].map(unheardCountOf);
  expect(counts()).toEqual([undefined, undefined, undefined]);
  unheardFromPoll({ a: 1, c: 3 });
  unheardFromStream({ a: 2, b: 1 });
  expect(counts()).toEqual([2, 1, 3]);
  unheardFromStream({ a: 0 });
  // A new stream message replaces the previous one: b is no longer named, and falls to 0 because
  // the poll had no count for it.
  expect(counts()).toEqual([0, 0, 3]);
  unheardFromPoll({ b: 9 }, Date.now() - 1_000);
  // A poll stamped a second ago is older than what is held and changes nothing. The next ones are
  // stamped a millisecond ahead, so they count as newer even within the same millisecond, and they
  // replace the stream's counts too.
  expect(counts()).toEqual([0, 0, 3]);
  unheardFromPoll({ b: 9 }, Date.now() + 1);
  expect(counts()).toEqual([0, 9, 0]);
  unheardFromPoll(undefined, Date.now() + 1);
  expect(counts()).toEqual([undefined, undefined, undefined]);
});

test('the stream of unheard counts is opened again five seconds after its end', async () => {
  const { followUnheard } = await import('./reads/unheard');
  vi.useFakeTimers();
  // Resolves immediately, so each stream ends as soon as it opens. Within 6 seconds that allows
  // one reopening, at 5; the next would come at about 10.
  const open = vi.fn(async () => {});
  const stop = followUnheard(open);
  const opened = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    return open.mock.calls.length;
  };
  expect([await opened(0), await opened(6_000)]).toEqual([1, 2]);
  stop();
  expect(await opened(60_000)).toBe(2);
  vi.useRealTimers();
});

test('what has just changed on a server is read at once, and again when its lists surely know', async () => {
  vi.useFakeTimers();
  const { sent } = await startCore(pairedWithBoth(), () => list);
  const { refreshAfterChange } = await import('./sessions');
  // With both servers paired, one read of the lists counts as two requests.
  const reads = () => sent.filter(({ path }) => path === '/targets').length / 2;
  list = { sessions: [row('a', { title: '' })] };
  refreshAfterChange();
  refreshAfterChange();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(reads()).toBe(1);
  await vi.advanceTimersByTimeAsync(11_000);
  expect(reads()).toBe(2);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(reads()).toBe(2);
  vi.useRealTimers();
});

test('a list on screen is read again after a minute, and older conversations show only where they are wanted', async () => {
  vi.useFakeTimers();
  list = { sessions: [row('a')] };
  const names = (feed: ReturnType<typeof sessions.sessionsFeed>) =>
    feed.view.get().sessions.map(({ session }) => session);
  const usual = sessions.sessionsFeed();
  const stopUsual = usual.start(false);
  await vi.advanceTimersByTimeAsync(0);
  list = { sessions: [row('a'), row('old')] };
  const older = sessions.sessionsFeed();
  const stopOlder = older.start(true);
  await vi.advanceTimersByTimeAsync(0);
  // The read that includes older conversations brings 'old', yet the usual feed does not show it.
  expect([names(usual), names(older)]).toEqual([['a'], ['a', 'old']]);
  list = { sessions: [row('new')] };
  // Reads that are due soon leave together, which may delay one by up to a second.
  await vi.advanceTimersByTimeAsync(61_000);
  expect([names(usual), names(older)]).toEqual([['new'], ['new']]);
  stopUsual();
  stopOlder();
  vi.useRealTimers();
});
