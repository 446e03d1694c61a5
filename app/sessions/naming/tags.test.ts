/*
 * Pins down which typed texts become tags, and what is saved for a room.
 */
import { expect, test } from 'vitest';
import { normalizeTag, tagsToSave, threadTags } from './tags';

test.each([
  [' #tide  - tables ', 'tide_tables'],
  [':work:', 'work'],
  ['# work', 'work'],
  ['潮汐2', '潮汐2'],
  ['हिन्दी', 'हिन्दी'],
  ['c#', 'c#'],
  ['home_ada', null],
  ['a'.repeat(41), null],
  ['a.b', null],
  ['#', null],
])('“%s” is the tag %s', (typed, tag) => {
  expect(normalizeTag(typed)).toBe(tag);
});

test('a change touches a room’s own tags only, and skips rows that stay the same', () => {
  const room = { session: 'r', title: '', harness: 'matrix', tags: ['a', 'family'], chat_tags: ['a', 'b'] };
  // Without `a` the room's own tags are `b`; `c` is appended, and `b` is not doubled. `family` is
  // only in `tags`, which is not read for rooms.
  expect(tagsToSave(threadTags(room), { chat: { add: ['c', 'b'], remove: ['a'] } })?.tags).toEqual(['b', 'c']);
  expect(tagsToSave(threadTags(room), { chat: { add: ['a'], remove: ['family'] } })).toBeUndefined();
});
