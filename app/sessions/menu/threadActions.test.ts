import { expect, test } from 'vitest';
import { arrangeMenuRows } from '~/shell/nav/menu/ChatMenuGrid';
import {
  bulkActionCounts,
  type MenuPlace,
  splitInViewActions,
  type ThreadFacts,
  threadActionList,
} from './threadActions';

const known = { top: false, unread: false, canMute: true };
const listed = 'top mark-unread share rename tags move speech quiet mute remind issue seal';

test.each<[string, ThreadFacts, MenuPlace, string]>([
  ['a live thread', { ...known, live: true }, {}, `${listed} exit-archive`],
  ['a live one that is archived', { ...known, live: true, archived: true }, {}, `${listed} exit unarchive`],
  ['without muting', { ...known, canMute: false }, {}, `${listed.replace(' mute', '')} archive`],
  ['a waiting move', { ...known, movePending: true }, {}, `${listed.replace('move', 'move cancel-move')} archive`],
  [
    'a quick chat',
    { ...known, quick: true, live: true, movePending: true },
    {},
    'top mark-unread handoff share rename tags speech quiet mute remind issue seal archive',
  ],
  ['a chat on the phone', { ...known, live: true, local: true }, {}, listed.replace(' move', '')],
  ['a sealed one', { ...known, sealed: true, quick: true }, { heardAction: 'mark-heard', bubble: true }, 'unseal'],
  [
    'on its own page',
    { top: false, live: true, canMute: true },
    { onThreadPage: true, heardAction: 'mark-heard' },
    'top link rename tags move speech mark-heard quiet mute remind issue seal exit-archive',
  ],
  [
    'a chat with people on its own page',
    { ...known, unread: true },
    { onThreadPage: true, isRoom: true, bubble: true, canRename: false },
    'bubble top mark-read share tags move speech quiet mute remind issue seal archive',
  ],
  ['nothing known', {}, {}, 'share rename tags move speech quiet remind issue seal archive'],
])('%s offers its actions in order', (_, facts, place, actions) => {
  expect(threadActionList(facts, place).join(' ')).toBe(actions);
});

test('list visibility actions are grouped, unless there is only one', () => {
  expect(splitInViewActions(['top', 'tags', 'speech', 'mute', 'quiet'])).toEqual({
    menu: ['tags', 'speech', 'inview'],
    inView: ['top', 'mute', 'quiet'],
  });
  expect(splitInViewActions(['tags', 'top', 'mute']).menu).toEqual(['tags', 'inview']);
  expect(splitInViewActions(['tags', 'mute'])).toEqual({ menu: ['tags', 'mute'], inView: [] });
});

test('bulk actions are the union of the threads’ actions, with counts', () => {
  const counts = bulkActionCounts([known, { ...known, archived: true }, { sealed: true }]);
  expect(counts.map(({ action, count }) => `${action} ${count}`).slice(-4)).toEqual([
    'seal 2',
    'unseal 1',
    'archive 1',
    'unarchive 1',
  ]);
});

test('a menu has a row for each group, a flat one three keys in each', () => {
  const entries = [2, 0, 0, 0, 0].map((group, at) => ({ group, order: 9 - at }));
  expect(arrangeMenuRows(entries).map((row) => row.map(({ order }) => order))).toEqual([[5, 6, 7], [8], [9]]);
  expect(arrangeMenuRows(entries.map((entry) => ({ ...entry, sub: 'x' }))).map((row) => row.length)).toEqual([4, 1]);
});
