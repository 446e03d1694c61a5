/*
 * Checks the expected effect of commands, the store's handling of late or failed answers, and the
 * helpers for links and chapters. The store gets fake server calls through its dependencies, and
 * fake timers decide which answer comes first. The tests share one started store, so the server it
 * holds carries over from one test to the next.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { OrgListenState } from '~/core/api/organiser/org';
import { createStore } from '~/lib/store';
import { idleOrgListen, type OrgListenAction, OrgListenStore, orgListenReducer } from './OrgListenStore';
import { chapterAt, listenLink } from './useListenPlayer';

afterEach(() => void vi.useRealTimers());

const desk = 'https://desk.test';
const boat = 'https://boat.test';
/**
 * Second 10 of 90, the base that each row below changes.
 */
const playing = { ...idleOrgListen, state: 'playing', pos_ms: 10_000, dur_ms: 90_000 };

// Seeking to 100 s stops 500 ms before the end, at 89,500. Skipping back 30 s from 10 s would give
// -20 s and is clamped to 0. Volume 145 + 10 is cut to 150, and toggling an ended reading starts
// it from 0.
test.each<[Partial<OrgListenState>, OrgListenAction, number | undefined, Partial<OrgListenState>]>([
  [{}, 'seek', 100, { pos_ms: 89_500 }],
  [{}, 'skip', -30, { pos_ms: 0 }],
  [{}, 'speed+', undefined, { speed: 1.1 }],
  [{ speed: 0.5 }, 'speed-', undefined, { speed: 0.5 }],
  [{ volume: 145 }, 'vol+', undefined, { volume: 150 }],
  [{ state: 'ended' }, 'toggle', undefined, { state: 'playing', pos_ms: 0 }],
])('from %o, %s %s is expected to give %o', (before, action, arg, after) => {
  expect(orgListenReducer({ ...playing, ...before }, action, arg)).toMatchObject(after);
});

const provider = () => desk;
/**
 * Outlives the stores made from it, as the remembered server outlives a reload.
 */
const started = createStore('');
/**
 * Takes late failures. The store calls begin for speed and volume commands only.
 */
const tellLate = vi.fn();
const begin = vi.fn(() => tellLate);

test('a reading is followed and steered on its own server until it ends there', async () => {
  vi.useFakeTimers();
  const reads: Record<string, OrgListenState> = { [boat]: playing };
  const fetch = vi.fn(async (server: string) => reads[server] ?? idleOrgListen);
  const send = vi.fn(async (_server: string) => playing);
  const store = new OrgListenStore({ fetch, send, started, provider, begin });
  const stop = store.start();
  await vi.advanceTimersByTimeAsync(0);
  // From here on boat is the started server, while provider still names desk; a call to boat can
  // only come from what was remembered.
  store.set(playing, boat);
  send.mockRejectedValueOnce(new Error('Gone'));
  await store.control('stop');
  await vi.advanceTimersByTimeAsync(0);
  expect(store.state.get()).toMatchObject({ server: boat, st: playing });

  // Another server has become the current one, or the page was loaded again.
  stop();
  // The stop has cleared the snapshot, so the server must come from started again.
  store.start();
  await vi.advanceTimersByTimeAsync(0);
  await store.control('pause');
  expect(send.mock.calls.map(([server]) => server)).toEqual([boat, boat]);
  reads[boat] = idleOrgListen;
  // The active poll interval passes and boat answers idle, which empties started. The idle
  // interval of 10 s then leads to a poll of desk.
  await vi.advanceTimersByTimeAsync(1_000);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(fetch.mock.lastCall?.[0]).toBe(desk);
});

test('answers that a newer command has overtaken are dropped, and a failure brings the true state back', async () => {
  vi.useFakeTimers();
  const later = (ms: number, st: OrgListenState) =>
    new Promise<OrgListenState>((resolve) => setTimeout(resolve, ms, st));
  const send = vi.fn(() => later(300, { ...playing, pos_ms: 1 }));
  const store = new OrgListenStore({ fetch: () => later(100, playing), send, started, provider, begin });
  store.start();
  await vi.advanceTimersByTimeAsync(1_150);

  // Expected at once: 10 s + 15 s = 25,000 ms. Its answer, with position 1, comes after 300 ms,
  // when the pause is already the newest command, and is dropped.
  void store.control('skip', 15);
  send.mockImplementationOnce(() => later(400, playing).then(() => Promise.reject(new Error('Gone'))));
  void store.control('pause');
  await vi.advanceTimersByTimeAsync(350);
  expect(store.state.get().st).toMatchObject({ state: 'paused', pos_ms: 25_000 });
  // The pause fails at 400 ms, which brings back the last confirmed state, without the skip.
  await vi.advanceTimersByTimeAsync(200);
  expect(store.state.get()).toMatchObject({ st: playing, error: 'Gone' });
  await vi.advanceTimersByTimeAsync(6_000);
  expect(store.state.get().error).toBeNull();

  // Meanwhile the polls go on, and still find it playing.
  send.mockImplementationOnce(() => later(3_000, { ...playing, state: 'paused' }));
  // Poll answers are not accepted while a command is pending, so the expected pause holds until
  // its answer at 3,000 ms.
  void store.control('pause');
  await vi.advanceTimersByTimeAsync(2_900);
  expect(store.state.get().st?.state).toBe('paused');
});

test('a pause that did not reach the server is not shown', async () => {
  const fetch = vi.fn(async () => playing);
  const send = vi.fn().mockRejectedValue(new Error('Gone'));
  const store = new OrgListenStore({ fetch, send, started, provider, begin });
  // This store is never started, so it has no poller: after the failure, the playing state can
  // only come from what set has confirmed.
  store.set(playing, desk);
  fetch.mockRejectedValue(new Error('Gone'));
  await store.control('pause');
  expect(store.state.get()).toMatchObject({ st: playing, error: 'Gone' });
});

test('of a refused change, whoever has left is told; of a pause, nobody', async () => {
  const send = vi.fn().mockRejectedValue(new Error('Gone'));
  const store = new OrgListenStore({ fetch: async () => playing, send, started, provider, begin });
  await store.control('pause');
  expect(tellLate).not.toHaveBeenCalled();
  await store.control('speed+');
  expect(tellLate).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ message: 'Gone' }));
});

test('the link to what is being read knows when it is open', () => {
  const note = { pathname: '/organiser/note', search: '?path=a%20b.org' };
  const server = `&server=${encodeURIComponent(desk)}`;
  // A missing "at" counts as 0, and a missing server as the one that reads.
  expect(listenLink({ doc: '', path: 'a b.org', at: 0 }, desk, note).open).toBe(true);
  expect(listenLink({ doc: '', path: 'a b.org', at: 7 }, desk, note)).toEqual({
    href: `/organiser/note?path=a%20b.org&at=7${server}`,
    open: false,
  });
  expect(listenLink({ doc: 'a b.org', path: '' }, desk, note)).toEqual({
    href: `/doc?path=a%20b.org${server}`,
    open: false,
  });
  // The same path on desk is another document than the one boat reads.
  const there = { ...note, search: `${note.search}${server}` };
  expect(listenLink({ doc: '', path: 'a b.org', at: 0 }, boat, there).open).toBe(false);
});

test('a jump that lands just before a chapter counts as inside it', () => {
  const chapters = [0, 60].map((start) => ({ start, title: '' }));
  // With the tolerance of 0.05, 59.9 gives 59.95, still before 60, but 59.97 gives 60.02.
  expect([59.9, 59.97].map((pos) => chapterAt({ chapters }, pos)?.start)).toEqual([0, 60]);
});
