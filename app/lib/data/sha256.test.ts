/*
 * Compares both digests of the same text.
 */
import { expect, test } from 'vitest';
import { computeSha256, sha256 } from './sha256';

test('the fallback digest matches the platform’s around block boundaries', async () => {
  // Each "ü" takes two bytes, so `length` counts bytes: 55 still pad to one block, 56 need two.
  for (const length of [0, 3, 55, 56, 64, 119, 1_000]) {
    const text = 'ü'.repeat(length >> 1) + 'a'.repeat(length % 2);
    expect(computeSha256(new TextEncoder().encode(text))).toEqual(await sha256(text));
  }
});
