/*
 * Checks that a key every object inherits, `constructor`, breaks no row, and that a `live` that is
 * no boolean is dropped.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { sessionRows } from './sessionRow';

test('a field that every object has by itself breaks no list', () => {
  const rows = JSON.parse('[{"session":"a","title":"A","constructor":1},{"session":"b","title":"B","live":"yes"}]');
  expect(v.parse(sessionRows, rows).map(({ session, live }) => [session, live])).toEqual([
    ['a', undefined],
    ['b', undefined],
  ]);
});
