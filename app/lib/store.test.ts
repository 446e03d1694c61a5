/*
 * Checks how stores kept in browser storage take in writes from elsewhere. Maps play the storage
 * areas and an `EventTarget` plays the window, so another tab's write is a change to the map
 * followed by a `storage` event. Globals are stubbed before a store's first use, when it reads
 * storage and begins to listen, and are restored after each test.
 */
import * as v from 'valibot';
import { afterEach, expect, test, vi } from 'vitest';
import { storedFlag, windowStore } from './store';

afterEach(() => vi.unstubAllGlobals());

test('a stored value touches nothing until it is used, and then follows other tabs, with or without subscribers', () => {
  const stored = new Map<string, string>();
  const page = new EventTarget();
  const addEventListener = vi.fn(page.addEventListener.bind(page));
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null });
  vi.stubGlobal('addEventListener', addEventListener);
  const otherTabWrites = (text: string) => {
    stored.set('flag', text);
    page.dispatchEvent(Object.assign(new Event('storage'), { key: 'flag' }));
  };

  const flag = storedFlag('flag');
  expect(addEventListener).not.toHaveBeenCalled();
  // Nobody listens yet, so `get` finds this text by its first read, not through the event.
  otherTabWrites('1');
  expect(flag.get()).toBe(true);
  otherTabWrites('0');
  expect(flag.get()).toBe(false);

  const seen: boolean[] = [];
  flag.subscribe(() => seen.push(flag.get()));
  otherTabWrites('1');
  expect(seen).toEqual([true]);
  expect(addEventListener).toHaveBeenCalledOnce();
});

test('each window keeps its own value over a reload, and still hears what the app itself announces', () => {
  const stored = new Map([['list', '"agents"']]);
  const areaOf = (all: Map<string, string>) => ({
    getItem: (key: string) => all.get(key) ?? null,
    setItem: (key: string, text: string) => all.set(key, text),
    removeItem: (key: string) => all.delete(key),
  });
  vi.stubGlobal('localStorage', areaOf(stored));
  vi.stubGlobal('sessionStorage', areaOf(new Map()));
  let page = new EventTarget();
  const announce = (storageArea: unknown) =>
    page.dispatchEvent(Object.assign(new Event('storage'), { key: 'list', storageArea }));
  const otherWindowChooses = (text: string) => {
    stored.set('list', text);
    announce(localStorage);
  };
  const reload = () => {
    // A fresh target drops the old store's listener, while the session map lives on, as over a
    // real reload.
    page = new EventTarget();
    vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
    return windowStore('list', v.string(), 'all');
  };

  let list = reload();
  expect(list.get()).toBe('agents');
  otherWindowChooses('"people"');
  // The event made the window save "agents" for itself, which the reload below finds.
  expect(list.get()).toBe('agents');
  list = reload();
  expect(list.get()).toBe('agents');

  // The fallback removes the shared key, but the window's own copy still holds "all" and outranks
  // "people" later.
  list.set('all');
  expect(stored.has('list')).toBe(false);
  otherWindowChooses('"people"');
  list = reload();
  expect(list.get()).toBe('all');

  sessionStorage.removeItem('list');
  announce(null);
  expect(list.get()).toBe('people');
});
