/*
 * Starts the core on faked storage and checks that what was kept under a server's old address
 * follows it to the new one. In the first test a request finds the move out itself: the old
 * address fails and the other one names its new URL. In the second, another tab has found it out,
 * and only its storage events bring the news.
 */
import * as v from 'valibot';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { other, pairedWithBoth, startCore } from './net/testCore';

/** Lets stores hear of changes in the browser's storage. */
beforeEach(() => {
  // Both methods are bound to this one target, so a listener added through the global hears an
  // event dispatched through the global.
  const page = new EventTarget();
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page));
  vi.stubGlobal('dispatchEvent', page.dispatchEvent.bind(page));
  vi.stubGlobal(
    'StorageEvent',
    class extends Event {
      /**
       * Event takes no key or storageArea of its own, so they are copied on.
       */
      constructor(type: string, fields: object) {
        super(type);
        Object.assign(this, fields);
      }
    },
  );
});
afterEach(() => vi.unstubAllGlobals());

test('every reference to a moved server is updated to its new address', async () => {
  const moved = 'https://moved.test';
  const stored = {
    ...pairedWithBoth({ [other]: 'https://lookup.test' }),
    'mivora.chat.serviceOverrides': JSON.stringify({ music: { base: other, name: 'Attic' }, maps: { base: '' } }),
    'mivora.chat.threadFilter': JSON.stringify({ server: other, tag: 'work' }),
    'mivora.chat.settingsServer': other,
  };
  const { storage } = await startCore(stored, ({ to }) => (to === other ? 502 : { url: moved }));
  const { noteAnswer, serverStatus } = await import('./net/routing/serverStatus');
  const { setSpeechServer, speechServer } = await import('./net/routing/pinnedServers');
  const { routedFetch } = await import('./net/request');
  noteAnswer(other, '/dashboard', 403);
  // A refused dashboard alone leaves no status. The refused targets read below is what makes the
  // server count as closed, and that status must move along too.
  expect(serverStatus(other)).toBeNull();
  noteAnswer(other, '/targets?history=all', 403);
  setSpeechServer(other);
  await routedFetch('/dashboard', {}, other);
  expect(serverStatus(moved)).toBe('closed');
  expect(speechServer()).toBe(moved);
  expect(JSON.parse(storage.get('mivora.chat.serviceOverrides') ?? '')).toEqual({
    music: { base: moved, name: 'Attic' },
    maps: { base: '' },
  });
  expect(JSON.parse(storage.get('mivora.chat.threadFilter') ?? '')).toEqual({ server: moved, tag: 'work' });
  expect(storage.get('mivora.chat.settingsServer')).toBe(moved);
});

test('a move that another tab has found out is followed here', async () => {
  const moved = 'https://moved.test';
  const { storage } = await startCore(pairedWithBoth());
  // A browser sends no storage event to the page that wrote, so the write and the event are both
  // made by hand.
  const otherTabWrites = (key: string, value: unknown) => {
    storage.set(key, JSON.stringify(value));
    dispatchEvent(new StorageEvent('storage', { key, storageArea: localStorage }));
  };
  const { setSpeechServer, speechServer } = await import('./net/routing/pinnedServers');
  const { windowStore } = await import('~/lib/store');
  const view = windowStore('mivora.chat.chatsView', v.object({ server: v.string() }), { server: '' });
  setSpeechServer(other);
  view.set({ server: other });
  otherTabWrites('mivora.chat.otherPairings', [{ token: 'other-token', server: { base: moved } }]);
  otherTabWrites('mivora.chat.movedServers', { [other]: moved });
  expect([speechServer(), view.get().server]).toEqual([moved, moved]);
});
