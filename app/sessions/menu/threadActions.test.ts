/*
 * Checks which actions a thread, a selection and the in-view sheet offer, and how the grid
 * arranges them. The cases start from a few shared sets of facts and override only what they are
 * about, so a change to those sets shifts many cases at once.
 */
import { expect, test } from 'vitest';
import { arrangeMenuRows } from '~/shell/nav/menu/ChatMenuGrid';
import { bulkActionCounts, inViewActions, type ThreadFacts, threadActionList } from './threadActions';

/**
 * `undefined` is not `false` here: `top` and `mark-unread` are offered only on a strict `false`,
 * so a thread of unknown state gets neither these nor their opposites.
 */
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
const live = { ...known, live: true };

test.each<[string, ThreadFacts, offers: string, lacks: string]>([
  ['a live thread', live, 'exit-archive seal rename', 'archive unarchive exit cancel-move unseal'],
  ['a live one that is archived', { ...live, archived: true }, 'unarchive exit', 'exit-archive archive'],
  ['one that has ended', known, 'archive', 'exit exit-archive'],
  ['a waiting move', { ...known, movePending: true }, 'move cancel-move', ''],
  [
    'a quick chat',
    { ...live, quick: true, movePending: true },
    'archive handoff',
    'exit exit-archive move cancel-move',
  ],
  ['a chat on the phone', { ...live, local: true }, 'mark-unread tags', 'exit exit-archive move'],
  ['an agent’s own page', { ...live, onAgentPage: true, heardAction: 'mark-heard' }, 'link mark-heard', 'share select'],
  ['a chat with people', { ...known, unread: true, bubble: true }, 'share mark-read bubble', 'mark-unread link'],
  ['one of which nothing is known', unknown, 'quiet archive', 'top untop mark-read mark-unread mute'],
])('%s offers what fits it', (_, facts, offers, lacks) => {
  const actions = threadActionList(facts) as string[];
  const missing = offers.split(' ').filter((action) => !actions.includes(action));
  // An empty `lacks` splits into one empty string, which is no action's name, so it passes.
  const wrong = lacks.split(' ').filter((action) => actions.includes(action));
  expect({ missing, wrong }).toEqual({ missing: [], wrong: [] });
});

test.each<[string, Partial<ThreadFacts>, string]>([
  ['a sealed thread', { sealed: true, quick: true, heardAction: 'mark-heard', bubble: true }, 'unseal'],
  ['a sealed one in a list', { sealed: true, inList: true }, 'unseal select'],
  ['a chat that no server knows', { unread: true, local: true, onPhoneOnly: true }, 'mark-read share'],
])('%s offers nothing that would fail', (_, facts, actions) => {
  // The joined text also pins the menu order and rules out extras. On the phone only, just actions
  // with `onPhone` remain, and the facts then drop `bubble` and `select`.
  expect(threadActionList({ ...known, ...facts }).join(' ')).toBe(actions);
});

test('the actions that only change how a thread shows have a sheet of their own, unless there is only one', () => {
  // Sorted by `inView`, `top` is 1, `quiet` 5 and `mute` 6; `speech` and `tags` have no place and
  // fall out.
  expect(inViewActions(['quiet', 'mute', 'speech', 'top', 'tags'])).toEqual(['top', 'quiet', 'mute']);
  expect(inViewActions(['mute', 'tags'])).toEqual([]);
});

test('a selection offers what any of its threads does, with counts', () => {
  // The sealed thread offers only `unseal` of the bulk actions, so `quiet` and `seal` count 2, not
  // 3.
  const counts = bulkActionCounts([known, { ...known, archived: true }, { ...unknown, sealed: true }]);
  const texts = counts.map(({ action, count }) => `${action} ${count}`);
  expect(texts).toEqual(expect.arrayContaining(['quiet 2', 'archive 1', 'unarchive 1', 'seal 2', 'unseal 1']));
  expect(texts.join()).not.toMatch(/rename|share|issue/);
});

test('a menu has a row for each group, a flat one three keys in each', () => {
  // Group 2 gets order 9 and the four entries of group 0 get 8 down to 5, so the input runs
  // backwards and the result must be sorted. Without headings, group 0 wraps after three keys;
  // with `sub` set, its four stay in one row.
  const entries = [2, 0, 0, 0, 0].map((group, at) => ({ group, order: 9 - at }));
  expect(arrangeMenuRows(entries).map((row) => row.map(({ order }) => order))).toEqual([[5, 6, 7], [8], [9]]);
  expect(arrangeMenuRows(entries.map((entry) => ({ ...entry, sub: 'x' }))).map((row) => row.length)).toEqual([4, 1]);
});
