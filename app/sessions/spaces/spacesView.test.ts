/*
 * Checks how a stored view is read back and how listSpaces hides and sorts. Storage is replaced by
 * a Map, so that each case can set the raw texts and look at what a save leaves behind.
 */
import { expect, test, vi } from 'vitest';
import type { SpaceChip } from './spaces';
import { type HideOption, listSpaces, readSpacesView, type SpaceSort, saveSpacesView } from './spacesView';

const storage = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => storage.get(key) ?? null,
  setItem: (key: string, text: string) => storage.set(key, text),
  removeItem: (key: string) => storage.delete(key),
});
const viewKey = 'mivora.chat.spacesView';
const emptyKey = 'mivora.chat.spacesHideEmpty';
const usual = { hide: [], sort: 'listed' };

// In the last case 'mail' is dropped because groups have no such option, and the rest takes the
// order of hideOptions. A part that does not fit falls back alone: the project's hide of 1 becomes
// an empty list while its sort stays 'name'.
test.each([
  ['nothing', {}, { group: usual, project: usual }],
  ['the older switch', { [emptyKey]: '1' }, { group: { hide: ['empty'], sort: 'listed' }, project: usual }],
  ['no JSON', { [viewKey]: '{' }, { group: usual, project: usual }],
  [
    'words that it does not know',
    { [viewKey]: '{"group":{"hide":["chosen","mail","empty"],"sort":"x"},"project":{"hide":1,"sort":"name"}}' },
    { group: { hide: ['empty', 'chosen'], sort: 'listed' }, project: { hide: [], sort: 'name' } },
  ],
])('a stored view with %s is completed with defaults', (_, stored, view) => {
  storage.clear();
  for (const [key, text] of Object.entries(stored)) storage.set(key, text);
  expect(readSpacesView()).toEqual(view);
  saveSpacesView(readSpacesView());
  // In these cases a filled group list includes 'empty', so its length tells whether the older key
  // must be set.
  expect(storage.get(emptyKey)).toBe(view.group.hide.length ? '1' : undefined);
});

const chip = (name: string, total: number, approval = 0, working = 0): SpaceChip => ({
  space: { id: name, kind: 'project', name },
  tally: { approval, working, waiting: 0, unread: 0, total },
});
/**
 * By 'most', c and d tie at 2 and keep their name order, giving acdb. By 'needs', c leads with its
 * approval, a follows with its working conversation, then d with a larger total than b.
 */
const chips = [chip('d', 2), chip('b', 0), chip('c', 2, 1), chip('a', 3, 0, 1)];

// Space b is touched, so it stays through each filter except 'chosen', although its counts are all
// 0.
test.each<[HideOption[], SpaceSort, string]>([
  [[], 'listed', 'dbca'],
  [[], 'name', 'abcd'],
  [[], 'most', 'acdb'],
  [[], 'needs', 'cadb'],
  [['empty'], 'listed', 'dbca'],
  [['needs'], 'listed', 'bc'],
  [['working', 'mail'], 'listed', 'b'],
  [['chosen'], 'listed', 'd'],
])('spaces without %j by %s', (hide, sort, names) => {
  const shown = listSpaces(
    chips,
    { hide, sort },
    {
      nameOf: ({ space }) => space.name,
      mailOf: () => 0,
      isChosen: ({ space }) => space.id === 'd',
      // Ticked a moment ago and unticked since.
      isTouched: ({ space }) => space.id === 'b',
    },
  );
  expect(shown.map(({ space }) => space.name).join('')).toBe(names);
});
