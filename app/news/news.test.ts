/*
 * Tests what counts as unseen, and then the course of an offer from the question to the server to
 * a conversation or a sheet. A map replaces the browser's storage and the timers are fake, so
 * delays of many seconds pass at once and can be checked to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createStore } from '~/lib/store';
import { sleep, systemClock } from '~/lib/time';
import { NewsOffer } from './NewsOffer';
import { newsEntries } from './newsEntries';
import { isWelcomeOwed, newsIds, setWelcomeOwed, unseenNews } from './startNews';

const stored = new Map<string, string>();

beforeEach(() => {
  stored.clear();
  vi.useFakeTimers();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    removeItem: (key: string) => stored.delete(key),
  });
});

afterEach(() => vi.useRealTimers());

test('every release note has the id of its file, and sentences', () => {
  // An entry file that can't be found is skipped when the entries are built, so comparing the
  // whole list reveals a gap.
  expect(newsEntries.map(({ id }) => id)).toEqual(newsIds);
  for (const { id, items } of newsEntries) {
    expect(id).toMatch(/^\d{4}-\d\d-\d\d-\d{4}(-[a-z]+)+$/);
    expect(items.length).toBeGreaterThan(0);
  }
});

const ids = ['f', 'd', 'b'];

// A readable list decides by itself, and its invalid items are dropped: with f and b seen, only d
// is left. Without a readable list, ids that sort after the last seen one are unseen, so b leaves
// f and d.
test.each([
  [undefined, undefined, ['f']],
  ['f', '["f","b",7]', ['d']],
  ['f', '[]', ids],
  ['b', undefined, ['f', 'd']],
  ['f', 'not JSON', []],
  ['e', '{}', ['f']],
])('a paired device that last saw %s, with the list %s, has not seen %j', (newest, list, unseen) => {
  if (newest) stored.set('mivora.whatsNewSeen', newest);
  if (list) stored.set('mivora.whatsNewSeenIds', list);
  expect(unseenNews(true, ids)).toEqual(unseen);
  expect(isWelcomeOwed()).toBe(false);
});

test('nothing is unseen where storage is blocked', () => {
  // The next test gets its storage back from beforeEach.
  vi.stubGlobal('localStorage', undefined);
  expect(unseenNews(true, ids)).toEqual([]);
});

const home = { path: '/', paired: true };
const entries = ids.map((id) => ({ id, items: [id] }));

function offerWith({ askMs = 100, postMs = 100, enabled = true, session = 'news', unseen = ['f'] } = {}) {
  const held = createStore(false);
  const deps = {
    clock: systemClock,
    entries,
    unseenIds: createStore<readonly string[]>(unseen),
    currentServer: () => 'https://desk.test',
    fetchNews: vi.fn(() => sleep(askMs).then(() => ({ enabled, relay: false }))),
    openNewsThread: vi.fn(() => sleep(postMs).then(() => ({ session, title: 'News' }))),
    setThreadsHeld: held.set,
    raiseNotice: vi.fn(),
    setNewsRelay: vi.fn(),
  };
  return { ...deps, held, offer: new NewsOffer(deps) };
}

// The question may take 4 seconds and the post 30 more, counted from the moment of posting: an
// answer after 3 seconds puts the limit at 33. An empty session counts as a failure once both
// answers are in, at 100 + 100 ms.
test.each([
  ['has no news conversations', { askMs: 1_000, enabled: false }, 1_000, 0],
  ['is slow to say so', { askMs: 5_000 }, 4_000, 0],
  ['is slow to make one', { askMs: 3_000, postMs: 31_000 }, 33_000, 1],
  ['names none', { session: '' }, 200, 1],
])('the sheet shows when the server %s, and holds the threads until it closes', async (_, server, shownAt, posts) => {
  const { offer, held, openNewsThread, raiseNotice } = offerWith(server);
  offer.update(home);
  await vi.advanceTimersByTimeAsync(shownAt - 1);
  expect(offer.sheet.get()).toBeNull();
  await vi.advanceTimersByTimeAsync(1);
  expect(offer.sheet.get()).toEqual({ welcome: false, news: [entries[0]] });

  // This lets the late answers arrive, which must neither raise a notice nor remove the sheet.
  await vi.runAllTimersAsync();
  expect(openNewsThread).toHaveBeenCalledTimes(posts);
  expect(raiseNotice).not.toHaveBeenCalled();
  // Nothing is stored until the sheet closes, so a reload before that would still find the note
  // unseen.
  expect([held.get(), stored.size]).toEqual([true, 0]);
  offer.closeSheet();
  expect([offer.sheet.get(), held.get(), stored.get('mivora.whatsNewSeen')]).toEqual([null, false, 'f']);
});

// At 50 ms nothing is posted yet, so the first offer is dropped and a second one posts. At 150 ms
// the post is under way and the same offer runs on.
test.each([50, 150])('a visit to the pairing page %i ms into the offer makes one conversation', async (ms) => {
  const { offer, held, openNewsThread, raiseNotice, setNewsRelay } = offerWith();
  offer.update(home);
  await vi.advanceTimersByTimeAsync(ms);
  offer.update({ ...home, path: '/pairing' });
  offer.update(home);
  await vi.runAllTimersAsync();
  expect(openNewsThread).toHaveBeenCalledExactlyOnceWith([entries[0]], false, 'https://desk.test');
  expect(raiseNotice).toHaveBeenCalledExactlyOnceWith('news', 'News');
  expect(setNewsRelay).not.toHaveBeenCalled();
  expect([offer.sheet.get(), held.get()]).toEqual([null, false]);
});

test.each([
  [{ path: '/about', paired: false }, ['f']],
  [{ path: '/pairing', paired: true }, ['f']],
  [{ path: '/welcome', paired: true }, []],
])('nothing is offered or held at %j', (place, unseen) => {
  // With the welcome owed, only the place can hold the offer back. The welcome page alone doesn't
  // stop unseen notes, so that case has none.
  setWelcomeOwed(true);
  const { offer, held, fetchNews } = offerWith({ unseen });
  offer.update(place);
  expect(fetchNews).not.toHaveBeenCalled();
  expect(held.get()).toBe(false);
});

test('a gate that goes away releases the threads and posts nothing', async () => {
  const { offer, held, openNewsThread } = offerWith();
  offer.update(home);
  offer.stop();
  // The answer to the question still arrives, but finds its attempt ended and goes no further.
  await vi.runAllTimersAsync();
  expect(held.get()).toBe(false);
  expect(openNewsThread).not.toHaveBeenCalled();
});
