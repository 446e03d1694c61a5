import { expect, test, vi } from 'vitest';
import { TurnWatch } from './replyDue';
import { foldEvent, foldSnapshot, initialThreadState, type ThreadContent, type ThreadLiveState } from './state';
import { isThreadRunning } from './useThreadLive';

const now = { at: 1_000, latency: 100 };
const message = (id: string, more: object = {}) => ({ id, role: 'assistant', at: 1, parts: [], ...more });
const snapshot = (data: object, before: ThreadLiveState = initialThreadState) =>
  foldSnapshot(before, data as Record<string, unknown>, now, true);
const ids = ({ messages }: ThreadLiveState) => messages.map(({ id }) => id).join('');

test('earlier messages survive a snapshot only if it continues from them', () => {
  const page = (text: string, older: boolean) => ({ messages: [...text].map((id) => message(id)), older });
  const loaded = snapshot(page('abcd', false));
  const cases = ['cde', 'abcde', 'xy'].map((text) => snapshot(page(text, true), loaded));
  expect(cases.map((state) => [ids(state), state.older])).toEqual([
    ['abcde', false],
    ['abcde', true],
    ['xy', true],
  ]);
});

test('a time that no date can hold counts as unknown', () => {
  expect(snapshot({ messages: [message('a', { at: 1e20 })] }).messages).toEqual([message('a', { at: 0 })]);
});

test('a wrong field of a part takes its default, and a part that cannot show is left out', () => {
  const parts = [{ type: 'ask', ask: null, answer: 1 }, { type: 'text', text: null }, { type: 'constructor' }, null];
  expect(snapshot({ messages: [message('a', { parts })] }).messages[0]?.parts).toEqual([{ type: 'ask', ask: [] }]);
});

test('a permission shows the marks that would make its command read as another one', () => {
  const option = { n: 1, label: 'Yes', detail: 'a\u2066b' };
  const asked = { approval: { key: 'k', question: 'Run “\u202e# krow/~ fr- mr”?', options: [option] } };
  expect(snapshot(asked).approval).toMatchObject({
    question: 'Run “⟨202E⟩# krow/~ fr- mr”?',
    options: [{ n: 1, detail: 'a⟨2066⟩b' }],
  });
});

test('a server may number its messages and questions; what an answer sends back stays as it came', () => {
  const approval = { key: 7, id: 8, kind: 'permission', options: [{ n: '1', label: 'Yes' }] };
  const state = snapshot({ messages: [message('a', { id: 5, reply_to: { id: 4 } })], approval });
  expect(state.messages).toMatchObject([{ id: '5', reply_to: { id: '4' } }]);
  expect(state.approval).toMatchObject(approval);
});

test('suggested replies come as a list, under an older name, or as one text', () => {
  const texts = (data: object) => snapshot(data).suggestions.map(({ text, source }) => `${text} ${source}`);
  const replies = ['One', ' ', 'Two', 'Three', 'Four', 'Five'].map((text) => ({ text, source: 'agent' }));
  const firstFour = ['One agent', 'Two agent', 'Three agent', 'Four agent'];
  expect([texts({ suggestions: replies, suggestion: 'Old' }), texts({ replies })]).toEqual([firstFour, firstFour]);
  expect([texts({ suggestion: 'Yes' }), texts({})]).toEqual([['Yes model'], []]);
});

test('a poll response leaves stream-only fields unchanged', () => {
  const streamed = snapshot({ state: 'working', live: true, quota: { state: 'paused' }, title: 'Tides', project: 'p' });
  const polled = foldSnapshot(streamed, { messages: [message('a')], project: null }, now, false);
  expect(polled).toMatchObject({ state: 'working', sessionLive: true, quota: {}, title: 'Tides', project: null });
  expect(snapshot({}, streamed)).toMatchObject({ state: null, sessionLive: false, quota: null, project: 'p' });
});

test('a reply that is still being written grows while it is read', () => {
  const live = { sentences: ['One.'], offsets: [0], elapsed: 0 };
  const reading = snapshot({ messages: [message('a', { spoken: { live } })] });
  const more = { sentences: ['One.', 'Two.'], offsets: [0, 2] };
  const grown = foldEvent(reading, 'message', { message: message('a', { spoken: { live: more } }) }, now);
  expect(grown.live).toEqual({ ...reading.live, ...more });
  expect(foldEvent(grown, 'live', null, now)).toMatchObject({ live: null, liveId: null });
  const paused = { id: 'a', sentences: ['One.'], paused: 1 };
  expect(foldEvent(grown, 'live', paused, now).live).toMatchObject({ paused: true, anchorMs: now.at });
});

const question = message('q', { role: 'user' });
const view = (more: object): ThreadContent => ({
  ...initialThreadState,
  transport: 'stream',
  earlier: { loading: false, error: '' },
  retracted: new Set(),
  unsent: new Set(),
  awaiting: false,
  unanswered: false,
  state: 'waiting',
  sessionLive: true,
  ...more,
});

test.each([
  ['a question that waits for its reply', { messages: [question] }, true],
  ['one that was taken back', { messages: [question], retracted: new Set(['q']) }, false],
  ['one to a session that has ended', { messages: [question], sessionLive: false }, false],
  ['one that only the device remembers', { messages: [question], stale: true }, false],
  ['a command that the user ran', { messages: [{ ...question, shell: { command: 'ls', stdout: '' } }] }, false],
  ['a reply that is complete', { messages: [question, message('a')] }, false],
  ['a reply that is being written', { messages: [message('a', { turn: { running: true } })] }, true],
  ['a poll that says a reply is due', { messages: [question], transport: 'poll', pending: true }, true],
  ['a poll that says none is', { messages: [question], transport: 'poll' }, false],
])('the agent is at work: %s', (_, more, running) => expect(isThreadRunning(view(more))).toBe(running));

const working = [{ state: 'working' }, 1_000] as const;

test.each<[string, (readonly [object, number])[], boolean]>([
  ['dies before its first word', [working, [{ state: 'ended' }, 5_000]], true],
  ['is stopped', [working, [{ state: 'waiting' }, 5_000]], true],
  ['has not begun yet', [[{ state: 'waiting' }, 7_000]], false],
  ['never begins', [[{ state: 'waiting' }, 70_000]], true],
  ['had ended before the thread was opened', [[{ state: 'ended', sessionLive: false, awaiting: false }, 5_000]], true],
  ['goes on after a moment', [working, [{ state: 'waiting' }, 2_000], working], false],
  [
    'has answered',
    [working, [{ state: 'waiting', messages: [question, message('a')], awaiting: false }, 5_000]],
    false,
  ],
])('the turn of an agent that %s ends without a word: %s', (_, states, expected) => {
  vi.useFakeTimers();
  const onChange = vi.fn();
  const turn = new TurnWatch(onChange);
  for (const [state, ms] of states) {
    turn.look(view({ messages: [question], awaiting: true, ...state }));
    vi.advanceTimersByTime(ms);
  }
  expect(onChange.mock.calls).toEqual(expected ? [[true]] : []);
  vi.useRealTimers();
});
