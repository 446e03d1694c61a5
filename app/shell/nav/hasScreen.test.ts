/*
 * Checks that hasScreen judges by path alone, except that /project gains a screen once its query
 * has a name.
 */
import { expect, test } from 'vitest';
import { hasScreen } from './hasScreen';

test.each([
  ['/docs?project=harbour', false],
  ['/doc?path=a.md', true],
  ['/digests/3', false],
  ['/people/review', false],
  ['/people/ann', true],
  ['/project', false],
  ['/project?name=harbour', true],
  ['/settings#speech-default', true],
])('%s has a screen: %s', (address, expected) => {
  expect(hasScreen(address)).toBe(expected);
});
