/*
 * Checks the rules for which entries a list shows, how it sorts them and how it words a file's
 * age.
 */
import { expect, test } from 'vitest';
import type { ListedEntry } from '~/organiser/agenda/orgLists';
import { defaultOrgConfig } from '~/organiser/note/orgConfig';
import { fileAge, shownItems, sortedItems, sortsFor } from './viewRules';

/**
 * A plain heading in the inbox unless `fields` say otherwise; `at: undefined` makes it a file.
 */
const entry = (title: string, fields: Partial<ListedEntry> = {}): ListedEntry => ({
  path: 'inbox.org',
  at: 1,
  title,
  state: '',
  date: '',
  time: '',
  priority: '',
  overdue: false,
  draft: false,
  session: '',
  server: '',
  ...fields,
});
const titles = (items: ListedEntry[]) => items.map(({ title }) => title).join(' ');

test('Show hides what is done, waiting or plain, and nothing else', () => {
  // The done entry lies in someday.org on purpose: its state decides before its file does, so
  // "waiting" must not bring it in.
  const items = [
    entry('next', { state: 'NEXT' }),
    entry('done', { state: 'DONE', path: 'someday.org' }),
    entry('waiting', { state: 'WAITING' }),
    entry('someday', { state: 'TODO', path: 'someday.org' }),
    entry('plain'),
    entry('file', { at: undefined }),
  ];
  const shown = (...show: Parameters<typeof shownItems>[1]) => titles(shownItems(items, show, defaultOrgConfig));
  expect(shown()).toBe('next file');
  expect(shown('done')).toBe('next done file');
  expect(shown('waiting')).toBe('next waiting someday file');
  expect(shown('plain')).toBe('next plain file');
  // In a list of someday.org alone, the file no longer makes an entry waiting, or the whole list
  // would be hidden.
  const somedayOnly = items.filter(({ path }) => path === 'someday.org');
  expect(titles(shownItems(somedayOnly, [], defaultOrgConfig))).toBe('someday');
});

test('a sort puts what it has nothing to go by last, and is offered only where it has something', () => {
  const items = [
    entry('b', { date: '2026-03-05', time: '09:00', mtime: 5 }),
    entry('c'),
    entry('a', { date: '2026-03-05', mtime: 9 }),
  ];
  // No entry has a priority, so that sort is missing.
  expect(sortsFor(items)).toEqual(['file', 'date', 'title', 'changed']);
  // By date, "a" has no time and its text is the shorter, so it precedes "b" at 09:00; "c" has no
  // date and goes last.
  expect((['file', 'date', 'title', 'changed'] as const).map((sort) => titles(sortedItems(items, sort)))).toEqual([
    'b c a',
    'a b c',
    'a b c',
    'a b c',
  ]);
});

// 100 minutes are 1.67 hours and round to 2; 30 hours are 1.25 days and round to 1.
test.each([
  [10, 'org.agoMinutes', 1],
  [59 * 60, 'org.agoMinutes', 59],
  [100 * 60, 'org.agoHours', 2],
  [30 * 3_600, 'org.agoDays', 1],
])('a file that changed %d s ago', (age, key, count) => {
  expect(fileAge(1_000_000 - age, 1_000_000)).toEqual([key, { count }]);
});
