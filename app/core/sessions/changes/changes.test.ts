/*
 * Runs the thread actions, renames and read marks against a fake server and checks both the
 * message that comes back and what the row stores show. Before each test, `startCore` begins with
 * a new pairing, the modules are loaded and two rows are stored. A test then fills `answers`, runs
 * an action and looks at the row, often once before awaiting it, for the optimistic state, and
 * once after. What went out is read from `sent`, and what outlives the app from `storage`. Tests
 * that play a restart call `startCore` again and import what they need anew.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * `vi.mock` is hoisted above the imports, so its factory can only use a variable that `vi.hoisted`
 * has made even earlier. All tests share this mock and `beforeEach` doesn't clear its calls, so a
 * test that archives successfully ahead of the bubble check can add to the list compared there.
 */
const closeBubble = vi.hoisted(() => vi.fn());
vi.mock('~/core/native/notify/bubbles', () => ({ closeBubble }));

/**
 * Looked up by path at each request, so a new value changes what later requests get. A path
 * without an entry is answered with an empty object.
 */
let answers: Record<string, object | number | 'silent' | 'down'>;
let sent: Awaited<ReturnType<typeof startCore>>['sent'];
let storage: Map<string, string>;

/**
 * Dynamic imports, so that these modules are loaded only once `beforeEach` has awaited
 * `startCore`.
 */
const load = async () => ({
  ...(await import('./attempt')),
  ...(await import('./actions')),
  ...(await import('~/core/sessions/rows/knownSessions')),
  ...(await import('~/core/sessions/rows/rowChanges')),
  ...(await import('~/core/sessions/rows/rowStore')),
  ...(await import('./rename')),
  ...(await import('./tellRead')),
});
let core: Awaited<ReturnType<typeof load>>;
let act: typeof core.sessionActions;

beforeEach(async () => {
  answers = {};
  ({ sent, storage } = await startCore(pairedWithBoth(), ({ path }) => answers[path] ?? {}));
  core = await load();
  act = core.sessionActions;
  // `a` is live and pinned. `room` is marked unread and has the tag `p` twice, from its person and
  // as a label, which the tags test needs.
  core.keepRows([
    { session: 'a', title: 'A', live: true, top: 5 },
    { session: 'room', title: 'R', harness: 'matrix', marked_unread: true, person_tags: ['p'], label_tags: ['p', 'l'] },
  ]);
});

/**
 * The error text ends up as the {why} of a failure message, as in "Ended, but not archived:
 * locked".
 */
const refusal = { ok: false, error: 'locked' };
/**
 * The paths in the order they were sent. `/features` is left out because no test asks for it, and
 * it would upset the exact comparisons.
 */
const changes = () => sent.map(({ path }) => path).filter((path) => path !== '/features');

test('an optimistic change rolls back when the server refuses', async () => {
  answers = { '/session/archive': { stale: true }, '/session/close': refusal, '/session/mark': refusal };
  // An empty change that is accepted with fields sets a starting state without a request.
  core.changeRow('a', {}).accept({ archived: true });
  const archiving = act.archive('a', false);
  // Not awaited yet: `attempt` calls `changeRow` before its first await, so the new state must
  // show as soon as the action is called.
  expect(core.sessionArchived('a')).toBe(false);
  expect(await archiving).toEqual({ ok: false, message: 'Not unarchived: a newer change was made elsewhere' });
  expect(core.sessionArchived('a')).toBe(true);

  const ending = act.exit('a');
  expect(core.changedFields('a').live === false).toBe(true);
  await ending;
  // The undo removes the changed field itself instead of setting it to true; the thread counts as
  // live again because its stored row says so.
  expect([core.changedFields('a').live === false, core.sessionLive('a')]).toEqual([false, true]);

  const marking = act.mark('a', { top: false, unread: true });
  expect(core.knownSession('a')).toMatchObject({ top: null, marked_unread: true });
  await marking;
  // `top` is back at 5 from the stored row, and the unread mark is gone. `archived` stays, since
  // it was accepted at the start and belongs to none of the refused changes.
  expect(core.knownSession('a')).toEqual({ session: 'a', title: 'A', archived: true, live: true, top: 5 });
});

test('of a change whose answer never comes, the lists tell whether it was made', async () => {
  answers = { '/session/archive': 'silent', '/targets': { sessions: [{ session: 'a', title: 'A', archived: true }] } };
  vi.useFakeTimers();
  const archiving = act.archive('a', true);
  expect(core.knownSession('a')?.archived_at).toBeGreaterThan(0);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await archiving).toEqual({ ok: false, message: 'It isn’t known whether this arrived.' });
  // The timeout has undone the optimistic change, and `attempt` has asked for the lists again.
  // This second lets them arrive, so `archived` is now true because `/targets` says so.
  await vi.advanceTimersByTimeAsync(1_000);
  expect(core.sessionArchived('a')).toBe(true);
  vi.useRealTimers();
});

test('a refused name is rolled back, even when an automatic rename overlaps it', async () => {
  answers = { '/rename': refusal };
  const renaming = core.renameThread('a', 'Mine');
  expect(core.changedFields('a').title).toBe('Mine');
  await Promise.all([renaming, core.autoRenameThread('a')]);
  expect([core.changedFields('a').title, core.sessionTitle('a')]).toEqual([undefined, 'A']);
});

test('a thread gets the last accepted name, as the server spelled it', async () => {
  answers = { '/rename': { title: 'Low Water', terminal: true } };
  const renaming = core.renameThread('a', 'low water');
  // Only the second rename is to be refused. The first is not awaited yet, so the two changes
  // overlap.
  answers = { '/rename': refusal };
  expect(await core.renameThread('a', 'ebb')).toMatchObject({ ok: false });
  expect(await renaming).toMatchObject({ ok: true, message: 'Renamed.' });
  // Undoing "ebb" must lead back to the accepted name in the server's spelling, neither to "low
  // water" as typed nor to "A" from the list.
  expect([core.changedFields('a').title, core.sessionTitle('a')]).toEqual(['Low Water', 'Low Water']);
});

test('a session that ended but could not be archived shows as it was, and ended', async () => {
  answers = { '/session/close': { closed: true }, '/session/archive': refusal };
  expect(await act.exitAndArchive('a')).toEqual({ ok: false, message: 'Ended, but not archived: locked' });
  // The exit was accepted in an attempt of its own, so undoing the archiving leaves `live: false`
  // in place.
  expect([core.sessionArchived('a'), core.sessionLive('a')]).toEqual([false, false]);
});

test('archiving ends a due reminder and closes the thread’s bubble, and Undo brings the reminder back', async () => {
  const { isReminderDue } = await import('~/core/sessions/holds/holds');
  // Five seconds after 1970, so the reminder is long due.
  const remind = { at: 5, held: 1 };
  core.changeRow('a', {}).accept({ archived: true, remind });
  expect(isReminderDue('a')).toBe(true);
  await act.archive('a', true);
  expect([core.sessionArchived('a'), isReminderDue('a')]).toEqual([true, false]);
  expect(closeBubble.mock.calls).toEqual([['a']]);
  await act.archive('a', false, remind);
  expect([core.sessionArchived('a'), isReminderDue('a')]).toEqual([false, true]);
  const reminders = sent.filter(({ path }) => path === '/session/remind').map(({ body }) => body);
  // Exactly two requests: archiving cleared the due reminder, and Undo set it again with its old
  // time and `held`.
  expect(reminders).toMatchObject([{ at: false }, remind]);
  // Its time is over.
  answers = { '/session/remind': refusal };
  // `sendArchived` catches a refused reminder, so the thread still leaves the archive and the
  // action succeeds.
  expect(await act.archive('a', false, remind)).toMatchObject({ ok: true });
});

// Each row has the end of the test's name, the answer of `/session/quiet`, the action, and whether
// the reminder is still due afterwards. In the last one the answer has a rule but no `quiet`, so
// the thread isn't quiet now and the reminder has to stay.
test.each<[string, object, () => Promise<unknown>, boolean]>([
  ['marked read', {}, () => act.markRead('a'), false],
  ['quiet', { quiet: { until: null } }, () => act.quiet('a', null), false],
  ['to be quiet between shifts, during one', { quiet_rule: { rule: 'shifts' } }, () => act.quiet('a', null), true],
])('a thread that a reminder has brought back, and that is %s', async (_, answer, change, staysDue) => {
  const { isReminderDue } = await import('~/core/sessions/holds/holds');
  core.changeRow('a', {}).accept({ remind: { at: 5 } });
  answers = { '/session/quiet': answer };
  await change();
  expect(isReminderDue('a')).toBe(staysDue);
  // Polled, because `markSessionRead` starts clearing the reminder without waiting for it.
  await expect.poll(() => changes().includes('/session/remind')).toBe(!staysDue);
});

test('sealing a thread drops its copy on this device', async () => {
  const { cacheThread, cachedThreadNow } = await import('~/core/cache/threads');
  await cacheThread('a', [], false);
  expect(cachedThreadNow('a')).toBeDefined();
  answers = { '/session/seal': { sealed: true } };
  await act.seal('a', true);
  // `keep` starts `dropCachedThread` without awaiting it, so the copy must be out of memory by the
  // time the action resolves.
  expect(cachedThreadNow('a')).toBeUndefined();
});

test('a move may wait, or leave the files behind', async () => {
  answers = { '/session/move': { pending: true, cwd: '/p' } };
  const movePending = { project: 'P', cwd: '/p', why_waiting: 'turn' };
  expect(await act.move('a', 'P')).toMatchObject({ ok: true, message: 'Moves to P when this turn ends.', movePending });
  expect(core.knownSession('a')?.move_pending).toMatchObject(movePending);

  // No `pending` this time: the thread has moved and only its folder has not. The action reports a
  // failure, yet the row takes the new project, and the `move_pending` of the first answer must
  // go.
  answers = { '/session/move': { project: 'P', cwd: '/p', folder_error: 'busy' } };
  expect(await act.move('a', 'P')).toEqual({ ok: false, message: 'Moved to P, but its files stayed put: busy' });
  expect(core.knownSession('a')).toMatchObject({ project: 'P', cwd: '/p' });
  expect(core.knownSession('a')).not.toHaveProperty('move_pending');
});

test('a chat with people keeps the tags of its person, each tag once', async () => {
  answers = { '/session/tags': { tags: ['own', 'p'] } };
  await act.tags('room', ['own', 'p']);
  // The own tags are `own` and `p`, the person's is `p`, and the labels lose `p` because the
  // person has it, which leaves `l`. Joined in that order without repeats, this gives `own`, `p`,
  // `l`.
  expect(core.knownSession('room')).toMatchObject({ tags: ['own', 'p', 'l'], label_tags: ['l'], person_tags: ['p'] });
});

test('a muted thread shows as muted before the lists catch up', async () => {
  const { currentMute } = await import('~/core/sessions/holds/holds');
  const until = Math.floor(Date.now() / 1_000) + 3_600;
  answers = { '/session/mute': { muted: { until } } };
  await act.mute('a', until);
  expect(sent.at(-1)?.body).toMatchObject({ session: 'a', muted: true, until });
  expect(currentMute(core.knownSession('a')?.muted)).toEqual({ until });
});

test('a thread that was opened without a network is read once that is back, unless it was marked unread since', async () => {
  vi.useFakeTimers();
  const marked = () => core.knownSession('room')?.marked_unread;
  const marks = () => sent.filter(({ path }) => path === '/session/mark').length;
  answers = { '/session/mark': 'down', '/me': 'down' };
  void core.unmarkOpened('room');
  await vi.advanceTimersByTimeAsync(30_000);
  // The thread shows as read although the server doesn't know yet. While `/me` fails as well, the
  // mark isn't sent a second time.
  expect([marked(), marks()]).toEqual([false, 1]);
  answers = {};
  await vi.advanceTimersByTimeAsync(30_000);
  expect([marked(), marks()]).toEqual([false, 2]);

  answers = { '/session/mark': 'down', '/me': 'down' };
  void core.unmarkOpened('room');
  await vi.advanceTimersByTimeAsync(1_000);
  // The user's own mark gets through while `/me` still fails, so the earlier unmarking is still
  // waiting when the newer mark is made.
  answers = { '/me': 'down' };
  await act.mark('room', { unread: true });
  answers = {};
  await vi.advanceTimersByTimeAsync(30_000);
  // Two marks from the first half, one failed unmarking and the user's mark make four. A fifth
  // would be the outdated unmarking, sent after all, and would take the user's mark away.
  expect([marked(), marks()]).toEqual([true, 4]);
  vi.useRealTimers();
});

test('what was read while its server was away is told at the next start, if the app has ended meanwhile', async () => {
  answers = { '/session/mark': 'down', '/session/read': 'down', '/me': 'down' };
  const { postSessionRead } = await import('~/core/api/conversations/sessionMarks');
  void core.unmarkOpened('room');
  for (const id of ['m1', 'm2']) {
    void core.tellRead({ session: 'room', id }, () => postSessionRead({ session: 'room', why: 'open', id }));
  }
  await expect.poll(changes).toHaveLength(3);

  answers = {};
  // The next start gets the storage as the last one left it, and now every request is answered.
  ({ sent, storage } = await startCore(Object.fromEntries(storage), () => ({})));
  (await import('./tellRead')).tellEarlierReads();
  await expect.poll(() => storage.get('mivora.chat.untoldReads')).toBeFalsy();
  // `m1` is not told, since the later `m2` of the same thread has taken its place. `flatMap` drops
  // requests without a body.
  expect(sent.flatMap(({ body }) => body ?? [])).toEqual([
    { session: 'room', unread: false },
    { session: 'room', why: 'open', id: 'm2' },
  ]);
});

test('at the next start, what the page has told by itself before is neither told again nor replaced by something older', async () => {
  // An entry without an `id` stands for a removed unread mark, one with an `id` for the message up
  // to which a thread was read.
  const untold = JSON.stringify([{ session: 'room' }, { session: 'room', id: 'm2' }, { session: 'a', id: 'm7' }]);
  ({ sent, storage } = await startCore({ ...pairedWithBoth(), 'mivora.chat.untoldReads': untold }, () => 'silent'));
  const { unmarkOpened, tellRead, tellEarlierReads } = await import('./tellRead');
  void unmarkOpened('room');
  // This request never ends and sends nothing, so `m3` stays untold and no `/session/read` for
  // `room` can appear in `sent`.
  void tellRead({ session: 'room', id: 'm3' }, () => new Promise(() => {}));
  tellEarlierReads();
  expect(JSON.parse(storage.get('mivora.chat.untoldReads') ?? '')).toEqual([
    { session: 'room' },
    { session: 'room', id: 'm3' },
    { session: 'a', id: 'm7' },
  ]);
  // The mark comes from `unmarkOpened` and the read from the saved `m7` of `a`. A second mark
  // would mean that the saved entry of `room` was told again.
  await expect.poll(changes).toEqual(['/session/mark', '/session/read']);
});

test('a thread that is brought back later loses its unread mark until then', async () => {
  answers = { '/session/mark': refusal };
  // The reminder itself is accepted, but removing the unread mark is refused, so the result is a
  // failure whose message joins both texts.
  expect(await act.remind('room', 2_000_000_000)).toMatchObject({
    ok: false,
    message: expect.stringMatching(/locked/),
  });
  answers = {};
  await act.remind('room', null);
  // Cancelling a reminder leaves the unread mark alone; only setting one removes it.
  expect(core.knownSession('room')?.marked_unread).toBe(true);
  expect(await act.remind('room', 2_000_000_000)).toMatchObject({ ok: true });
  expect(core.knownSession('room')?.marked_unread).toBe(false);
});

test('marking as read covers the chat and its replies, and says what was refused', async () => {
  answers = { '/session/mark': refusal };
  expect(await act.markRead('room')).toMatchObject({ ok: false });
  // A refused unmarking ends `markSessionRead` early, before it tells the server or the network
  // anything.
  expect(changes()).toEqual(['/session/mark']);
  // This also lifts the refusal of the mark, so the action now gets as far as the read request. Of
  // its errors only a 404 is ignored, so a 500 is reported.
  answers = { '/session/read': 500 };
  expect(await act.markRead('room')).toEqual({ ok: false, message: expect.stringMatching(/^Not marked read/) });
  expect(changes()).toEqual(expect.arrayContaining(['/session/read', '/speech/heard']));
  answers = { '/speech/heard': refusal };
  expect(await act.markRead('room')).toEqual({ ok: true, message: '' });
});

// Each row has the path, its answer, the action and the message. The wording follows the answer:
// asking for `default` speech is answered with the level `quiet`, so the message says that replies
// wait unheard.
test.each<[string, object, () => Promise<unknown>, string]>([
  [
    '/session/priority',
    { level: 'quiet' },
    () => act.speech('a', 'default'),
    'It follows the default: its replies will wait here, unheard.',
  ],
  [
    '/session/mark',
    { carried: false },
    () => act.mark('a', { unread: true }),
    'Marked unread here. The messaging app itself will not show it.',
  ],
  [
    '/session/quiet',
    { quiet_rule: { rule: 'shifts', label: 'Work' } },
    () => act.quiet('a', { rule: 'shifts' }),
    'Work: on shift now, so not quiet.',
  ],
  ['/session/quiet', {}, () => act.quiet('a', null), 'Quiet until you turn it off.'],
  ['/session/quiet', {}, () => act.quiet('a', { rule: 'shifts', label: 'Work' }), 'Work.'],
  ['/session/mute', { muted: { until: null } }, () => act.mute('a', null), 'Muted.'],
  ['/session/remind', { remind: null }, () => act.remind('a', null), 'Reminder cancelled.'],
  [
    '/session/issue',
    { issue: { state: 'open', forge: { repo: 'me/app', number: 7 } } },
    () => act.issue('a', 'open', true),
    'On the forge as app#7.',
  ],
  [
    '/session/seal',
    { sealed: true },
    () => act.seal('a', true),
    'Sealed: its messages, spoken lines and audio are encrypted on the server.',
  ],
])('%s reports its outcome', async (path, answer, run, message) => {
  answers = { [path]: answer };
  // The comparison covers the whole result. Marking unread passes only because `carried` is false;
  // otherwise the result would have `showsInLists` too.
  expect(await run()).toEqual({ ok: true, message });
});
