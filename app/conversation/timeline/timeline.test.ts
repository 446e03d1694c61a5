/*
 * Checks how messages, sends and an open question become the rows of a conversation, and how a row
 * becomes the content to show. The small makers at the top fill in the fields that a case leaves
 * open. The input goes through a TimelineBuilder, then where needed through markRunOn or
 * convertMessage. Several tests compare with `toBe`, because a row that is still the same object
 * need not be drawn again.
 */
import { expect, test } from 'vitest';
import type { Approval, MessagePart, ServerMessage } from '~/core/model/messageTypes';
import type { PendingSend } from '~/core/sessions/sends/sends';
import { convertMessage, groupMessageParts } from './convertMessage';
import { type MessageItem, markRunOn, TimelineBuilder, type TimelineBuildInput, timelineKey } from './timeline';

const text = (words: string): MessagePart => ({ type: 'text', text: words });
const step: MessagePart = { type: 'tool', name: 'Read', status: 'done' };
const ask = (id?: string): MessagePart => ({ type: 'ask', ask: [], status: 'running', tool_use_id: id });

/**
 * The id must read as a number, since it is also the time: message 7 is written after message 1.
 * What `more` holds is spread last and so replaces a default, the parts too.
 */
const says = (role: ServerMessage['role'], id: string, more: Partial<ServerMessage> = {}): ServerMessage => ({
  id,
  role,
  at: Number(id),
  parts: [text(`Words ${id}`)],
  ...more,
});
const send = (id: string, state: PendingSend['state']): PendingSend => ({ id, text: id, at: 9, before: [], state });
const question = (tool_use_id?: string) => ({ key: 'q', kind: 'question', tool_use_id }) as Approval;

const input = (more: Partial<TimelineBuildInput>): TimelineBuildInput => ({
  session: 's',
  messages: [],
  approval: null,
  live: null,
  liveId: null,
  optimistic: [],
  ...more,
});
const build = (more: Partial<TimelineBuildInput>) => new TimelineBuilder().build(input(more));
const mine = (more: Partial<TimelineBuildInput>) =>
  build(more)
    .filter((item) => item.mine)
    .map(timelineKey);

test('a streamed word changes one row and no other', () => {
  const builder = new TimelineBuilder();
  const messages = [says('user', '1', { read_by: ['Ana'] }), says('assistant', '2')];
  const before = builder.build(input({ messages }));
  // `with` copies the list but keeps the first message as the same object, under which the builder
  // finds its row. That row carries the marks `readBy` and `mine`, so these must be equal too.
  const after = builder.build(input({ messages: messages.with(1, says('assistant', '2', { parts: [text('More')] })) }));
  expect(after[0]).toBe(before[0]);
  expect(after[1]).not.toBe(before[1]);
  expect(after.map(convertMessage)[0]).toBe(before.map(convertMessage)[0]);
});

// A reply decides what is left once a message is taken back. With 1, reply 2 and 3 taken back, the
// search lands on index 0, before the reply at index 1, so no row is marked. A failed send takes
// nothing back, so the answered message keeps its mark.
test.each([
  ['the newest message', { messages: [says('user', '1'), says('user', '2'), says('assistant', '3')] }, ['m:2']],
  ['a send on its way', { messages: [says('user', '1')], optimistic: [send('a', 'sending')] }, ['s:a']],
  ['none of a failed send', { messages: [says('user', '1')], optimistic: [send('a', 'failed')] }, ['m:1']],
  [
    'the one before, once the newest is taken back',
    { messages: [says('user', '1'), says('user', '2', { retracted: true })] },
    ['m:1'],
  ],
  [
    'none, once the newest is taken back and the one before has its reply',
    { messages: [says('user', '1'), says('assistant', '2'), says('user', '3')], retracted: new Set(['3']) },
    [],
  ],
  [
    'none either while it still goes out',
    {
      messages: [says('user', '1'), says('assistant', '2')],
      optimistic: [{ ...send('a', 'sent'), takenBack: true }],
    },
    [],
  ],
  [
    'that of an answered message whose next one has failed',
    { messages: [says('user', '1'), says('assistant', '2')], optimistic: [send('a', 'failed')] },
    ['m:1'],
  ],
])('the user’s own row is %s', (_, more, keys) => expect(mine(more)).toEqual(keys));

test.each<[PendingSend['state'], string[]]>([
  ['failed', ['m:1', 's:a', 's:b', 'm:7']],
  ['sending', ['m:1', 'm:7', 's:a', 's:b']],
])(
  'a failed message stands above later ones of another device, but not above an earlier one that is %s',
  (state, keys) => {
    const messages = [says('user', '1'), says('user', '7')];
    // Message 1 is not later than 1, but message 7 is, so a failed `a` goes in at index 1 and `b`
    // after it at 2. An `a` under way goes to the end, and `b` may not pass it.
    const optimistic = [send('a', state), send('b', 'failed')].map((one) => ({ ...one, below: 1 }));
    expect(build({ messages, optimistic }).map(timelineKey)).toEqual(keys);
  },
);

// An equal id ends the search at once. If either side lacks an id, the part is a candidate, and a
// later one replaces it; two different ids never match.
test.each([
  ['the part with its id', question('t1'), [ask('t1'), ask('t2')], 0],
  ['the later of two without ids', question(), [ask(), ask()], 1],
  ['one without an id', question('t1'), [ask('t9'), ask()], 1],
  ['never another id', question('t1'), [ask('t9')], undefined],
  ['never for a permission', { ...question('t1'), kind: 'permission' }, [ask('t1')], undefined],
])('a question is found in %s', (_, approval, parts, part) => {
  const messages = [says('assistant', '1', { parts })];
  expect((build({ messages, approval })[0] as MessageItem).askPart).toBe(part);
});

test('marking a person’s run of messages again returns the same list', () => {
  const sender = { id: 'ana', name: 'Ana' };
  const items = build({ messages: [says('assistant', '1', { sender }), says('assistant', '2', { sender })] });
  const marked = markRunOn(items);
  expect(marked.map((item) => item.kind === 'message' && Boolean(item.runOn))).toEqual([false, true]);
  // Marks that are already right leave the items as they are, so the list itself comes back. The
  // next line starts from the unmarked items, for which the marked copies are remembered.
  expect(markRunOn(marked)).toBe(marked);
  expect(markRunOn(items)[1]).toBe(marked[1]);
});

test('the first message of a run that shows something says who wrote', () => {
  const by = (name: string, id: string, parts: MessagePart[]) =>
    says('assistant', id, { sender: { id: name, name }, parts });
  // Ben's empty message is passed over and doesn't begin his run; else message 3 would follow it
  // and carry no name.
  const items = build({ messages: [by('Ana', '1', [text('Hi')]), by('Ben', '2', []), by('Ben', '3', [text('Ho')])] });
  expect(markRunOn(items).map((item) => item.kind === 'message' && Boolean(item.named))).toEqual([true, false, true]);
});

test('a reply that came without the words that it quotes finds them among the loaded messages', () => {
  const builder = new TimelineBuilder();
  const reply = says('assistant', '2', { reply_to: { id: '1' } });
  const [before] = builder.build(input({ messages: [reply] }));
  expect(before).not.toHaveProperty('quoted.id');
  const earlier = says('user', '1');
  // The reply is the same object as before, but its row now has a quote, so it is a new row. The
  // build after this finds equal marks and returns that row.
  const [, after] = builder.build(input({ messages: [earlier, reply] }));
  expect(after).toMatchObject({ quoted: earlier });
  expect(builder.build(input({ messages: [earlier, reply] }))[1]).toBe(after);
});

const convert = (message: Partial<ServerMessage>) => {
  const [item] = build({ messages: [says('assistant', '1', message)] });
  if (!item) throw new Error('no row');
  return convertMessage(item);
};

test('the text between steps is folded once the turn is over', () => {
  const parts = [text('First'), step, text('Then'), step, text('Done')];
  const { content, liveText } = convert({ parts });
  expect(content.map(({ type }) => type)).toEqual(['text', 'step', 'text', 'step', 'text']);
  // The key holds the index of the group's first part: 0 here, where the text before the first
  // step is folded too, and 1 and 3 below, where each step is alone while the turn runs.
  expect(groupMessageParts(content)).toEqual([{ groupKey: 'work:0', indices: [0, 1, 2, 3] }, { indices: [4] }]);
  expect(liveText).toBe('Done');

  const running = convert({ parts, turn: { running: true } });
  expect(groupMessageParts(running.content).map(({ groupKey }) => groupKey)).toEqual([
    undefined,
    'work:1',
    undefined,
    'work:3',
    undefined,
  ]);
});

test('a step without a result is stopped once the agent has ended or gone on', () => {
  const running: MessagePart = { type: 'tool', name: 'Deploy', status: 'running' };
  const reply = says('assistant', '1', { parts: [running], turn: { running: true } });
  const after = (messages: ServerMessage[], sessionLive = true) =>
    build({ messages: [reply, ...messages], sessionLive }).map(convertMessage)[0]?.content;
  const status = (stepStatus: string) => [expect.objectContaining({ status: stepStatus })];
  const more = says('user', '2');
  expect(after([more])).toEqual(status('running'));
  expect(after([more], false)).toEqual(status('stopped'));
  // The turn still says that it runs, but a newer reply shows that the agent has gone on. The
  // user's message alone, as in the first case, doesn't show that.
  expect(after([more, says('assistant', '3')])).toEqual(status('stopped'));
});

test('text that leads to a question or a picture is not folded, and thoughts alone make no group', () => {
  const picture: MessagePart = { type: 'media', kind: 'image' };
  const parts = [
    text('Two ways.'),
    text('Which one?'),
    ask(),
    text('The plan:'),
    picture,
    text('Now'),
    step,
    text('Done'),
  ];
  const notes = convert({ parts }).content.flatMap((part) => (part.type === 'text' && part.isNote ? part.text : []));
  expect(notes).toEqual(['Now']);
  const thoughts = convert({
    parts: [
      { type: 'reasoning', text: 'a' },
      { type: 'reasoning', redacted: true },
    ],
  });
  expect(groupMessageParts(thoughts.content)).toEqual([{ indices: [0] }, { indices: [1] }]);
});

test('files named in the text become one list under it', () => {
  // The line that names the file is taken out of the text. The second text had nothing else and is
  // gone, and the path named twice is listed once, so three parts remain.
  const { content } = convert({ parts: [text('Here\nShared file: /a.md'), step, text('Shared file: /a.md')] });
  expect(content).toMatchObject([
    { type: 'text', text: 'Here', isNote: true },
    expect.objectContaining({ type: 'step' }),
    { type: 'files', paths: ['/a.md'] },
  ]);
});
