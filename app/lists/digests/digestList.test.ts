/*
 * Checks how `withEarlier` merges an answer into a list, and when it leaves no place to ask from.
 */
import { expect, test } from 'vitest';
import type { Digest } from '~/core/api/server/alerts';
import { withEarlier } from './digestList';

const digests = (first: number, count: number): Digest[] =>
  Array.from({ length: count }, (_, index) => ({ id: 'daily', n: first - index, title: '', changed_at: 0 }));

/**
 * Holds the numbers 100 down to 41. An answer from 43 on repeats three of them and adds 57, which
 * makes 117.
 */
const page = digests(100, 60);

test.each([
  ['a full answer may not be the last', digests(40, 60), 120, -19],
  ['a short one is', digests(40, 3), 63, undefined],
  ['what is listed already isn’t repeated', digests(43, 60), 117, -16],
  ['a server that sends the same again isn’t asked any more', page, 60, undefined],
])('%s', (_, answer, count, before) => {
  const list = withEarlier({ digests: page }, answer);
  expect(list.digests.length).toBe(count);
  expect(list.before).toBe(before);
});
