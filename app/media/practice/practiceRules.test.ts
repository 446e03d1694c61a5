/*
 * Runs the rules behind the practice lists against one small catalogue: filters, sorting,
 * grouping, removal, row texts, headings, the style tree and chips. The catalogue goes through its
 * schema first, so the rules get parsed items although the literals leave many fields out. The
 * tests share it, so a changed item can shift the expected strings of several of them.
 */
import * as v from 'valibot';
import { describe, expect, test } from 'vitest';
import { practiceCatalog } from '~/core/api/media/practice';
import { translate, translateRich } from '~/i18n/runtime';
import { firstInitials, lengthText, removalOf } from './practiceItems';
import { type Grouping, groupPractices, listedPractices, sortPractices } from './views/allViewRules';
import { bodyHeadings, commonestChips, savedText, shownStyles, styleRows, teacherHeadings } from './views/headings';
import { buildStyleTree } from './views/styleTree';

const t = Object.assign(translate, { rich: translateRich });
/**
 * Item a belongs to the feed still.xml, e has no feed, and empty.xml has no episode. The length of
 * a is given as text only, and e has none.
 */
const catalog = v.parse(practiceCatalog, {
  items: [
    { id: 'a', source: 'podcast', show: 'Still', duration: '3725', style: 'Qigong', plays: 2, last_played: 5 },
    { id: 'b', source: 'youtube', teacher: ' Liv ', duration_s: 1_800, style_path: ['Yoga'], body: ['Toes', 'Hips'] },
    {
      id: 'c',
      source: 'file',
      teacher: 'Liv',
      duration_s: 2_100,
      style_path: ['Yoga', 'Flow', 'Slow'],
      folders: ['Am', 'Pm'],
    },
    {
      id: 'd',
      source: 'made',
      duration_s: 599,
      style_path: ['Yoga', 'Yin'],
      folders: ['Pm'],
      body: ['Neck'],
      plays: 1,
      last_played: 9,
    },
    { id: 'e', source: 'podcast', show: 'Gone' },
  ],
  feeds: [{ url: 'still.xml', title: 'Still' }, { url: 'empty.xml' }],
  styles: [{ name: 'Sleep' }, { name: 'Yoga', children: [{ name: 'Yin' }, { name: 'Flow' }] }],
});
const { items, styles } = catalog;
/**
 * Joins the ids in order, so one string checks both which rows are there and how they are sorted.
 */
const ids = (rows: { id: unknown }[]) => rows.map(({ id }) => id).join(' ');

describe('the all view', () => {
  // The feed without episodes adds a row of its own to the full list, with its address as the id,
  // but not to the unplayed one. Recent goes by last_played, 9 before 5, and most by plays, 2
  // before 1.
  test.each([
    ['all', 'a b c d e empty.xml'],
    ['recent', 'd a'],
    ['most', 'a d'],
    ['unplayed', 'b c e'],
  ] as const)('lists %s', (filter, expected) => expect(ids(listedPractices(catalog, filter))).toBe(expected));

  // A length given only as text counts as unknown here, so a stays behind b, c and d both ways.
  test('unknown lengths come last in both directions', () => {
    expect([ids(sortPractices(items, 'short')), ids(sortPractices(items, 'long'))]).toEqual(['d b c a e', 'c b d a e']);
  });

  // A practice in two folders is listed under both, as c is, and the style drill does not narrow
  // the folder groups. Drilled into Yoga, c falls under Flow, which leads deeper because of Slow,
  // and b, whose path ends at Yoga, goes to the general group.
  test.each<[Grouping, string[], string[]]>([
    ['source', [], ['Written by the agent: d', 'YouTube: b', 'Folder: c', 'Podcasts: a e']],
    ['length', [], ['Under 10 min: d', '30 min or more: b c', 'Length not known yet: a e']],
    ['folder', ['Yoga'], ['Pm: c d', 'Am: c', 'No folder: a b e']],
    ['style', [], ['Yoga ›: b c d', 'Qigong: a', 'Not known yet: e']],
    ['style', ['Yoga'], ['Yin: d', 'Flow ›: c', 'Yoga, general: b']],
  ])('groups by %s, with the drill path %j', (grouping, drill, expected) => {
    const groups = groupPractices(t, items, { grouping, drill, tree: styles });
    expect(groups.map(({ name, deeper, practices }) => `${name}${deeper ? ' ›' : ''}: ${ids(practices)}`)).toEqual(
      expected,
    );
  });

  test('an episode is removed with its feed; a file and an episode without a feed can’t be removed', () => {
    const removed = listedPractices(catalog, 'all').map((item) => removalOf(t, catalog, item).id);
    expect(removed).toEqual(['still.xml', 'b', undefined, 'd', undefined, 'empty.xml']);
  });

  // The text 3725 is read as seconds: 3600 + 120 + 5 gives 1:02:05. For the initials, "10" holds
  // no letter and is skipped, the bracket before "é" is passed over, and "now" comes too late.
  test('rows have lengths and initials', () => {
    expect(items.map(lengthText)).toEqual(['1:02:05', '30:00', '35:00', '9:59', '']);
    expect(firstInitials('10 – (énergie)-boost now')).toBe('ÉB');
  });
});

describe('the other views', () => {
  // The names of b and c differ only in spaces, so their 1800 and 2100 seconds add up to 3900, or
  // 1 h 5 min.
  test('teachers count by their trimmed name', () => {
    expect(teacherHeadings(items).map((teacher) => `${teacher.name}: ${savedText(t, teacher)}`)).toEqual([
      'Liv: 2 saved · 1 h 5 min',
    ]);
  });

  // A style counts the practices below it too, so Yoga has b, c and d. Unfolded styles are named
  // by their path as JSON. A query shows the way down to its match without unfolding, and Sleep
  // gets no row as it has no practices.
  test.each([
    ['', [], ['Yoga 3', 'Qigong 1']],
    ['', ['["Yoga"]'], ['Yoga 3', 'Yin 1', 'Flow 1', 'Qigong 1']],
    ['slow', [], ['Yoga 3', 'Flow 1', 'Slow 1']],
  ])('the style tree for "%s" with %j unfolded', (query, unfolded, expected) => {
    const top = shownStyles(buildStyleTree(styles, items), query, 'tree');
    const rows = styleRows(top, { query, sort: 'tree', unfolded });
    expect(rows.map(({ group }) => `${group.name} ${group.practices.length}`)).toEqual(expected);
  });

  test('body areas run from head to toe, with unlisted ones last', () => {
    expect(bodyHeadings(items, ['Neck', 'Hips'], 'tree').map(({ name }) => name)).toEqual(['Neck', 'Hips', 'Toes']);
  });

  // Guided is left out although it occurs twice, and so is the empty value.
  test('chips count the commonest values', () => {
    expect(commonestChips(['Yin', 'Guided', '', 'Sleep', 'Guided', 'Sleep'])).toEqual(['Sleep 2', 'Yin 1']);
  });
});
