import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';
import type { NoticeKind } from '~/core/sessions/seen/noticeList';

const load = async () => ({
  ...(await import('~/core/sessions/seen/noticeList')),
  ...(await import('./raise')),
  ...(await import('~/core/sessions/seen/seen')),
});
let notices: Awaited<ReturnType<typeof load>>;
let shown: () => string[];
let storage: Map<string, string>;
const page = Object.assign(new EventTarget(), { visibilityState: 'visible' });

beforeEach(async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  vi.stubGlobal('document', page);
  ({ storage } = await startCore(pairedWithBoth()));
  notices = await load();
  shown = () => notices.noticeList.get().map(({ session, kind, urgent }) => `${session} ${kind}${urgent ? '!' : ''}`);
});
afterEach(() => vi.useRealTimers());

test('the two newest notices show, one for each thread', () => {
  notices.raiseNotice('a', 'A', 'new', true);
  notices.raiseNotice('b', 'B', 'waiting');
  notices.raiseNotice('a', '', 'waiting');
  expect(shown()).toEqual(['a new!', 'b waiting']);
  expect(notices.noticeList.get()[0]?.title).toBe('A');
  notices.raiseNotice('c', '', 'news');
  expect(shown()).toEqual(['c news', 'a new!']);
  vi.advanceTimersByTime(29_999);
  expect(shown()).toHaveLength(2);
  notices.holdNotice(notices.noticeList.get()[1]?.id ?? 0);
  vi.advanceTimersByTime(60_000);
  expect(shown()).toEqual(['a new!']);
  notices.markSeen('a');
  expect(shown()).toEqual([]);
  notices.raiseNotice('r', '', 'back');
  for (const session of ['d', 'e']) notices.raiseNotice(session, '', 'new');
  expect(shown()).toEqual(['e new', 'r back']);
});

test('notices expire; urgent ones and release notes stay longer', () => {
  const goes = (session: string, kind: NoticeKind, urgent: boolean) => {
    notices.raiseNotice(session, '', kind, urgent);
    let seconds = 0;
    for (; shown().length; seconds += 1) vi.advanceTimersByTime(1_000);
    return seconds;
  };
  expect([goes('a', 'new', false), goes('b', 'waiting', true), goes('c', 'news', false)]).toEqual([12, 30, 30]);
});

test('the thread on the screen raises no notice, but one behind a hidden page does', () => {
  notices.setOpenThread('a');
  vi.advanceTimersByTime(5);
  notices.raiseNotice('a', '', 'new');
  expect([shown(), notices.isUnseen('a')]).toEqual([[], false]);
  expect(JSON.parse(storage.get('mivora.chat.viewed') ?? '')).toEqual({ a: 1_000_005 });
  page.visibilityState = 'hidden';
  vi.advanceTimersByTime(5);
  notices.raiseNotice('a', '', 'new');
  page.visibilityState = 'visible';
  expect([shown(), notices.isUnseen('a')]).toEqual([['a new'], true]);
});

test('a quiet thread raises only urgent notices', async () => {
  const { patchCachedSession } = await import('~/core/sessions/rows/rowChanges');
  patchCachedSession('a', { quiet: { until: null, at: 0 } });
  notices.raiseNotice('a', '', 'new');
  expect([shown(), notices.isUnseen('a')]).toEqual([[], false]);
  notices.raiseNotice('a', '', 'new', true);
  expect(shown()).toEqual(['a new!']);
  patchCachedSession('a', { quiet: null });
  expect(notices.isUnseen('a')).toBe(true);
});

const report = (states: Record<string, string>, askedAt = 1, server = 'home') =>
  notices.noticesFromStates(
    server,
    Object.entries(states).map(([session, state]) => ({ session, state, title: '', asked_at: askedAt })),
  );

test('a reply whose end the user has just seen isn’t told by a list that is behind', async () => {
  notices.noteRest('a', true);
  report({ a: 'working', b: 'working' });
  report({ a: 'waiting', b: 'waiting' });
  expect(shown()).toEqual(['b new']);
  vi.advanceTimersByTime(31_000);
  report({ a: 'working', c: 'working' });
  // The phone is locked at once, and the page sleeps.
  notices.noteRest('c', true);
  vi.advanceTimersByTime(3_600_000);
  report({ a: 'waiting', c: 'waiting' });
  expect(shown()).toEqual(['a new']);
});

test('a quick reply to a message that has left since is told', () => {
  notices.noteRest('a', true);
  notices.noteNextTurn('a');
  report({ a: 'waiting' });
  expect(shown()).toEqual([]);
  report({ a: 'working' });
  report({ a: 'waiting' });
  expect(shown()).toEqual(['a new']);
});

test('a question raises its notice once, unless it waited before the app was opened, and takes it along when answered', () => {
  report({ a: 'approval', b: 'waiting' });
  report({ old: 'approval' }, 1, 'other');
  expect(shown()).toEqual([]);
  report({ a: 'approval', b: 'approval' });
  expect([shown(), notices.isUnseen('b')]).toEqual([['b new!'], true]);
  notices.dismissNotice(notices.noticeList.get()[0]?.id ?? 0);
  report({ a: 'approval', b: 'approval' });
  expect(shown()).toEqual([]);
  report({ a: 'approval', b: 'approval' }, 2);
  expect(shown()).toEqual(['b new!', 'a new!']);
  report({ a: 'working', b: 'approval' }, 2);
  expect(shown()).toEqual(['b new!']);
});

test('a turn that ended raises a notice, unless the user has just stopped it', async () => {
  const { noReplies } = await import('~/core/thread/replyDue');
  noReplies.set({ stopped: { to: '', why: 'stopped', at: Date.now() / 1_000 } });
  const end = () => {
    report({ a: 'working', stopped: 'working' });
    report({ a: 'waiting', stopped: 'waiting' });
    return shown();
  };
  expect(end()).toEqual(['a new']);
  // Another device has written to it since.
  vi.advanceTimersByTime(60_000);
  expect(end()).toEqual(['stopped new', 'a new']);
});

test('replies that begin to be read or queue up raise notices, but not what has waited at a server before', () => {
  const hear = (session: string, waitingSince: number, server = home) =>
    notices.noticesFromSpeechNow(server, {
      live: true,
      replay: false,
      session,
      title: '',
      queued: [{ session: 'e', title: '', at: waitingSince, urgent: false }],
    });
  hear('d', 1);
  hear('d', 1);
  hear('boat', 3, other);
  hear('d', 1);
  expect(shown()).toEqual(['boat new']);
  hear('f', 2);
  expect(shown()).toEqual(['e waiting', 'f new']);
});

test('once the oldest marks are gone, an agent’s conversation from before the others counts as seen', async () => {
  const { isUnread } = await import('~/core/sessions/rows/rowTests');
  const row = (session: string, at: number) => ({ session, title: '', recap: { text: '', at } });
  notices.raiseNotice('old', '', 'new');
  const unread = () => [notices.isUnseen('old'), isUnread(row('other', 1_500)), isUnread(row('new', 5_000))];
  for (let at = 0; at < 999; at += 1) notices.markSeenMany([`s${at}`], () => 2_000_000 + at);
  expect(unread()).toEqual([true, true, true]);
  notices.markSeenMany(['last'], () => 3_000_000);
  expect(unread()).toEqual([false, false, true]);
});

test('whoever signs in again finds no old reply unread', async () => {
  const { forgetMarks } = await import('~/core/sessions/seen/marks');
  const { isUnread } = await import('~/core/sessions/rows/rowTests');
  notices.markSeenMany(Array.from({ length: 1_000 }, (_, at) => `s${at}`));
  vi.advanceTimersByTime(60_000);
  forgetMarks(() => true);
  expect(isUnread({ session: 'old', title: '', recap: { text: '', at: 1_030 } })).toBe(false);
});

test('what was read to its end elsewhere is not new here, but what a list may not know yet is', () => {
  const row = (session: string, recap: number, read?: number) => ({
    session,
    title: '',
    recap: { text: '', at: recap },
    read_up_to: read === undefined ? null : { at: read },
  });
  notices.markSeen('seen');
  for (const session of ['read', 'unread', 'again']) notices.raiseNotice(session, '', 'new');
  vi.advanceTimersByTime(40_000);
  notices.raiseNotice('again', '', 'new');
  const rows = [row('read', 999, 999), row('unread', 999, 998), row('again', 999, 999), row('seen', 1_002, 1_002)];
  const unseen = () => ['read', 'unread', 'again'].filter(notices.isUnseen);
  // A saved list.
  notices.markReadFromList(rows);
  expect(unseen()).toEqual(['read', 'unread', 'again']);
  const askedAt = Date.now();
  vi.advanceTimersByTime(60_000);
  notices.markReadFromList([...rows, row('never seen', 1_002, 1_002)], () => askedAt);
  expect(unseen()).toEqual(['unread', 'again']);
  expect(JSON.parse(storage.get('mivora.chat.seen') ?? '')).toEqual({ read: 1_010_000, seen: 1_010_000 });
});

test('who has answered a person on another device has read the chat, unless an agent answers there', async () => {
  const { isUnread } = await import('~/core/sessions/rows/rowTests');
  (await import('~/core/sessions/seen/marks')).noteFirstLook();
  notices.raiseNotice('ann', '', 'person');
  vi.advanceTimersByTime(40_000);
  const at = Date.now() / 1_000;
  const ann = { session: 'ann', title: '', harness: 'matrix', recap: { text: '', at }, last_from_you: true };
  const bo = { ...ann, session: 'bo' };
  expect([bo, { ...bo, delegate: { name: 'Claude' } }, { ...bo, harness: 'pi' }].map(isUnread)).toEqual([
    false,
    true,
    true,
  ]);
  expect(isUnread(ann)).toBe(true);
  vi.advanceTimersByTime(60_000);
  notices.markReadFromList([ann], () => Date.now());
  expect(isUnread(ann)).toBe(false);
});

test('a question makes its thread unread, but not an old reply there; a reminder does both', async () => {
  const { patchCachedSession } = await import('~/core/sessions/rows/rowChanges');
  const { isReplyUnread, isUnread } = await import('~/core/sessions/rows/rowTests');
  const row = { session: 'a', title: '', recap: { text: '', at: 999 }, read_up_to: { at: 999 } };
  const unread = () => [isUnread(row), isReplyUnread(row, 999)];
  notices.markSeen('a');
  vi.advanceTimersByTime(5);
  expect(unread()).toEqual([false, false]);
  notices.raiseNotice('a', '', 'new', true);
  expect(unread()).toEqual([true, false]);
  patchCachedSession('a', { remind: { at: 1_001, held: 0 } });
  vi.advanceTimersByTime(2_000);
  expect(unread()).toEqual([true, true]);
});

test('a due reminder raises a notice, even for a muted thread that was fully read, until it is opened anywhere', async () => {
  const { absorbRows } = await import('~/core/sessions/sessions');
  const { keepRows } = await import('~/core/sessions/rows/rowStore');
  const remind = { at: 999, held: 1 };
  const muted = { until: null };
  const sessions = [{ session: 'a', title: 'A', recap: { text: '', at: 5 }, read_up_to: { at: 5 }, remind, muted }];
  keepRows(sessions);
  notices.startNoticeSources();
  absorbRows(sessions);
  absorbRows(sessions);
  expect([shown(), notices.isUnseen('a')]).toEqual([['a back'], true]);
  absorbRows(sessions.map((row) => ({ ...row, remind: null })));
  expect(notices.isUnseen('a')).toBe(false);
});

test('the marks of the 1,000 threads that were seen last are kept', () => {
  notices.markSeen('first');
  vi.advanceTimersByTime(1);
  notices.markSeenMany(Array.from({ length: 1_000 }, (_, at) => `later ${at}`));
  const kept = Object.keys(JSON.parse(storage.get('mivora.chat.seen') ?? ''));
  expect([kept.length, kept.includes('first')]).toEqual([1_000, false]);
});

test('two reminders push out no question, and a reply no reminder', () => {
  notices.raiseNotice('asks', '', 'new', true);
  for (const session of ['a', 'b']) notices.raiseNotice(session, '', 'back');
  notices.raiseNotice('c', '', 'new');
  expect(shown()).toEqual(['b back', 'asks new!']);
});

test('a held notice stays, and newer plain ones push out no question', () => {
  notices.raiseNotice('a', '', 'new', true);
  notices.raiseNotice('held', '', 'new');
  notices.holdNotice(notices.noticeList.get()[0]?.id ?? 0);
  const [held] = notices.noticeList.get();
  for (const session of ['b', 'c', 'd', 'held']) notices.raiseNotice(session, '', 'new');
  expect(shown()).toEqual(['held new', 'a new!']);
  expect(notices.noticeList.get()[0]?.id).toBe(held?.id);
  page.visibilityState = 'hidden';
  page.dispatchEvent(new Event('visibilitychange'));
  vi.advanceTimersByTime(60_000);
  expect(shown()).toHaveLength(2);
  page.visibilityState = 'visible';
  notices.raiseNotice('held', '', 'new', true);
  expect(shown()).toEqual(['held new!', 'a new!']);
});

test('a reminder is told although its thread is open, and ends when the user does something there', async () => {
  const { patchCachedSession } = await import('~/core/sessions/rows/rowChanges');
  const { isReminderDue } = await import('~/core/sessions/holds/holds');
  notices.setOpenThread('a');
  patchCachedSession('a', { remind: { at: 1_001, held: 0 } });
  vi.advanceTimersByTime(2_000);
  notices.raiseNotice('a', '', 'back');
  notices.raiseNotice('a', '', 'new');
  expect([shown(), notices.isUnseen('a'), isReminderDue('a')]).toEqual([['a back'], true, true]);
  notices.noteLook();
  expect([shown(), notices.isUnseen('a'), isReminderDue('a')]).toEqual([[], false, false]);
});
