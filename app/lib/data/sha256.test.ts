import { expect, test } from 'vitest';
import { computeSha256, sha256 } from './sha256';

test('the built-in digest is the one of the platform, around the ends of a block', async () => {
  for (const length of [0, 3, 55, 56, 64, 119, 1_000]) {
    const text = 'ü'.repeat(length >> 1) + 'a'.repeat(length % 2);
    expect(computeSha256(new TextEncoder().encode(text))).toEqual(await sha256(text));
  }
});
