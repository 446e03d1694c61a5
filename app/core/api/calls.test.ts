/*
 * Runs API functions from many modules against two fake servers and checks the requests they send
 * and how they read the answers. One core is started for the whole run: each test sets `reply`,
 * calls through `api` and inspects `sent`. `afterEach` resets the reply, the log and `fetch`, but
 * not what the modules remember, so a test must use ids or links that an earlier one hasn’t left
 * something behind for.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * Called for each request with its path and server. A number is answered as that HTTP status, and
 * "silent" gives no answer at all.
 */
let reply: (path: string, to: string) => object | number | 'silent' = () => ({});
let sent: Awaited<ReturnType<typeof startCore>>['sent'];

/**
 * The imports wait inside a function so that the modules load after `startCore` has set up the
 * stored pairings. All exports land in one object, where a later module would replace an export of
 * the same name.
 */
const load = async () => ({
  ...(await import('~/core/api/speech/audioOutputs')),
  ...(await import('~/core/api/people/contacts')),
  ...(await import('~/core/api/devices/devices')),
  ...(await import('~/core/api/devices/stage')),
  ...(await import('~/core/api/organiser/docs')),
  ...(await import('~/core/api/people/mail')),
  ...(await import('~/core/api/media/mediaLibrary')),
  ...(await import('~/core/api/media/mediaLinks')),
  ...(await import('~/core/api/organiser/org')),
  ...(await import('./organiser/org')),
  ...(await import('~/core/api/media/podcasts')),
  ...(await import('~/core/api/media/practice')),
  ...(await import('~/core/api/settings/settings')),
  ...(await import('~/core/api/speech/heard')),
  ...(await import('~/core/api/speech/speech')),
  ...(await import('~/core/api/speech/speechSettings')),
  ...(await import('~/core/api/files/uploads')),
  ...(await import('./files/files')),
  ...(await import('~/core/net/routing/threadServers')),
  ...(await import('~/core/api/speech/voices')),
});
let api: Awaited<ReturnType<typeof load>>;
let usualFetch: typeof fetch;

beforeAll(async () => {
  // Routes `/practice` to `other`, though `home` is the server used by default. The practice calls
  // below rely on this when they name no server.
  const services = [{ id: 'practice', routes: ['/practice'], server: { base: other } }];
  const stored = { ...pairedWithBoth(), [`mivora.services.${home}`]: JSON.stringify({ services }) };
  // The arrow looks up `reply` at each request, so a test can assign a new one. Passing `reply`
  // itself would fix the first one for good.
  ({ sent } = await startCore(stored, ({ path, to }) => reply(path, to)));
  api = await load();
  // Taken after `startCore`, so that `afterEach` puts back the `fetch` that the tests run with,
  // not an earlier one.
  usualFetch = fetch;
});

afterEach(() => {
  reply = () => ({});
  // Emptied in place, because the core goes on writing to this same array. A new array would stay
  // empty.
  sent.length = 0;
  vi.stubGlobal('fetch', usualFetch);
});

// 0, "none" and an empty list are meaningful to the server, so omitted arguments must not be sent at all.
test.each<[string, () => Promise<unknown>, object?]>([
  ['/speech/ctl', () => api.sendSpeechCommand('replay', 0, {}, home), { action: 'replay', arg: 0 }],
  ['/speech/ctl', () => api.sendSpeechCommand('toggle', undefined, {}, `${home}/`), { action: 'toggle' }],
  ['/speech/speed-reset', () => api.saveSpeedReset(false, home), { reset: false }],
  ['/speech/speed-reset', () => api.saveSpeedReset({ step: 0 }, home), { step: 0 }],
  ['/session/thinking-speech', () => api.setThinkingSpeech('a', null), { session: 'a', enabled: null }],
  ['/audio/target', () => api.setAudioTarget('music', null, home), { channel: 'music', target: null }],
  ['/storage', () => api.setStorageKeep('logs', null, { server: home }), { key: 'logs', days: null }],
  ['/devices/pause', () => api.pauseDevice('tv', true, [], { server: home }), { id: 'tv', on: true, for: [] }],
  ['/device/black', () => api.reportBlackScreen(false, 'app', ''), { on: false, device: 'app' }],
  ['/org/listen', () => api.listenOrgFile('a.org', 0, 0, home), { path: 'a.org', line: 0 }],
  ['/org/listen/ctl', () => api.controlOrgListen(home, 'seek', 30), { action: 'seek', to: 30 }],
  ['/org/listen/ctl', () => api.controlOrgListen(home, 'skip', -1), { action: 'skip', by: -1 }],
  ['/org/listen/ctl', () => api.controlOrgListen(home, 'pause'), { action: 'pause' }],
  ['/org/read?path=a%26b.org', () => api.fetchOrgFile('a&b.org', 0)],
  ['/docs?project=', () => api.fetchDocs({})],
  ['/music/recent', () => api.fetchRecentMedia(undefined, 'music', 'recent', '  ')],
  ['/podcasts/show?feed=', () => api.fetchPodcastShow({ page: 1 })],
  ['/mail/threads?counts=0', () => api.fetchMailThreads({ offset: 0, counts: false })],
])('%s sends the expected request: %#', async (path, call, body) => {
  await call();
  // Rows that name no server must reach `home` too, and so must those that give it with a trailing
  // slash.
  expect(sent[0]).toMatchObject({ to: home, path });
  // `toEqual` also fails on an extra key, which `toMatchObject` would let through. For "replay"
  // the argument 0 arrives as `arg: 0`, while "toggle" with undefined sends `action` alone. Rows
  // without a third entry expect no body.
  expect(sent[0]?.body).toEqual(body);
});

test('a remark sends only its position and text, without local fields', async () => {
  const remark = { line: 0, text: 'Shorter', open: true };
  await api.askAboutDoc('a.md', { line: 0, notes: [remark] }, { server: home });
  expect(sent[0]?.body).toEqual({
    path: 'a.md',
    action: 'ask',
    text: '',
    line: 0,
    notes: [{ line: 0, text: 'Shorter' }],
  });
});

test('contacts are searched by label, and a response without a list is an error', async () => {
  // Both forms of a phone number end up as plain strings, and the entry without a number is
  // dropped. So is the contact without an id in the reply below.
  const phones = ['+47 1', { type: 'Mobile', number: '(02) 3' }, { type: 'Home' }];
  reply = () => ({ contacts: [{ id: 'ada', phones }, { name: 'nobody' }] });
  expect(await api.fetchContacts(' ', undefined, 'work', 'all')).toEqual({
    contacts: [{ id: 'ada', name: '', photo: undefined, phones: ['+47 1', '(02) 3'] }],
    sources: [],
  });
  // The blank label is dropped, which leaves two, and "R&D" is encoded so that its `&` doesn’t
  // split the query. The mode "all" is sent only here: the search above had a single label, where
  // it makes no difference.
  await api.fetchContacts('a', undefined, ['work', '', 'R&D'], 'all');
  expect(sent.map(({ path }) => path)).toEqual([
    '/contacts?label=work',
    '/contacts?q=a&label=work&label=R%26D&labels_mode=all',
  ]);
  // The status is 200, but without a `contacts` list the call must reject with the server’s own
  // message rather than return an empty list.
  reply = () => ({ error: 'locked' });
  await expect(api.fetchContacts()).rejects.toMatchObject({ status: 200, message: 'locked' });
});

test('a card keeps the speech level that was just chosen, also while its server still tells the old one', async () => {
  // Both servers keep answering null, so "auto" can only come from what was remembered here. It is
  // kept per server: the contact with the same id on `home` still shows null.
  reply = () => ({ contact: { id: 'ada', level: null } });
  await api.setContactLevel('ada', 'auto', { server: other });
  const levelAt = async (server: string) => (await api.fetchContact('ada', { server })).contact?.level;
  expect([await levelAt(other), await levelAt(home)]).toEqual(['auto', null]);
});

test('a path in a response resolves against the server that responded', async () => {
  reply = () => ({ url: '/file/a', video: '/file/b', kept: 'ready' });
  expect(await api.fetchUploadLink('/a')).toBe(`${home}/file/a`);
  expect(await api.fetchUploadLink('/a', other)).toBe(`${other}/file/a`);
  // No server is passed to the next call. It has to find `other` through the thread’s id, both for
  // the request and for resolving the path.
  api.rememberThreadServer('there', other);
  expect(await api.fetchSessionFileLink('there', '/a')).toBe(`${other}/file/a`);
  expect((await api.watchPracticeItem('b')).video).toBe(`${other}/file/b`);
  // An absolute address is kept as it is, even though its host is neither of the two servers.
  reply = () => ({ video: 'https://elsewhere.test/b' });
  expect((await api.keepPracticeItem('b', other)).video).toBe('https://elsewhere.test/b');
});

test.each([{}, { url: 'file:///data/tokens' }, { url: 'javascript:alert(1)' }])(
  'a file is not opened at %o',
  async (answer) => {
    reply = () => answer;
    // The request itself succeeded, hence status 200. A missing address and one with a scheme such
    // as `file:` or `javascript:` must fail in the same way, before anything gets a link to open.
    const message = 'The server’s answer could not be understood';
    await expect(api.fetchUploadLink('/a')).rejects.toMatchObject({ name: 'ApiError', status: 200, message });
  },
);

test('a voice is set on every server, and those that lack it are named', async () => {
  // Only `other` lists Anna. `home` lists no voices and is still sent the change, as it is the
  // server that was named.
  reply = (_, to) => ({ can_phone: true, voices: to === other ? [{ name: 'Anna' }] : [], mode: 'phone' });
  expect(await api.setSpeechVoice('phone', 'Anna', home)).not.toHaveProperty('missing');
  expect(sent.filter(({ method }) => method === 'POST').map(({ to }) => to)).toEqual([home, other]);
  sent.length = 0;
  // `other` doesn’t have Bert, so it gets no POST and is named by its host. The filter on POST
  // leaves out requests that only read.
  expect(await api.setSpeechVoice('phone', 'Bert', home)).toMatchObject({ missing: ['other.test'] });
  expect(sent.filter(({ method }) => method === 'POST').map(({ to }) => to)).toEqual([home]);
});

test('a voice waits 10 s for another server, and then names it', async () => {
  // The clock is faked before the call, so that the limit for the other server runs on it and the
  // test needn’t wait 10 s.
  vi.useFakeTimers();
  reply = (_, to) => (to === other ? 'silent' : { mode: 'phone' });
  const setting = api.setSpeechVoice('phone', 'Anna', home);
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  expect(await setting).toMatchObject({ missing: ['other.test'] });
});

test('previews of one link share a request, and a failed one is retried', async () => {
  reply = () => 500;
  const failed = await Promise.allSettled([
    api.fetchLinkPreview('https://a.test', other),
    api.fetchLinkPreview('https://a.test', other),
  ]);
  expect(failed.map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  reply = () => ({ title: 'A' });
  expect((await api.fetchLinkPreview('https://a.test', other)).title).toBe('A');
  await api.fetchLinkPreview('https://a.test', other);
  // Two requests for four calls: the first two share one that fails, the third sends a new one,
  // and the fourth uses the answer that the third got.
  expect(sent.map(({ to }) => to)).toEqual([other, other]);
});

test('in a thread of a server without speech, nothing is left to hear', async () => {
  // Only 404 is read as a server without speech. Any other failure, such as the 500 below, must
  // still reach the caller.
  reply = () => 404;
  expect(await api.markThreadHeard('a')).toEqual({ marked: 0 });
  reply = () => 500;
  await expect(api.markThreadHeard('a')).rejects.toMatchObject({ status: 500 });
});

test('a failed speech state report does not throw', async () => {
  reply = () => 409;
  expect(await api.postSpeechState({ seq: 1 }, home)).toBe(409);
  // A refusal gives its HTTP status, but here there is no response at all, which is told as 0.
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  expect(await api.postSpeechState({ seq: 2 }, home)).toBe(0);
});

test('a device leaves the stage of a server that only acknowledges it, and stays when refused', async () => {
  reply = () => new Response('OK');
  await api.leaveStage();
  // A refusal may come in the body of a successful response, so accepting any answer here would
  // hide it.
  reply = () => ({ ok: false, error: 'locked' });
  await expect(api.leaveStage()).rejects.toThrow('locked');
});

// The third entry is the expected error message. Rows without one expect the call to resolve to
// undefined, whatever the body holds. The proxy’s page has status 200 too, so its HTML type is
// what tells it from a real answer.
test.each<[string, Response, string?]>([
  ['with a word', new Response('OK')],
  ['with the file itself', new Response(new Blob(['%PDF'], { type: 'application/pdf' }))],
  ['that it is gone', Response.json({ error: 'expired' }, { status: 410 }), 'expired'],
  [
    'with a proxy’s page',
    new Response('<p>Sign in</p>', { headers: { 'Content-Type': 'text/html' } }),
    'The server’s answer could not be understood',
  ],
])('a chat’s file that a server gets ready, which it answers %s', async (_, answer, failure) => {
  reply = () => answer;
  const failed = await api.prepareRoomMedia('/room/media/1').catch((error: Error) => error.message);
  expect(failed).toBe(failure);
});
