/*
 * Feeds malformed server rows through the list schema and checks that the damage stays local: a
 * bad value costs at most its own field, and the other rows survive.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { keepRows } from '~/core/sessions/rows/rowStore';
import { sessionRows } from './sessionRow';

test('a field named like an Object property does not break the list', () => {
  // Schemas are looked up in a Map, so `constructor` finds none; a plain object would yield an
  // inherited function.
  const rows = JSON.parse('[{"session":"a","title":"A","constructor":1},{"session":"b","title":"B","live":"yes"}]');
  expect(v.parse(sessionRows, rows).map(({ session, live }) => [session, live])).toEqual([
    ['a', undefined],
    ['b', undefined],
  ]);
});

test('an odd value inside a field takes only itself away', () => {
  const row = {
    issue: { state: 'open', opened: 'today', forge: { repo: 'me/app', number: 7, pr: { ci: 'red' } } },
    changes: { files: 2, at: 'now' },
    quiet: { at: 5 },
  };
  expect(v.parse(sessionRows, [{ session: 'a', title: 'A', ...row }])[0]).toMatchObject({
    issue: { state: 'open', forge: { repo: 'me/app', number: 7 } },
    changes: { files: 2 },
    quiet: { until: null, at: 5 },
  });
});

test('unknown fields are dropped, so deep nesting cannot overflow the stack', () => {
  const deep = `${'['.repeat(20_000)}${']'.repeat(20_000)}`;
  const json = `[{"session":"a","title":"A","extra":${deep},"link":${deep},"recap":{"text":"r","extra":${deep}}}]`;
  const listed = () => keepRows(v.parse(sessionRows, JSON.parse(json)));
  const [first] = listed();
  // `link` matters only by its presence, so the nested array becomes `true`.
  expect(first).toEqual({ session: 'a', title: 'A', link: true, recap: { text: 'r' } });
  // Each call parses new objects, so identity shows that `keepRows` matched the equal row and
  // returned the earlier one.
  expect(listed()[0]).toBe(first);
});
