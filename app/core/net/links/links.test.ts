/*
 * Checks which link texts lead to a thread, which may become links at all, and how a thread id is
 * written into a path.
 */
import { expect, test } from 'vitest';
import { isLinkLike, parseThreadLink, threadPath } from './threadLinks';

// Rows fail for different reasons: `%20` decodes to a space, `%zz` can't be decoded, and 201
// characters exceed the limit of 200.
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
