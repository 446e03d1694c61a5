/*
 * Pins down which words of a text count as file paths and which addresses count as links. Tables
 * pair each input with its expected result, and both refusals and malformed input appear as rows
 * beside the accepted forms.
 */
import { expect, test } from 'vitest';
import '~/core/net/testCore';
import { findPathWords, resolveDocPath } from './pathWords';
import { isLinkLike, parseThreadLink, threadPath } from './threadLinks';

test.each([
  ['See src/app.ts:12:3, then ~/notes/plan.md.', ['src/app.ts:12:3', '~/notes/plan.md']],
  ['_docs/read_me.txt_ and __~/home.org__', ['docs/read_me.txt', '~/home.org']],
  ['(main.c#L4-L9) "a b.md" [x/y]', ['main.c#L4-L9', 'x/y']],
  ['ana@host.name v1.2 1/2 and/ // a.ts 3.14 etc.', []],
  ['me@home/notes.md übung/größe.txt план/часть', ['me@home/notes.md', 'übung/größe.txt', 'план/часть']],
])('the path words of %j', (text, words) => {
  const found = findPathWords(text);
  expect(found.map(({ word }) => word)).toEqual(words);
  // `at` has to index the original text, even where marks around a word were dropped:
  // `docs/read_me.txt` starts at 1, after the underscore.
  for (const { at, word } of found) expect(text.slice(at, at + word.length)).toBe(word);
});

test.each([
  ['notes/../plan.md', '/srv/app/', '/srv/app/plan.md'],
  ['../up.md', '/srv/app', '/srv/up.md'],
  ['~/plan.md', '', '~/plan.md'],
  ['plan.md', '', null],
])('the document %s seen from %j is %j', (path, folder, place) => expect(resolveDocPath(path, folder)).toBe(place));

// The id is decoded before it is matched, so `a%3Ab` passes as `a:b` while `a%20b` fails on its
// space. `%zz` makes the decoding throw, and 201 letters exceed the limit of 200.
test.each([
  ['mivora://t/a%3Ab', 'a:b'],
  ['https://home.test/app/t/abc/', 'abc'],
  ['https://home.test/app/t/abc/more', undefined],
  ['https://home.test/t/abc', undefined],
  ['mivora://t/a%20b', undefined],
  ['mivora://t/%zz', undefined],
  [`mivora://t/${'a'.repeat(201)}`, undefined],
  ['t/abc', undefined],
])('the link %s leads to the thread %s', (link, thread) => expect(parseThreadLink(link)).toBe(thread));

test('only addresses that may open become links', () => {
  const targets = ['HTTPS://a.test', 'mailto:a@b.test', 'mivora://t/a', 'javascript:alert(1)', 'mivora://x/a', 'a.md'];
  expect(targets.filter(isLinkLike)).toEqual(targets.slice(0, 3));
});

test('a malformed thread id still yields a path, so one bad row cannot break the list', () => {
  expect([threadPath('a/b'), threadPath('a\ud800')]).toEqual(['/t/a%2Fb', '/t/a%EF%BF%BD']);
});
