/*
 * Follows a pending send from when it is stored until the thread shows it, a reply ends it, or it
 * becomes a draft again. Some tests pass literal sends to pruneSends with a fixed `now`; others go
 * through addSend, patchSend and takeEchoes and share the module's stores, which nothing empties
 * in between, so each of those needs session names of its own. Messages and sends count in seconds
 * but fake timers in milliseconds, so a clock at 1_000_000 gives sends at 1,000.
 */
import { expect, test, vi } from 'vitest';
import { cacheThread } from '~/core/cache/threads';
import type { ServerMessage } from '~/core/model/messageTypes';
import { boxOf } from '~/core/sessions/drafts/box';
import { readDraft } from '~/core/sessions/drafts/drafts';
import { nowSeconds } from '~/lib/time';
import { pruneSends, sendMatchesText } from './echoes';
import {
  addSend,
  handOver,
  markFailed,
  onCutOff,
  type PendingSend,
  patchSend,
  pendingSends,
  returnToBox,
  takeEchoes,
  unsentChanges,
  unsentTime,
} from './sends';

/**
 * The id comes from the time, so two messages of the same second need an explicit id to differ.
 */
const said = (text: string, at: number, fields: Partial<ServerMessage> = {}): ServerMessage => ({
  id: `m${at}`,
  role: 'user',
  at,
  parts: [{ type: 'text', text }],
  ...fields,
});

// A final full stop is ignored only in prose: the slash in "a/b" makes it count, though runs of
// blanks still collapse. A quoted reply matches only if nothing stands between the dash and the
// words, so "Not now" is no echo of "now".
test.each([
  ['Fix it.', 'Fix  it', true],
  ['Fix it', 'fix it', false],
  ['Read a/b.', 'Read a/b', false],
  ['Read  a/b.', 'Read a/b.', true],
  [' ', ' ', false],
  ['Yes', 'Re: “Shall I?” — Yes', true],
  ['Yes', 'Re: “Call it "Tides" - or not?” — Yes', true],
  ['now', 'Re: “Shall I?” — Not now', false],
  ['See @[Tides]', 'See @[Tides] is conversation t-1 (live)', false],
  ['See @[Tides]', 'See @[Tides]\n\n@[Tides] is conversation t-1 (live)', true],
])('of %j, %j is the echo: %s', (sent, text, echoes) => {
  expect(sendMatchesText({ at: 0, text }, sent)).toBe(echoes);
});

test('a shell command and an agent command are known by their own records', () => {
  const shell = { command: 'ls  -a', stdout: undefined, stderr: undefined };
  expect(sendMatchesText({ at: 0, text: '!ls', shell }, '! ls -a')).toBe(true);
  // The texts are equal here, yet the shell record alone decides: its command is "ls -a", and
  // sendMatchesText returns before it compares the words.
  expect(sendMatchesText({ at: 0, text: '!ls', shell }, '!ls')).toBe(false);
  expect(sendMatchesText({ at: 0, text: 'now', command: { text: '/review' } }, '/review now')).toBe(true);
});

test('files sent to a chat on the phone are echoed as media, which no other send is', () => {
  const photo = said('', 1, {
    parts: [{ type: 'media', kind: 'image', url: 'phone-media:a', name: 'a.png', text: '' }],
  });
  const texts = ['Look', 'Shared file: /home/a.png', 'Look\n\nShared file: phone-file:m1/a.png'];
  // At time 0 with `now` at 1, none of these is overdue, so a send can leave the list only by
  // finding its echo.
  const sends = texts.map((text): PendingSend => ({ id: text, text, at: 0, before: [], state: 'sent' }));
  // The phone's own file reference matches in the pass by words. That uses up the photo before the
  // second pass could give it to the send with the server's path.
  expect(pruneSends(sends, [photo], 1).map(({ text }) => text)).toEqual(texts.slice(0, 2));
  // Elsewhere, a message that was accepted with files can have become one, too.
  expect(pruneSends(sends.slice(0, 2), [photo], 1).map(({ text }) => text)).toEqual(['Look']);
});

// With 90,000 s between the clocks, the echo at 91,001 is far from the send's own time of 1,000.
// It counts as new because it isn't before the newest message known at sending, 90,900.
test.each([0, 90_000])(
  'two identical sends need two echoes, however often they are pruned, with clocks %i s apart',
  (apart) => {
    vi.useFakeTimers({ now: 1_000_000 });
    const before = said('Fix it', apart + 900);
    addSend('t', { text: 'Fix it.' }, { messages: [before] });
    addSend('t', { text: 'Fix it.' }, { messages: [before] });
    const thread = [before, said('Fix it', apart + 1_001)];
    // The pruned list is stored again, so the second look starts from what the first one left. The
    // remaining send then has the echo's time in `before` and can't claim the same message.
    const look = () => pendingSends('t').set((sends) => pruneSends(sends, thread));
    look();
    look();
    expect(pendingSends('t').get()).toHaveLength(1);
    // It may come within the same second.
    thread.push(said('Fix it', apart + 1_001, { id: 'second' }));
    // Each time in `before` excuses one message only. The first message at this second uses up the
    // entry, and the second one is free to be the echo.
    look();
    expect(pendingSends('t').get()).toEqual([]);
    vi.useRealTimers();
  },
);

test('what another device has sent while this one was offline is no echo', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  addSend('o', { text: 'Go on' }, { messages: [said('Hi', 100)], isBehind: true });
  const kept = (at: number) => pruneSends(pendingSends('o').get(), [said('Hi', 100), said('Go on', at)]).length;
  // Going by the newest known message, at 100, the one at 900 would pass as new. The send must
  // therefore keep a later bound when the thread is behind. Nothing is stored here, so both calls
  // judge the same send.
  expect([kept(900), kept(1_001)]).toEqual([1, 0]);
  vi.useRealTimers();
});

test('words that a failure has returned to a draft can be taken out again, and the rest stays', () => {
  const box = boxOf('v');
  box.write('Ship it now');
  returnToBox('v', { text: 'Ship it' });
  expect(box.text()).toBe('Ship it\n\nShip it now');
  box.remove('Ship it');
  // The second removal must change nothing, although the remaining text also begins with "Ship
  // it".
  box.remove('Ship it');
  expect(box.text()).toBe('Ship it now');
});

test('an echo is matched even when the device’s clock is an hour off', () => {
  const sent: PendingSend = { id: '1', text: 'Hi', at: 10_000, before: [6_000], state: 'sent' };
  const kept = (at: number) => pruneSends([sent], [said('Hi', at)], 10_001);
  // The echo at 6,400 is 3,600 s before the send's own time but after the known 6,000, so it
  // counts. The one at 5,900 fails both that test and the 900 s window.
  expect([kept(6_400), kept(13_600), kept(5_900)]).toEqual([[], [], [sent]]);
});

test('the first message to somebody is matched by their clock, too', () => {
  // Once `after` is set, it alone decides what is in time, so `before` may be empty.
  const sent: PendingSend = { id: '1', text: 'Hi', at: 10_000, before: [], after: 6_000, state: 'sent' };
  const kept = (at: number) => pruneSends([sent], [said('Hi', at)], 10_001);
  expect([kept(6_100), kept(5_900)]).toEqual([[], [sent]]);
  addSend('empty', { text: 'Hi' }, { messages: [] });
  // An echo 7,200 s back lies outside the 900 s window, so what addSend records for an empty
  // thread has to let it in.
  expect(pruneSends(pendingSends('empty').get(), [said('Hi', nowSeconds() - 7_200)])).toEqual([]);
});

test('a send that failed without an answer may have arrived; one that was refused has not', () => {
  const lost: PendingSend = { id: '1', text: 'Hi', at: 0, before: [], state: 'failed', unanswered: true };
  const refused: PendingSend = { ...lost, id: '2', unanswered: false };
  // Both sends have the same words and time. The unanswered one ranks above the refused one in
  // findEchoes and so gets the only echo.
  const kept = (text: string) => pruneSends([lost, refused], [said(text, 1)], 1).map(({ id }) => id);
  expect([kept('Other'), kept('Hi')]).toEqual([['1', '2'], ['2']]);
});

test('a resend takes the echo, not the message that was taken back before it', () => {
  const back: PendingSend = { id: '1', text: 'Hi', at: 0, before: [], state: 'sent', takenBack: true };
  const again: PendingSend = { ...back, id: '2', at: 5, takenBack: undefined };
  // The resend ranks higher as an accepted message. The one taken back stays for now, as it isn't
  // overdue before 300.
  expect(pruneSends([back, again], [said('Hi', 6)], 6).map(({ id }) => id)).toEqual(['1']);
});

test('a message that was taken back before its answer was lost is named when it arrives, and forgotten otherwise', () => {
  // The order matters: the failure comes after the taking back and must not undo it, since
  // `takenBack` is looked at before the state.
  const takeBack = (session: string) => {
    const id = addSend(session, { text: 'Stop' }, { messages: [] });
    patchSend(session, id, { takenBack: true });
    markFailed(session, id, { error: '', unanswered: true });
  };
  takeBack('late');
  const arrived = said('Stop', nowSeconds());
  expect(takeEchoes('late', [arrived])).toEqual([arrived]);
  takeBack('never');
  // At 301 s the send is past its 300 s limit. An ordinary failed send would stay even then, but
  // one that was taken back goes.
  expect(pruneSends(pendingSends('never').get(), [], nowSeconds() + 301)).toEqual([]);
});

test('a resend takes the echo, and the failed attempt stays', () => {
  const lost: PendingSend = { id: '1', text: 'Hi', at: 0, before: [], state: 'failed', unanswered: true };
  const again: PendingSend = { ...lost, id: '2', at: 5, state: 'sent', unanswered: undefined };
  const thread = [said('Hi', 6)];
  const once = pruneSends([lost, again], thread, 6);
  // The first prune added 6 to the failed attempt's `before`, so the same thread can't satisfy it
  // later. Only a further "Hi", at 7, does.
  expect(pruneSends(once, thread, 6).map(({ id }) => id)).toEqual(['1']);
  expect(pruneSends(once, [...thread, said('Hi', 7)], 7)).toEqual([]);
});

test('a message that fails stays below those that were written before it, however late the thread shows them', () => {
  const first: PendingSend = { id: '1', text: 'One', at: 5, before: [1], below: 1, state: 'sent' };
  const sends: PendingSend[] = [
    first,
    { ...first, id: '2', text: 'Two', state: 'failed' },
    { ...first, id: '3', text: 'Three' },
  ];
  const below = (...thread: ServerMessage[]) => pruneSends(sends, thread, 20).map((send) => [send.id, send.below]);
  // `below` rises from 1 to the time of the echo of an earlier send, 9.
  expect(below(said('One', 9))).toEqual([
    ['2', 9],
    ['3', 9],
  ]);
  // "Three" was written after "Two", so its echo at 10 must not push "Two" further down.
  expect(below(said('One', 9), said('Three', 10))).toEqual([['2', 9]]);
});

test('an accepted message stays until its thread shows it or the agent has replied; a command ends by itself', () => {
  const sent: PendingSend = { id: '1', text: 'Later', at: 0, before: [], state: 'sent', lastReply: 'r1' };
  const held: PendingSend = { ...sent, id: '2', waiting: 'held' };
  // Without a `lastReply` there is nothing to compare a new reply with, so no reply ends this one.
  const toPerson: PendingSend = { ...sent, id: '3', lastReply: undefined };
  const command: PendingSend = { ...sent, id: '4', text: '/cost' };
  const kept = (now: number, message = said('Other', now)) =>
    pruneSends([sent, held, toPerson, command], [message], now).map(({ id }) => id);
  const reply = (id: string) => said('Done', 1, { id, role: 'assistant' });
  // The limit is inclusive: at exactly 300 even the command stays.
  expect(kept(300)).toEqual(['1', '2', '3', '4']);
  expect(kept(900_000, reply('r1'))).toEqual(['1', '2', '3']);
  // Reply r2 differs from r1 and ends the plain send, but a waiting one has 6 hours, or 21,600 s.
  // It is still there at 20,000 and gone at 22,000.
  expect(kept(20_000, reply('r2'))).toEqual(['2', '3']);
  expect(kept(22_000, reply('r2'))).toEqual(['3']);
  // One of the three equal texts takes the echo, and the command goes by being overdue, which
  // leaves two.
  expect(kept(900_000, said('Later', 900_000))).toHaveLength(2);
  // Nobody knows whether the server has this one, and the reply may be to another.
  const unanswered = { ...sent, unanswered: true };
  const left = (...thread: ServerMessage[]) => pruneSends([unanswered], thread, 400).length;
  // With no later message of the user, the reply must be to this one. Once "Other" stands there,
  // it may be to that, and an unanswered send can't be taken for reworded.
  expect([left(reply('r2')), left(said('Other', 1), reply('r2'))]).toEqual([0, 1]);
});

test('a message that the server has forgotten stays after the reply to a later one, unless that may be it in other words', () => {
  const now = nowSeconds();
  const thread = [said('Done', now - 9, { id: 'r1', role: 'assistant' })];
  vi.useFakeTimers({ now: now * 1_000 });
  for (const text of ['Buy milk', 'Call Ann'])
    patchSend('e', addSend('e', { text }, { messages: thread, isIdle: true }), { state: 'sent' });
  thread.push(said('Call Ann', now + 2), said('I did', now + 3, { id: 'r2', role: 'assistant' }));
  const left = () => {
    takeEchoes('e', thread);
    return pendingSends('e')
      .get()
      .map(({ text }) => text);
  };
  expect(left()).toEqual(['Buy milk']);
  vi.setSystemTime((now + 301) * 1_000);
  // Now overdue and with a new reply, it still stays: "Call Ann" is known as the echo of the other
  // send, so it can't be this one in other words.
  expect(left()).toEqual(['Buy milk']);
  // No send claims this message and its time is unknown to "Buy milk", so it passes for the
  // reworded text and the reply counts as the answer.
  thread.push(said('Buy some milk', now + 4));
  expect(left()).toEqual([]);
  vi.useRealTimers();
});

test('the lists mark a message as a draft if its page ended before an answer came and no thread shows it in time', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const marks = (session: string, change: Partial<PendingSend>) => {
    // The previous call moved the clock on by 301 s, so each starts again at 1,000 s.
    vi.setSystemTime(1_000_000);
    patchSend(session, addSend(session, { text: 'Ahoy' }), { state: 'sent', ...change });
    const told = vi.fn();
    // Subscribing only after the send has been set up leaves just the change that the passing of
    // time brings.
    const stop = unsentChanges.subscribe(told);
    const before = unsentTime(session);
    vi.advanceTimersByTime(301_000);
    stop();
    return [before, unsentTime(session), told.mock.calls.length];
  };
  expect(marks('lost', { unanswered: true })).toEqual([undefined, 1_000, 1]);
  expect(marks('accepted', {})).toEqual([undefined, undefined, 0]);
  vi.useRealTimers();
});

test('an accepted message above a page of newer ones has arrived; one that waits, or got no answer, stands below', () => {
  const theirs = (at: number) => said('Ahoy', at, { role: 'assistant' });
  const sends: Partial<PendingSend>[] = [{}, { waiting: 'queued' }, { unanswered: true }];
  for (const change of sends) {
    const id = addSend('g', { text: 'Six o’clock' }, { messages: [theirs(9)] });
    patchSend('g', id, { state: 'sent', ...change });
  }
  const left = (first: number, hasOlder: boolean) => {
    takeEchoes('g', [theirs(first), theirs(60)], hasOlder);
    return pendingSends('g').get().length;
  };
  // Only the last call removes anything: the page must begin after the message known at sending,
  // 9, and older ones must exist. Calls share one store, so their order matters.
  expect([left(9, true), left(10, false), left(10, true)]).toEqual([3, 3, 2]);
});

test('a first message is not taken for the one with the same words that went out a moment ago', async () => {
  const now = nowSeconds();
  const thread = [said('Hi', now - 5)];
  await cacheThread('h', thread, false);
  // No messages are passed along, and "Hi" from 5 s ago lies within the time window. Only the
  // thread cached before can show that it is an old one.
  handOver('h', { text: 'Hi', sentAt: now });
  const left = () => {
    takeEchoes('h', thread);
    return pendingSends('h').get().length;
  };
  expect(left()).toBe(1);
  thread.push(said('Hi', now + 1));
  expect(left()).toBe(0);
});

test('two messages with the same words that were taken back are both named when they arrive', () => {
  for (const _ of 'ab') patchSend('b', addSend('b', { text: 'Stop' }, { messages: [] }), { takenBack: true });
  const arrived = ['x', 'y'].map((id) => said('Stop', nowSeconds(), { id }));
  expect(takeEchoes('b', arrived)).toEqual(arrived);
});

test('other devices are offered a failed message as of when it was sent, so one that arrived is no draft there', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const id = addSend('f', { text: 'Set the alarm' });
  // The failure comes 120 s after the sending, so the expected 1_000 can only be the time of the
  // send.
  vi.setSystemTime(1_120_000);
  markFailed('f', id, { error: 'Slow', unanswered: true });
  expect(readDraft('f')).toMatchObject({ offered: 'Set the alarm', at: 1_000 });
  vi.useRealTimers();
});

test('what a closed page was sending beside the thread is told once something listens', async () => {
  vi.useFakeTimers();
  patchSend('c', addSend('c', { text: 'Buy rope' }, { aside: true }), { page: 'closed' });
  await vi.runAllTimersAsync();
  const told = vi.fn();
  // The listener is removed at once, so it must be told while it subscribes. The second
  // subscription shows that the same send isn't told twice.
  onCutOff(told)();
  onCutOff(told)();
  expect(told).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ session: 'c' }));
  vi.useRealTimers();
});

test('the same words that answer two people are two messages', () => {
  const [ann, bo] = ['ann', 'bo'].map((id) => ({ id, text: 'Coming?' }));
  markFailed('w', addSend('w', { text: 'Yes', replyTo: ann }), { error: 'No' });
  addSend('w', { text: 'Yes', replyTo: bo });
  const toBo = said('Yes', Date.now() / 1_000, { reply_to: { id: 'bo', text: '', name: '', mine: false } as never });
  // The words and the time would fit both sends. The echo names "bo" as the one replied to, which
  // rules it out for the message to "ann".
  const left = pruneSends(pendingSends('w').get(), [toBo]);
  expect(left).toMatchObject([{ state: 'failed', replyTo: ann }]);
});
