/*
 * Checks that `RowGroups` keeps the order of the rows and a row's group across calls on one
 * instance, which is where the groups are remembered.
 */
import { expect, test } from 'vitest';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { RowGroups } from './RowGroups';

const item = (at: number) => ({ kind: 'message', session: 's', message: { id: String(at) } }) as TimelineItem;
const range = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => item(from + at));

test('a row stays in its group while others come before, between and after it', () => {
  const groups = new RowGroups();
  const show = (items: TimelineItem[]) => {
    const sorted = [...groups.sort(items)];
    expect(sorted.flatMap(([, members]) => members)).toEqual(items);
    return new Map(sorted.flatMap(([group, members]) => members.map((one) => [one, group])));
  };
  const first = range(100, 120);
  const before = show(first);
  const [start, ...rest] = first;
  const after = show([...range(30, 100), start as TimelineItem, item(900), ...rest, ...range(120, 150)]);
  for (const one of first) expect(after.get(one)).toBe(before.get(one));
  // These 121 rows must take more than 12 groups, so added rows can't all pile into old ones. With
  // groups of eight there are 16: nine before, the three known ones and four after.
  expect(new Set(after.values()).size).toBeGreaterThan(120 / 10);
  // A row that has moved to the end joins the last group there.
  show([...rest, ...range(120, 150), start as TimelineItem]);
});
