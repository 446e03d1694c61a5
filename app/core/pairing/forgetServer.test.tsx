/*
 * Checks what signing out removes from the device and what it leaves, and whether the question
 * asked before it notices unsent work. The tests pair the page with one or two servers, fill the
 * real stores with drafts, answers, cached threads and videos, and then read those stores again.
 * The stores outlive a test, so the hooks and the end of the last test empty them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openOfflineVideoDb } from '~/core/cache/offlineVideoDb';
import { cachedThreads, cacheThread } from '~/core/cache/threads';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { setThreadServer } from '~/core/net/routing/threadServers';
import { storedPairings } from '~/core/servers/pairings';
import { clearAllCaches } from '~/core/sessions/cachedLists';
import { boxOf } from '~/core/sessions/drafts/box';
import { draftKeys, newChatDraftKey, removeDrafts } from '~/core/sessions/drafts/drafts';
import { setOpenThread } from '~/core/sessions/seen/seen';
import { addSend, markFailed, savePendingSends } from '~/core/sessions/sends/sends';
import { keepPicks, sessionsWithOwnWords } from '~/core/thread/answers';
import { wireCore } from '~/core/wire';
import { readStored, writeStored } from '~/lib/storage';
import { hasUnsent, signOutOf } from './forgetServer';
import { pairPage } from './testPairing';
import { forgetUnfinished, keepForm, readUnfinished } from './unfinished';

wireCore();

const home = 'https://home.test';
const boat = 'https://boat.test';
let isDown = false;
// Stands in for the servers: an empty JSON object to any request or, while isDown is set, the
// TypeError with which fetch reports a missing connection.
vi.stubGlobal('fetch', async () => {
  if (isDown) throw new TypeError('Failed to fetch');
  return Response.json({});
});

/** Stores a draft, a begun answer and a copy of each thread, and that the user has seen it. */
async function keep(...sessions: string[]): Promise<void> {
  for (const session of sessions) {
    setOpenThread(session);
    boxOf(session).write('Not sent yet');
    keepPicks(session, [], [{ selected: [], other: 'Blue' }]);
    await cacheThread(session, [{ id: 'm', role: 'user', at: 1, parts: [] } as never], false);
  }
}

beforeEach(() => clearAllCaches());
/** The threads that the device remembers to have shown. */
const marked = () =>
  ['seen', 'viewed'].map((name) => Object.keys(JSON.parse(readStored(`mivora.chat.${name}`) || '{}')));

afterEach(() => {
  isDown = false;
  localStorage.clear();
  // Clearing the storage raises no event in the window that does it, so listeners here are told by
  // hand.
  dispatchEvent(new StorageEvent('storage'));
});

// Signing out of the last pairing takes all sessions but the bridged ones, so the draft of a new
// chat goes too, and phone.sms.1 stays.
test('signing out of the last server leaves the device’s own settings and the phone’s own chats', async () => {
  pairPage({ base: home });
  await keep('a', 'phone.sms.1');
  boxOf(newChatDraftKey).write('Not sent yet');
  // The first three go with the personal keys of the last server, mivora.lastRoute with the keys
  // of what was shown last. The text size is in neither list.
  const personal = ['mivora.chat.recentSearches', 'mivora.share.held', 'mivora.mediaTrail', 'mivora.lastRoute'];
  for (const key of [...personal, 'mivora.chat.textSize2']) writeStored(key, '["x"]');
  const videos = await openOfflineVideoDb();
  // Names no server. With no pairing left, there is no key for which a video would be kept.
  await videos?.put('videos', { id: 'v', title: 'Yin', size: 1, at: 1, blob: new Blob(['x']) });

  await signOutOf();
  expect([await cachedThreads(), draftKeys()]).toEqual([['phone.sms.1'], ['phone.sms.1']]);
  expect(marked()).toEqual([['phone.sms.1'], ['phone.sms.1']]);
  expect(await videos?.count('videos')).toBe(0);
  expect([storedPairings(), ...personal.map(readStored)]).toEqual([[], '', '', '', '']);
  expect(readStored('mivora.chat.textSize2')).toBe('["x"]');
});

// Each row has the key to sign out with, the server that is left and the thread that it keeps.
// Without a key, the current server goes, which is the first one paired here.
test.each([
  [undefined, boat, 'b'],
  [boat, home, 'a'],
])('signing out of one server (%s) keeps what another one holds', async (key, left, kept) => {
  pairPage({ base: home }, { base: boat });
  // Thread b has a known holder. Thread a has none, so it counts as the current server's: it goes
  // with home and stays when boat goes.
  setThreadServer('b', boat);
  await keep('a', 'b');
  boxOf(newChatDraftKey).write('Not sent yet');
  for (const base of [home, boat]) keepForm(base, 'preset:', { name: 'Night' });
  const videos = await openOfflineVideoDb();
  const video = { title: 'Yin', size: 1, at: 1, blob: new Blob(['x']) };
  for (const id of [home, boat]) await videos?.put('videos', { ...video, id, server: serverKeyAt(id) });
  await signOutOf({ key });
  expect(await videos?.getAllKeys('videos')).toEqual([left]);
  expect([home, boat].filter((base) => readUnfinished(base).forms['preset:'])).toEqual([left]);
  expect(storedPairings().map(({ server }) => server.base)).toEqual([left]);
  // The draft of a new chat stays in both cases, as it belongs to no server while another one is
  // paired.
  expect([await cachedThreads(), draftKeys().sort()]).toEqual([[kept], [newChatDraftKey, kept]]);
  expect(sessionsWithOwnWords()).toEqual([kept]);
  expect(marked()).toEqual([[kept], [kept]]);
});

// Each row has a name, whether signing out would lose something, and the step that writes it. Only
// one server is paired, so any thread that isn't the phone's own counts as its thread.
test.each<[string, boolean, () => void]>([
  ['a draft that the server takes', false, () => boxOf('a').write('x')],
  [
    'a draft without a connection',
    true,
    () => {
      boxOf('b').write('x');
      // The draft can't be pushed now, so it would be lost. With a connection, hasUnsent hands it
      // to the server first and finds nothing unsent.
      isDown = true;
    },
  ],
  ['a new chat’s draft', true, () => boxOf(newChatDraftKey).write('x')],
  ['a message that was not sent', true, () => markFailed('a', addSend('a', { text: 'x' }), { error: 'full' })],
  ['a half-written preset', true, () => keepForm(home, 'preset:', { name: 'Night' })],
  ['the draft of a chat on the phone', false, () => boxOf('phone.sms.1').write('x')],
])('what signing out would lose: %s', async (_case, loses, write) => {
  pairPage({ base: home });
  write();
  expect(await hasUnsent()).toBe(loses);
  // What one case leaves unsent would make a later one that expects false fail.
  savePendingSends('a', []);
  forgetUnfinished(home);
  removeDrafts(draftKeys());
});
