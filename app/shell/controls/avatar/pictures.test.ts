/*
 * Tests `PictureCache` with room for one unused picture, using Node's `resolveObjectURL` to see
 * whether a URL was revoked.
 */
import { resolveObjectURL } from 'node:buffer';
import { expect, test, vi } from 'vitest';
import { PictureCache } from './pictures';

test('only the longest unused pictures are revoked, never one that still shows', async () => {
  const cache = new PictureCache(1);
  const fetchPicture = vi.fn(async () => new Blob(['x'], { type: 'image/png' }));
  // Each call adds one user of the key; `leave` aborts its signal, which releases that user.
  const show = async (key: string) => {
    const left = new AbortController();
    return { url: (await cache.hold(key, fetchPicture, left.signal)) ?? '', leave: () => left.abort() };
  };
  const [ann, annAgain, bo, cy] = [await show('ann'), await show('ann'), await show('bo'), await show('cy')];
  // Ann still has a second user. Bo becomes unused, then cy makes two, so bo, the longest unused,
  // is revoked.
  for (const avatar of [ann, bo, cy]) avatar.leave();
  await expect.poll(() => [ann, bo, cy].map(({ url }) => !!resolveObjectURL(url))).toEqual([true, false, true]);

  // Shown again, a picture no longer counts as unused.
  expect((await show('cy')).url).toBe(cy.url);
  // Cy is in use again, so ann is the only unused picture and stays.
  annAgain.leave();
  expect(fetchPicture).toHaveBeenCalledTimes(3);
  expect((await show('bo')).url).not.toBe(bo.url);
  expect([ann, cy].map(({ url }) => !!resolveObjectURL(url))).toEqual([true, true]);
});
