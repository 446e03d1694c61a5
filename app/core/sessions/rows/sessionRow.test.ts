/*
 * Checks that `sessionRows` copes with odd rows from a server, and that parsing the same answer
 * twice still yields one row object.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { keepRows } from './rowStore';
import { sessionRows } from './sessionRow';

// A value of the wrong type, such as "yes" for `live`, loses only its field, not the row.
test('a field named like an Object property does not break the list', () => {
  const rows = JSON.parse('[{"session":"a","title":"A","constructor":1},{"session":"b","title":"B","live":"yes"}]');
  expect(v.parse(sessionRows, rows).map(({ session, live }) => [session, live])).toEqual([
    ['a', undefined],
    ['b', undefined],
  ]);
});

test('unknown fields are dropped, so deep nesting cannot overflow the stack', () => {
  const deep = `${'['.repeat(20_000)}${']'.repeat(20_000)}`;
  const json = `[{"session":"a","title":"A","extra":${deep},"link":${deep},"recap":{"text":"r","extra":${deep}}}]`;
  const listed = () => keepRows(v.parse(sessionRows, JSON.parse(json)));
  const [first] = listed();
  expect(first).toEqual({ session: 'a', title: 'A', link: true, recap: { text: 'r' } });
  // The second parse builds new objects; `keepRows` finds them equal and returns the stored row.
  expect(listed()[0]).toBe(first);
});
