/*
 * Checks how a message sent from this device is paired with its echo in the thread, and when it
 * stops being pending without one. Most cases pass hand-made sends to `pruneSends` with the output
 * of `userSends`, and read which ids remain. Others go through the `pendingSends` stores, which
 * outlive a single test, so each uses a session key of its own. Message and send times are in
 * seconds, while the fake timers count milliseconds.
 */
import { expect, test, vi } from 'vitest';
import { readDraft, writeDraft } from '~/core/sessions/drafts/drafts';
import { pruneSends, sendMatchesText, userSends } from './echoes';
import type { ServerMessage } from './messageTypes';
import { addSend, type PendingSend, pendingSends, returnToBox, takeReturned } from './sends';

/**
 * The id comes from the time, so two messages of the same second need an explicit id to count as
 * two.
 */
const said = (text: string, at: number, fields: Partial<ServerMessage> = {}): ServerMessage => ({
  id: `m${at}`,
  role: 'user',
  at,
  parts: [{ type: 'text', text }],
  ...fields,
});

// Runs of spaces and a full stop after a plain word don't matter, but case does, and so does the
// stop after a path. Blank text matches nothing. An explanation of a mention may follow only after
// a blank line.
test.each([
  ['Fix it.', 'Fix  it', true],
  ['Fix it', 'fix it', false],
  ['Read a/b.', 'Read a/b', false],
  ['Read  a/b.', 'Read a/b.', true],
  [' ', ' ', false],
  ['Yes', 'Re: “Shall I?” — Yes', true],
  ['See @[Tides]', 'See @[Tides] is conversation t-1 (live)', false],
  ['See @[Tides]', 'See @[Tides]\n\n@[Tides] is conversation t-1 (live)', true],
])('of %j, %j is the echo: %s', (sent, text, echoes) => {
  expect(sendMatchesText({ at: 0, text }, sent)).toBe(echoes);
});

test('a shell command and an agent command are known by their own records', () => {
  const shell = { command: 'ls  -a', stdout: undefined, stderr: undefined };
  expect(sendMatchesText({ at: 0, text: '!ls', shell }, '! ls -a')).toBe(true);
  // The recorded command decides, not the text: `!ls` equals the text, yet the command that ran
  // was `ls  -a`.
  expect(sendMatchesText({ at: 0, text: '!ls', shell }, '!ls')).toBe(false);
  expect(sendMatchesText({ at: 0, text: 'now', command: { text: '/review' } }, '/review now')).toBe(true);
});

test('files sent to a chat on the phone are echoed as media, which no other send is', () => {
  const photo = said('', 1, {
    parts: [{ type: 'media', kind: 'image', url: 'phone-media:a', name: 'a.png', text: '' }],
  });
  const texts = ['Look', 'Shared file: /home/a.png', 'Look\n\nShared file: phone-file:m1/a.png'];
  const sends = texts.map((text): PendingSend => ({ id: text, text, at: 0, before: [], state: 'sent' }));
  // Only the send with a `phone-file:` line goes. The one naming `/home/a.png` stays, although its
  // file name is the same.
  expect(pruneSends(sends, userSends([photo]), 1).map(({ text }) => text)).toEqual(texts.slice(0, 2));
});

test.each([0, 90_000])(
  'two identical sends need two echoes, however often they are pruned, with clocks %i s apart',
  (apart) => {
    vi.useFakeTimers({ now: 1_000_000 });
    // An identical message from before the sends, which must not count as the echo of either.
    const before = said('Fix it', apart + 900);
    addSend('t', { text: 'Fix it.' }, { messages: [before] });
    addSend('t', { text: 'Fix it.' }, { messages: [before] });
    const thread = [before, said('Fix it', apart + 1_001)];
    const look = () => pendingSends('t').set((sends) => pruneSends(sends, userSends(thread)));
    look();
    // The second pass sees the same single echo, which must not remove the other send as well.
    look();
    expect(pendingSends('t').get()).toHaveLength(1);
    // It may come within the same second.
    thread.push(said('Fix it', apart + 1_001, { id: 'second' }));
    look();
    expect(pendingSends('t').get()).toEqual([]);
    vi.useRealTimers();
  },
);

test('words that a failure has returned to a draft can be taken out again, and the rest stays', () => {
  const draft = () => readDraft('v').text;
  writeDraft('v', 'Ship it now');
  returnToBox('v', { text: 'Ship it' });
  expect(draft()).toBe('Ship it\n\nShip it now');
  takeReturned('v', 'Ship it');
  // The second call finds nothing to take. It must not cut into the user's own draft, which begins
  // with the same words.
  takeReturned('v', 'Ship it');
  expect(draft()).toBe('Ship it now');
});

test('an echo is matched even when the device’s clock is an hour off', () => {
  const sent: PendingSend = { id: '1', text: 'Hi', at: 10_000, before: [6_000], state: 'sent' };
  const kept = (at: number) => pruneSends([sent], userSends([said('Hi', at)]), 10_001);
  // 6,400 and 13,600 lie 3,600 s either side of the send and both match. 5,900 is older than the
  // 6,000 in `before`, so it can't be the echo.
  expect([kept(6_400), kept(13_600), kept(5_900)]).toEqual([[], [], [sent]]);
});

test('the first message to somebody is matched by their clock, too', () => {
  const sent: PendingSend = { id: '1', text: 'Hi', at: 10_000, before: [], newest: 6_000, state: 'sent' };
  const kept = (at: number) => pruneSends([sent], userSends([said('Hi', at)]), 10_001);
  // With `before` empty, `newest` sets the bound: 6,100 matches although it is 3,900 s before the
  // send's own time.
  expect([kept(6_100), kept(5_900)]).toEqual([[], [sent]]);
});

test('a send that failed without an answer may have arrived; one that was refused has not', () => {
  const lost: PendingSend = { id: '1', text: 'Hi', at: 0, before: [], state: 'failed', unanswered: true };
  const refused: PendingSend = { ...lost, id: '2', unanswered: false };
  const kept = (text: string) => pruneSends([lost, refused], userSends([said(text, 1)]), 1).map(({ id }) => id);
  expect([kept('Other'), kept('Hi')]).toEqual([['1', '2'], ['2']]);
});

test('a resend takes the echo, not the message that was taken back before it', () => {
  const back: PendingSend = { id: '1', text: 'Hi', at: 0, before: [], state: 'sent', takenBack: true };
  const again: PendingSend = { ...back, id: '2', at: 5, takenBack: undefined };
  expect(pruneSends([back, again], userSends([said('Hi', 6)]), 6).map(({ id }) => id)).toEqual(['1']);
});

test('a resend takes the echo, and the failed attempt stays', () => {
  const lost: PendingSend = { id: '1', text: 'Hi', at: 0, before: [], state: 'failed', unanswered: true };
  const again: PendingSend = { ...lost, id: '2', at: 5, state: 'sent', unanswered: undefined };
  const thread = [said('Hi', 6)];
  const once = pruneSends([lost, again], userSends(thread), 6);
  // The second pass gets the failed attempt without the resend, and still must not give it the
  // echo at 6. Only another message, at 7, clears it.
  expect(pruneSends(once, userSends(thread), 6).map(({ id }) => id)).toEqual(['1']);
  expect(pruneSends(once, userSends([...thread, said('Hi', 7)]), 7)).toEqual([]);
});

test('a message that the server holds waits six hours for its echo, another five minutes', () => {
  const sent: PendingSend = { id: '1', text: 'Later', at: 0, before: [], state: 'sent' };
  const held: PendingSend = { ...sent, id: '2', waiting: 'held' };
  const failed: PendingSend = { ...sent, id: '3', state: 'failed' };
  // The default echo has other words, so whatever disappears has run out of time.
  const kept = (now: number, echo = said('Other', now)) =>
    pruneSends([sent, held, failed], userSends([echo]), now).map(({ id }) => id);
  expect(kept(300)).toEqual(['1', '2', '3']);
  expect(kept(301)).toEqual(['2', '3']);
  expect(kept(21_000, said('Later', 21_000))).toEqual(['3']);
  // Six hours are 21,600 s, so the held send goes one second later. The failed one has no such
  // limit here.
  expect(kept(21_601)).toEqual(['3']);

  // This happens even while the thread is not open.
  vi.useFakeTimers({ now: 0 });
  // The fake clock must already be running here, as the store drops sends by itself, with no call
  // to `pruneSends` from the test.
  pendingSends('u').set([sent, held, failed]);
  vi.advanceTimersByTime(300_000);
  expect(pendingSends('u').get()).toHaveLength(3);
  vi.advanceTimersByTime(1_000);
  expect(pendingSends('u').get()).toHaveLength(2);
  vi.advanceTimersByTime(21_300_000);
  expect(pendingSends('u').get()).toEqual([failed]);
  vi.useRealTimers();
});
