/*
 * Checks how the store of offline videos downloads, lists, reads and deletes copies. Each test
 * builds a fresh store on a fake database and a stubbed `fetch`, so no state passes from one to
 * the next.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { openOfflineVideoDb } from '~/core/cache/offlineVideoDb';
import { errorText } from '~/core/model/apiError';
import { OfflineVideoStore } from './offlineVideos';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function storeWith(db: object | undefined, response: Response) {
  // Without `storage`, the request for lasting storage is skipped.
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('fetch', async () => response);
  return new OfflineVideoStore((async () => db) as typeof openOfflineVideoDb);
}

const yin = { id: 'a', title: 'Yin', server: '' };
const signInPage = new Response('<p>Welcome', { headers: { 'Content-Type': 'text/html' } });

test.each([
  ['a refused download', new Response('', { status: 404 }), 'download failed (404)'],
  ['a web page', signInPage, 'could not be understood'],
  ['a missing database', new Response('film'), 'no room to save it on this device'],
])('%s fails and leaves the video unsaved', async (_case, response, message) => {
  // The first two cases fail before the database is opened. In the third, nothing is written and
  // no earlier copy is found, which counts as no room.
  const store = storeWith(undefined, response);
  await expect(store.saveOfflineVideo(yin, '/a')).rejects.toThrow(message);
  expect(store.state.get()).toEqual({ saved: new Map(), saving: new Map() });
});

test('a download reports its progress, and a copy that can’t be deleted stays listed', async () => {
  const db = { put: async () => 'a', delete: () => Promise.reject(new Error('locked')) };
  const store = storeWith(db, new Response('film', { headers: { 'Content-Length': '4' } }));
  const progress: unknown[] = [];
  store.state.subscribe(() => progress.push(...store.state.get().saving.values()));
  await store.saveOfflineVideo(yin, '/a');
  // Undefined before the response, 0 once the length of 4 is known, then 4 / 4 = 1. The last
  // change empties `saving` and adds nothing.
  expect(progress).toEqual([undefined, 0, 1]);

  await expect(store.removeOfflineVideo('a')).rejects.toThrow('locked');
  expect(store.state.get().saved.get('a')).toMatchObject({ title: 'Yin', size: 4 });
});

test('a download may take long, but fails once it has stood still for a minute', async () => {
  const store = storeWith(undefined, new Response());
  vi.useFakeTimers();
  const start = (body: ReadableStreamDefaultController) => {
    // The stream is never closed, so only the time limit can end this download.
    for (const seconds of [0, 50, 100]) setTimeout(() => body.enqueue(new Uint8Array(8)), seconds * 1_000);
  };
  vi.stubGlobal('fetch', async () => new Response(new ReadableStream({ start })));
  const outcome = vi.fn();
  void store.saveOfflineVideo(yin, 'https://films.example/a').catch((error) => outcome(errorText(error)));
  // The last bytes come at 100 s, so a minute's standstill ends at 160 s. The earlier gaps of 50 s
  // stay below the limit.
  await vi.advanceTimersByTimeAsync(159_000);
  expect(outcome).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1_000);
  expect(outcome).toHaveBeenCalledWith('Could not reach https://films.example');
});

test('a copy of another server’s practice is neither listed nor played', async () => {
  // The position serves as the id, so `get` can look a video up by index. An entry without a
  // server counts as in view.
  const videos = [undefined, '', 'https://boat.test'].map((server, id) => ({ id, server, blob: new Blob() }));
  const store = storeWith(
    { getAll: async () => videos, get: async (_: string, id: number) => videos[id] },
    new Response(),
  );
  expect((await store.listOfflineVideos()).map(({ id }) => id)).toEqual([0, 1]);
  // `map` calls the method detached from `store`, which works because it is an arrow function
  // property.
  expect(await Promise.all([0, 1, 2].map(store.readOfflineVideo))).toEqual([
    expect.any(Blob),
    expect.any(Blob),
    undefined,
  ]);
});
