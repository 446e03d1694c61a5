/*
 * Runs the sync code against a played companion and a faked home server, and checks what each of
 * them was sent. `start` sets up both and returns helpers for posting, for listing sent requests
 * and for changing answers during a test. Much of the work goes on after the call that caused it
 * has returned, so tests poll for its effect before they assert. Modules under test are imported
 * dynamically, after `start` has run.
 */
import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';
import { playCompanion, ready } from '~/core/phone/testCompanion';
import type { NetworkChange } from './networkChanges';

/**
 * The id under which the server knows the chat: `local:`, the network, then the chat's
 * `portal_id`. The phone's own session id is made from the room id `r1` instead, so tests can tell
 * which of the two was used.
 */
const id = 'local:whatsapp:49151';
const chat = { room_id: 'r1', name: 'Ada', network: 'whatsapp', portal_id: '49151', is_direct: true, receiver: '1' };
/**
 * `meta` is a network without chats or a login, which lets the tests cover an empty list and a
 * network that is excepted.
 */
const status = { networks: [{ id: 'whatsapp' }, { id: 'meta' }], logins: [{ id: '1', network: 'whatsapp' }] };
const features = { local_chats: true, local_settings: true, mute: true };

/**
 * What the home server answers by path: a body, a bare number such as 500 for a failure, or a
 * function of the request's body.
 */
type Routes = Record<string, object | number | ((body: never) => object | number)>;

/** A phone with one chat, and a server that keeps its settings. */
async function start(routes: Routes = {}, stored: Record<string, string> = {}) {
  const companion = playCompanion({
    state: ready,
    status,
    chats: { chats: [chat] },
    ...Object.fromEntries(['applySettings', 'startEvents', 'read', 'copyNow'].map((method) => [method, {}])),
  });
  // `routes` is spread last, so a test can replace a default answer.
  const answers: Routes = { '/targets': { sessions: [] }, '/features': features, '/local/settings': {}, ...routes };
  const core = await startCore({ ...pairedWithBoth(), ...stored }, ({ to, path, body }) => {
    // Looked up anew for each request, so a test can assign to `answers` midway. Servers other
    // than `home` answer 404, and a home path without a route answers with an empty object.
    const answer = to === home ? answers[path] : 404;
    return typeof answer === 'function' ? answer(body as never) : (answer ?? {});
  });
  const { apiRequest } = await import('~/core/net/request');
  const { fetchTargets } = await import('~/core/sessions/sessions');
  const { phoneSessionId } = await import('~/core/phone/rooms/roomIds');
  const session = phoneSessionId('r1');
  const sentTo = (path: string) =>
    core.sent.filter((one) => one.to === home && one.path === path && one.method === 'POST');
  // Sends the phone's session id, as the app does; the tests then check that the server gets the
  // local id.
  const post = (path: string, body: object) => apiRequest('POST', path, { session, ...body });
  return { ...core, companion, answers, session, sentTo, post, fetchTargets };
}

test('a change of a phone chat goes to the server and on to the companion', async () => {
  // The server answers with its own id, while the caller must get back the phone's session id.
  // `stale` makes the archive request fail.
  const { post, session, sentTo, companion, storage } = await start({
    '/session/mute': ({ muted }: { muted: boolean }) => ({ session: id, muted }),
    '/session/read': { session: id, tell: true },
    '/session/archive': { session: id, stale: true },
    '/local/chats': { chats: [{ id, settings: { muted: { until: null }, quiet: { until: 9.5 }, top: 4 } }] },
  });
  expect(await post('/session/mute', { muted: true, changed_at: 7 })).toMatchObject({ session, muted: true });
  expect(sentTo('/session/mute')).toMatchObject([{ body: { session: id, muted: true }, token: 'home-token' }]);
  await expect.poll(() => companion.took('applySettings')).toHaveLength(1);
  await expect(post('/session/archive', { archived: true, changed_at: 8 })).rejects.toThrow('newer change');
  // The change time of 7 seconds is kept as 7000 ms. The rejected archive change must leave no
  // entry.
  expect(JSON.parse(storage.get('mivora.phoneBridges.changed') ?? '')).toEqual({ [id]: { muted: 7_000 } });

  await expect.poll(() => companion.calls.some(([method]) => method === 'applySettings')).toBe(true);
  const [applied] = companion.took('applySettings') as { json: string }[];
  // Traced from the answer above: a mute without end is true, a quiet end of 9.5 is cut to 9, and
  // any `top` that isn't null means pinned. `ts` equals the only change time. The settings were
  // empty, so days and `leaves_phone` are missing and applying to networks defaults to true.
  expect(JSON.parse(applied?.json ?? '')).toEqual({
    chats: {
      [id]: {
        archived: false,
        quiet: 9,
        muted: true,
        pinned: true,
        marked_unread: false,
        read_mode: 'open',
        ts: 7_000,
        changed: { muted: 7_000 },
      },
    },
    apply_to_networks: true,
    network_exceptions: {},
  });
  expect(await post('/session/read', { id: 'e1', why: 'button' })).toMatchObject({ session, read: 'e1', up_to: 'e1' });
  expect(companion.took('read')).toEqual([{ room: 'r1', event: 'e1' }]);
});

test('a change that the server only acknowledges goes on to the companion, too', async () => {
  // An answer with status 204 has no body to read a session from, yet the change time must be
  // noted and the push must follow.
  const { post, companion, storage } = await start({
    '/session/mute': () => new Response(null, { status: 204 }),
    '/local/chats': { chats: [{ id, settings: { muted: { until: null } } }] },
  });
  await post('/session/mute', { muted: true, changed_at: 7 });
  expect(JSON.parse(storage.get('mivora.phoneBridges.changed') ?? '')).toEqual({ [id]: { muted: 7_000 } });
  await expect.poll(() => companion.took('applySettings')).toHaveLength(1);
});

test('many changes during one push lead to one more', async () => {
  const { companion } = await start({ '/local/chats': { chats: [] } });
  const { pushPhoneSettings } = await import('./localSettings');
  // The first call starts a push; the ten that arrive while it runs share a single further one,
  // hence two.
  await Promise.all(Array.from({ length: 11 }, () => pushPhoneSettings()));
  expect(companion.took('applySettings')).toHaveLength(2);
});

// The last row is valid JSON but has no chat list. It must count as a failure as well, since
// taking it for an empty list would send the companion a payload without chats.
test.each([
  ['/features', 'cut off'],
  ['/local/settings', 'cut off'],
  ['/local/chats', 'cut off'],
  ['/local/chats', '{"ok": true}'],
])('when GET %s is answered with “%s”, the companion keeps what it was told last', async (path, text) => {
  // The computed key comes last, so it also replaces the default for `/local/chats` where that is
  // the path being tested.
  const { companion } = await start({ '/local/chats': { chats: [] }, [path]: () => new Response(text) });
  const { pushPhoneSettings } = await import('./localSettings');
  expect(await pushPhoneSettings()).toBeNull();
  expect(companion.took('applySettings')).toEqual([]);
});

test('changed phone chats are posted to the server, without accounts if it refuses them', async () => {
  const refused = { ok: false, field: 'account' };
  // Refuses a list as long as one chat in it carries an account, with the status and `field` that
  // `postList` looks for before it retries.
  const { answers, sentTo, storage, companion } = await start({
    '/local/chats': ({ chats }: { chats: object[] }) =>
      chats.some((posted) => 'account' in posted) ? Response.json(refused, { status: 400 }) : {},
  });
  const { postLocalChats } = await import('./postChats');
  const { loadPhoneChats } = await import('~/core/phone/rooms/chatList');
  const posted = async () => {
    // Counting first and slicing afterwards leaves only the requests of this round.
    const before = sentTo('/local/chats').length;
    await loadPhoneChats();
    await postLocalChats();
    return sentTo('/local/chats')
      .slice(before)
      .map(({ body }) => body);
  };
  const ada = { id: '49151', kind: 'person', name: 'Ada' };
  // The first list is refused and repeated without accounts. The empty `meta` list is sent too,
  // because no earlier text is stored that it could equal.
  expect(await posted()).toEqual([
    { network: 'whatsapp', chats: [{ ...ada, account: { id: '1' } }], full: true },
    { network: 'whatsapp', chats: [ada], full: true },
    { network: 'meta', chats: [], full: true },
  ]);
  expect(storage.get(`mivora.chat.localNoAccount.${home}`)).toBe('1');
  // Both lists now equal their stored text, so nothing is sent. The stored refusal matters here:
  // with accounts, the text would differ again.
  expect(await posted()).toEqual([]);
  companion.answers.chats = { chats: [{ ...chat, name: 'Ada L.' }] };
  answers['/local/chats'] = 500;
  const renamed = { network: 'whatsapp', chats: [{ ...ada, name: 'Ada L.' }], full: true };
  // A failed post doesn't replace the stored text, so the second round sends the same list again.
  // `meta` is unchanged and stays out of both.
  expect([await posted(), await posted()]).toEqual([[renamed], [renamed]]);
});

test('a chat that the phone and the server know is one row', async () => {
  // A chat that this phone doesn't have. Its empty title makes the merged row fall back to the
  // network's name.
  const other = { session: 'local:meta:9', title: '', harness: 'local', network: { id: 'meta', name: 'Messenger' } };
  const own = { session: id, title: 'Ada', harness: 'local', muted: { until: null }, tags: ['family'], top: null };
  const agent = { session: 'garden', title: 'Garden' };
  const { fetchTargets, answers, session, companion, storage } = await start({
    '/targets': { sessions: [agent, own, other] },
    '/local/chats': { chats: [], names: true },
  });
  const key = `mivora.localChats.posted.${home}`;
  await fetchTargets();
  // The merge compares the server's title with the name posted last, so that name must be stored
  // before the chat is renamed.
  await expect.poll(() => storage.get(key)).toContain('Ada');

  companion.answers.chats = { chats: [{ ...chat, name: 'Ada L.' }] };
  // The server still says “Ada”, which is what this phone posted, so the phone's new name wins.
  // Rows only the server has come first, then the phone's.
  expect(await fetchTargets()).toMatchObject([
    agent,
    { session: 'local:meta:9', title: 'Messenger', harness: 'matrix', local: true },
    { session, title: 'Ada L.', muted: { until: null }, tags: ['family'], local: true, source: 'phone' },
  ]);
  // This title was not posted by the phone, so it counts as the user's and beats the phone's name.
  answers['/targets'] = { sessions: [{ ...own, title: 'Mum' }] };
  expect(await fetchTargets()).toMatchObject([{ session, title: 'Mum' }]);

  const { canRename } = await import('./localServer');
  expect([canRename(session), canRename('garden')]).toEqual([true, true]);
});

test('a chat of the companion’s main network stays one row while the companion can’t tell its status', async () => {
  const own = { session: id, title: 'Ada', harness: 'local' };
  const { fetchTargets, session, companion } = await start({ '/targets': { sessions: [own] } });
  // The chat names no network itself, so its local id depends on the main network in the
  // companion's status.
  companion.answers.chats = { chats: [{ ...chat, network: undefined }] };
  companion.answers.status = { ...status, network: 'whatsapp' };
  expect(await fetchTargets()).toMatchObject([{ session }]);
  const { keptStatus } = await import('~/core/phone/companion/status');
  // With the kept status dropped and new requests for it failing, the chat must still be matched
  // to the server's row.
  keptStatus.drop();
  companion.answers.status = () => Promise.reject(new Error('busy'));
  const rows = await fetchTargets();
  expect(rows.map((row) => row.session)).toEqual([session]);
});

test('a change in a network’s own app reaches the server', async () => {
  const { companion, fetchTargets, sentTo, storage } = await start();
  await fetchTargets();
  // Events can only be heard once the companion has been asked to start them.
  await expect.poll(() => companion.took('startEvents')).toHaveLength(1);
  await import('~/core/net/features/features').then(({ refreshFeatures }) => refreshFeatures(true));
  companion.fire('network_state', { chat: id, field: 'pinned', value: true, ts: 7_900 });
  // `colour` isn't a field of the ledger, so the schema rejects the event and no request may
  // follow.
  companion.fire('network_state', { chat: id, field: 'colour', value: true, ts: 7_900 });
  // The ledger is written after the request has succeeded, so once the time shows up there the
  // request can be checked.
  await expect.poll(() => storage.get('mivora.phoneBridges.changed')).toContain('7900');
  expect(sentTo('/session/mark').map(({ body }) => body)).toEqual([{ session: id, top: true, changed_at: 7 }]);
});

test('network changes map to server requests', async () => {
  const { networkChangeRequest } = await import('./networkChanges');
  const settings = { apply_to_networks: true, network_exceptions: { meta: false } };
  const request = (change: Partial<NetworkChange>) => {
    const whole = { chat: id, field: 'muted', value: true, until: null, ts: 5_000, ...change } as NetworkChange;
    // The fixed `now` of 10000 ms puts an `until` of 20900 in the future, and one of 10000 exactly
    // at its end.
    return networkChangeRequest(whole, settings as never, 10_000);
  };
  const made = { session: id, changed_at: 5 };
  expect(request({})).toEqual({ path: '/session/mute', body: { ...made, muted: true } });
  expect(request({ until: 20_900 })?.body).toEqual({ ...made, muted: true, until: 20 });
  expect(request({ until: 10_000 })).toBeNull();
  expect(request({ value: false, until: 10_000 })?.body).toEqual({ ...made, muted: false });
  expect(request({ field: 'marked_unread' })).toEqual({ path: '/session/mark', body: { ...made, unread: true } });
  // The exception for `meta` is false, so a change there gives no request, although networks are
  // otherwise included.
  expect(request({ chat: 'local:meta:9' })).toBeNull();
});

test('what was read from one server is neither saved nor restored from another that is the current one since', async () => {
  const { sentTo, companion } = await start({ '/local/settings': { leaves_phone: 'full' } });
  const { saveLocalSettings } = await import('./localSettings');
  const { restorePhoneBackup } = await import('~/core/phone/companion/backup');
  const { switchPairing } = await import('~/core/servers/pairings');
  companion.answers.restoreBackup = { ok: true };
  // From here on `other` is current, while both calls below name `home`. They must use the address
  // and token of `home`, and no copy may be started.
  await switchPairing(other);
  await saveLocalSettings({ leaves_phone: 'full' }, home);
  await restorePhoneBackup('7', 'code', home);
  expect(sentTo('/local/settings')).toMatchObject([{ token: 'home-token' }]);
  expect(companion.took('restoreBackup')).toMatchObject([{ base: home, authorization: 'Bearer home-token' }]);
  expect(companion.took('copyNow')).toEqual([]);
});

test('the companion copies once it has the setting for that, also if its server was away for a moment', async () => {
  const { answers, companion } = await start({ '/local/chats': 502 });
  const { saveLocalSettings } = await import('./localSettings');
  // Keeps the order of calls, as the copy has to come after the settings.
  const asked = () => companion.calls.map(([method]) => method).filter((method) => /^(apply|copy)/.test(method));
  vi.useFakeTimers();
  await saveLocalSettings({ leaves_phone: 'settings' }, home);
  await vi.advanceTimersByTimeAsync(5_000);
  // The chats can't be read yet, so nothing is applied, and the copy has to wait with it.
  expect(asked()).toEqual([]);
  answers['/local/chats'] = { chats: [] };
  await vi.advanceTimersByTimeAsync(11_000);
  expect(asked()).toEqual(['applySettings', 'copyNow']);
  vi.useRealTimers();
});
