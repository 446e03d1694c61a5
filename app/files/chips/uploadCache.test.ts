/*
 * Tests the caches of thumbnails and video links against mocked requests. The caches are module
 * state, so the module is imported afresh before each test, while the two request mocks are shared
 * by the whole file.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const fetchUpload = vi.fn();
const fetchUploadLink = vi.fn();
const server = 'https://home.test';
let cache: typeof import('./uploadCache');

beforeEach(async () => {
  // The order matters: `doMock` isn't hoisted and affects just the imports that come after it.
  vi.resetModules();
  vi.doMock('~/core/api/files/uploads', () => ({ fetchUpload, fetchUploadLink }));
  cache = await import('./uploadCache');
  return () => void vi.restoreAllMocks();
});

test('a thumbnail is fetched once per server, again after a failure, and revoked when the 61st arrives', async () => {
  const { pictureThumbnail } = cache;
  const revoke = vi.spyOn(URL, 'revokeObjectURL');
  // The single rejection is used up first, then the lasting value applies.
  fetchUpload.mockResolvedValue(new Blob([], { type: 'image/png' })).mockRejectedValueOnce(new Error());
  await expect(pictureThumbnail('/a.png', server)).rejects.toThrow();
  const first = await pictureThumbnail('/a.png', server);
  expect(await pictureThumbnail('/a.png', server)).toBe(first);
  expect(await pictureThumbnail('/a.png', 'https://other.test')).not.toBe(first);

  // `/a.png` on two servers makes two entries and 3 to 60 add 58, which is exactly the 60 that are
  // kept. The next one pushes out the oldest, `first`.
  for (let count = 3; count <= 60; count += 1) await pictureThumbnail(`/${count}.png`, server);
  expect(revoke).not.toHaveBeenCalled();
  await pictureThumbnail('/61.png', server);
  expect(revoke.mock.calls).toEqual([[first]]);
});

test('a picture that this device has uploaded isn’t fetched, unless browsers can’t show its type', async () => {
  const { keepPicture, pictureThumbnail } = cache;
  // Drops calls recorded earlier, which would otherwise show up among the fetched paths below.
  fetchUpload.mockReset().mockResolvedValue(new Blob([], { type: 'image/png' }));
  keepPicture('/sent.png', server, new File(['x'], 'sent.png', { type: 'image/png' }));
  keepPicture('/odd.heic', server, new File(['x'], 'odd.heic', { type: 'image/heic' }));
  expect(await Promise.all(['/sent.png', '/odd.heic'].map((path) => pictureThumbnail(path, server)))).toEqual([
    expect.stringMatching('^blob:'),
    expect.stringMatching('^blob:'),
  ]);
  expect(fetchUpload.mock.calls.map(([path]) => path)).toEqual(['/odd.heic']);
});

test('a video link is kept for four hours', async () => {
  fetchUploadLink.mockResolvedValueOnce('old').mockResolvedValueOnce('new');
  const linkAt = (ms: number) => {
    vi.spyOn(Date, 'now').mockReturnValue(ms);
    return cache.videoLinkFor('/a.mp4', server);
  };
  // Four hours are 14,400,000 ms and the age must be less than that, so the link is renewed at
  // exactly that age.
  expect([await linkAt(0), await linkAt(14_399_999), await linkAt(14_400_000)]).toEqual(['old', 'old', 'new']);
});
