/*
 * Checks how search terms are matched in a text, and how recent finds and the search draft are
 * stored. Finds outlive a test in storage, so they are cleared before each one.
 */
import { beforeEach, expect, test } from 'vitest';
import { writeStored } from '~/lib/storage';
import { matchRanges } from './matchWords';
import { addRecentFind, clearRecentFinds, readRecentFinds, readSearchDraft, saveSearchDraft } from './recentSearches';

// Ranges are compared as slices of the original text, so they must fit its accents and emoji, not
// the folded copy. In "the tide tables", "tide t" covers 4 to 10 and "tables" 9 to 15, which merge
// into 4 to 15.
test.each<[string, string[], string[]]>([
  ['Café, CAFE, cafe\u0301!', ['cafe'], ['Café', 'CAFE', 'cafe\u0301']],
  ['the tide tables', ['tables', 'tide t'], ['tide tables']],
  ['🌊 İstanbul', ['"istanbul"'], ['İstanbul']],
  ['ΟΔΟΣ', ['ΟΔΟΣ'], ['ΟΔΟΣ']],
  ['a + b', ['+', ' ', ''], ['+']],
])('matches in %j', (text, terms, expected) => {
  expect(matchRanges(text, terms).map((range) => text.slice(...range))).toEqual(expected);
});

beforeEach(clearRecentFinds);

// Each entry to add is a query with an optional previous one. A blank query stores nothing, and
// eight entries are kept.
test.each<[string, [string, string?][], string[]]>([
  ['another case replaces the entry', [['tide'], ['chart'], [' TIDE ']], ['TIDE', 'chart']],
  ['typing on replaces the beginning', [['gau'], ['gauge', 'gau']], ['gauge']],
  ['deleting replaces the longer one', [['gauge'], ['gau', 'gauge']], ['gau']],
  ['an unrelated previous query stays', [['tide'], ['gauge', 'tide'], ['  ']], ['gauge', 'tide']],
  ['the ninth drops the oldest', [...'123456789'].map((query) => [query]), [...'98765432']],
])('recent finds: %s', (_, added, expected) => {
  for (const [query, previous] of added) addRecentFind(query, previous);
  expect(readRecentFinds()).toEqual(expected);
});

test('stored entries that are no queries are dropped, and a blank draft is not kept', () => {
  writeStored('mivora.chat.recentFinds', '[1, " ", "tide"]');
  expect(readRecentFinds()).toEqual(['tide']);
  saveSearchDraft(' tide');
  expect(readSearchDraft()).toBe(' tide');
  saveSearchDraft('  ');
  expect(readSearchDraft()).toBe('');
});
