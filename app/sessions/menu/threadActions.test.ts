import { expect, test } from 'vitest';
import { arrangeMenuRows } from '~/shell/nav/menu/ChatMenuGrid';
import { bulkActionCounts, inViewActions, type ThreadFacts, threadActionList } from './threadActions';

const unknown: ThreadFacts = {
  live: false,
  archived: false,
  sealed: false,
  top: undefined,
  unread: undefined,
  movePending: false,
  quick: false,
  local: false,
  onPhoneOnly: false,
  canMute: false,
  canRename: true,
  heardAction: undefined,
  bubble: false,
  inList: false,
  onAgentPage: false,
};
const known = { ...unknown, top: false, unread: false, canMute: true };
const page = { ...unknown, top: false, live: true, canMute: true };

test.each<[string, ThreadFacts, string]>([
  [
    'a live thread',
    { ...known, live: true },
    'quiet mute speech top mark-unread exit-archive tags seal remind rename move share issue',
  ],
  [
    'a live one that is archived',
    { ...known, live: true, archived: true },
    'quiet mute speech top mark-unread unarchive exit tags seal remind rename move share issue',
  ],
  [
    'a waiting move',
    { ...known, movePending: true },
    'quiet mute speech top mark-unread archive tags seal remind rename move cancel-move share issue',
  ],
  [
    'a quick chat',
    { ...known, quick: true, live: true, movePending: true },
    'quiet mute speech top mark-unread archive tags seal remind rename share handoff issue',
  ],
  [
    'a chat on the phone',
    { ...known, live: true, local: true },
    'quiet mute speech top mark-unread tags seal remind rename share issue',
  ],
  ['a chat that no server knows', { ...known, unread: true, local: true, onPhoneOnly: true }, 'mark-read share'],
  ['a sealed one', { ...known, sealed: true, quick: true, heardAction: 'mark-heard', bubble: true }, 'unseal'],
  ['a sealed one in a list', { ...known, sealed: true, inList: true }, 'unseal select'],
  [
    'on an agent’s own page',
    { ...page, onAgentPage: true, heardAction: 'mark-heard' },
    'quiet mute speech mark-heard top exit-archive tags seal remind rename move link issue',
  ],
  [
    'a chat with people on its own page',
    { ...known, unread: true, bubble: true, canRename: false },
    'quiet mute speech top mark-read archive tags seal remind move share bubble issue',
  ],
  ['nothing known', unknown, 'quiet speech archive tags seal remind rename move share issue'],
])('%s offers its actions in order', (_, facts, actions) => {
  expect(threadActionList(facts).join(' ')).toBe(actions);
});

test('the actions that only change how a thread shows have a sheet of their own, unless there is only one', () => {
  expect(inViewActions(['quiet', 'mute', 'speech', 'top', 'tags'])).toEqual(['top', 'quiet', 'mute']);
  expect(inViewActions(['mute', 'tags'])).toEqual([]);
});

test('a selection offers what any of its threads does, with counts', () => {
  const counts = bulkActionCounts([known, { ...known, archived: true }, { ...unknown, sealed: true }]);
  const texts = counts.map(({ action, count }) => `${action} ${count}`);
  expect(texts).toEqual(expect.arrayContaining(['quiet 2', 'archive 1', 'unarchive 1', 'seal 2', 'unseal 1']));
  expect(texts.join()).not.toMatch(/rename|share|issue/);
});

test('a menu has a row for each group, a flat one three keys in each', () => {
  const entries = [2, 0, 0, 0, 0].map((group, at) => ({ group, order: 9 - at }));
  expect(arrangeMenuRows(entries).map((row) => row.map(({ order }) => order))).toEqual([[5, 6, 7], [8], [9]]);
  expect(arrangeMenuRows(entries.map((entry) => ({ ...entry, sub: 'x' }))).map((row) => row.length)).toEqual([4, 1]);
});
