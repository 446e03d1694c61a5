import { expect, test } from 'vitest';
import { findPathWords, resolveDocPath } from './pathWords';

test.each([
  ['See src/app.ts:12:3, then ~/notes/plan.md.', ['src/app.ts:12:3', '~/notes/plan.md']],
  ['_docs/read_me.txt_, __~/home.org__ and _/parts/key.ts', ['docs/read_me.txt', '~/home.org', '_/parts/key.ts']],
  ['(main.c#L4-L9) "a b.md" [x/y]', ['main.c#L4-L9', 'x/y']],
  ['ana@host.name v1.2 1/2 and/ // a.ts 3.14 etc.', []],
  ['me@home/notes.md übung/größe.txt план/часть', ['me@home/notes.md', 'übung/größe.txt', 'план/часть']],
])('the path words of %j', (text, words) => {
  const found = findPathWords(text);
  expect(found.map(({ word }) => word)).toEqual(words);
  for (const { at, word } of found) expect(text.slice(at, at + word.length)).toBe(word);
});

test.each([
  ['notes/../plan.md', '/srv/app/', '/srv/app/plan.md'],
  ['../up.md', '/srv/app', '/srv/up.md'],
  ['~/plan.md', '', '~/plan.md'],
  ['plan.md', '', null],
])('the document %s seen from %j is %j', (path, folder, place) => expect(resolveDocPath(path, folder)).toBe(place));
