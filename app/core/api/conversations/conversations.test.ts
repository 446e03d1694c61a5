/*
 * Checks the calls that write to threads, change their settings and answer an agent’s questions.
 * One core with two paired servers serves the whole run, and `home` is used unless a call or a
 * remembered thread leads to `other`. Tests set `reply` or replace `fetch`, then compare the
 * recorded request or the result. `afterEach` undoes both, while remembered references and thread
 * servers stay.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * One answer for every request until it is changed: an object is the JSON body, a number is the
 * HTTP status.
 */
let reply: object | number = {};
let sent: Awaited<ReturnType<typeof startCore>>['sent'];

const load = async () => ({
  ...(await import('./conversations')),
  ...(await import('~/core/api/files/files')),
  ...(await import('./sessionMarks')),
  ...(await import('./sessionSettings')),
  ...(await import('./threadAgents')),
  ...(await import('~/core/api/conversations/log')),
  ...(await import('~/core/api/conversations/refs')),
  ...(await import('~/core/net/routing/threadServers')),
});
let api: Awaited<ReturnType<typeof load>>;
let usualFetch: typeof fetch;

beforeAll(async () => {
  ({ sent } = await startCore(pairedWithBoth(), () => reply));
  api = await load();
  // Makes the title "Old plan" stand for session `s9`. The reply that mentions it depends on this:
  // `@[Old plan]` gets an entry in `refs`, while `@[New]`, which nobody registered, gets none.
  api.refTo('Old plan', 's9');
  usualFetch = fetch;
});

afterEach(() => {
  reply = {};
  sent.length = 0;
  vi.stubGlobal('fetch', usualFetch);
});

/**
 * Longer than a quote may be: of these 400 characters, the request must carry the first 300.
 */
const long = 'x'.repeat(400);
/**
 * What a new chat sends at least. The row with `root`, an empty `cwd` and `agents_md` but no new
 * project expects just this, whereas the one with `new_project` also sends `agents_md`, as false
 * when it isn’t given.
 */
const ask = { text: 'hi', target: 'new', parse: false };

// The presence of a key is meaningful to the server, so empty values must be left out.
test.each<[string, () => Promise<unknown>, object?]>([
  ['/reply', () => api.sendReply('a', 'hi'), { session: 'a', text: 'hi' }],
  [
    '/reply',
    () =>
      api.sendReply('a', 'see @[Old plan] @[New]', { replyTo: { id: 'm', text: long, part: true }, priority: true }),
    {
      session: 'a',
      text: 'see @[Old plan] @[New]',
      slot: 'high',
      reply_to: 'm',
      quote: 'x'.repeat(300),
      quote_part: true,
      refs: { 'Old plan': 's9' },
    },
  ],
  [
    '/reply',
    () => api.sendReply('a', 'hi', { replyTo: { id: 'm', text: '', part: true } }),
    { session: 'a', text: 'hi', reply_to: 'm' },
  ],
  ['/ask', () => api.askNewChat('hi', { agents_md: true, root: '/r', cwd: '', server: `${home}/` }), ask],
  [
    '/ask',
    () => api.askNewChat('hi', { new_project: 'p', repo: '', plan: true, server: home }),
    { ...ask, plan: true, new_project: 'p', agents_md: false },
  ],
  ['/commands?cwd=', () => api.fetchCommands({ agent: 'claude' })],
  ['/commands?cwd=%2Fp&agent=codex', () => api.fetchCommands({ cwd: '/p', agent: 'codex' })],
  ['/session/settings', () => api.fetchNewSessionSettings(undefined, 'claude', 'work')],
  ['/session/mute', () => api.setSessionMute('a', null), { session: 'a', muted: true }],
  ['/session/mute', () => api.setSessionMute('a', false), { session: 'a', muted: false }],
  ['/session/quiet', () => api.setSessionQuiet('a', null, 5), { session: 'a', until: null, at: 5 }],
  ['/session/quiet', () => api.setSessionQuiet('a', { rule: 'shifts' }), { session: 'a', rule: { rule: 'shifts' } }],
  ['/session/remind', () => api.setSessionRemind('a', false), { session: 'a', at: false }],
  ['/session/tags', () => api.setSessionTags('a', ['x'], []), { session: 'a', tags: ['x'], auto: [] }],
])('%s sends the expected request: %#', async (path, call, body) => {
  await call();
  // A call may also ask for `/features`, which isn’t what the table describes.
  const asked = sent.filter(({ path }) => path !== '/features');
  // The whole list is compared, so a second request fails the test as well. An empty quote must
  // take `quote_part` with it, and a mute of null is sent as true, unlike false.
  expect(asked.map(({ to, path, body }) => ({ to, path, body }))).toEqual([{ to: home, path, body }]);
});

test('a new chat starts on the server that was chosen', async () => {
  await api.askNewChat('hi', { server: other });
  expect(sent[0]?.to).toBe(other);
});

test('a change that the server only acknowledges has been made', async () => {
  // `reply` is `{}` up to the last step, so each result has to be built from the arguments. A
  // reminder at 9 held from 5 gives both numbers, and false gives null.
  expect(await api.setSessionArchived('a', true)).toEqual({ archived: true });
  expect(await api.setSessionRemind('a', 9, 5)).toMatchObject({ remind: { at: 9, held: 5 } });
  expect(await api.setSessionRemind('a', false)).toMatchObject({ remind: null });
  expect(await api.setSessionQuiet('a', null, 5)).toEqual({ quiet: { until: null, at: 5 }, quiet_rule: null });
  expect(await api.setSessionIssue('a', 'done')).toEqual({ issue: { state: 'done' } });
  expect(await api.setSessionTags('a', ['sea'])).toEqual({ tags: ['sea'] });
  expect(await api.closeSession('a')).toEqual({ closed: true });
  expect(await api.forwardMessage({ session: 'a', id: 'm', to: ['b'], text: 'hi' })).toMatchObject({ sent: ['b'] });
  // Here the server tells only a part. The missing `until` must come back as null, not undefined.
  reply = { quiet: { at: 5 } };
  expect(await api.setSessionQuiet('a', null, 5)).toMatchObject({ quiet: { until: null } });
});

test('a thread’s models come with their labels, or by name only', async () => {
  const opus = { id: 'opus', label: 'Opus 5' };
  // A model given as a bare string uses it as both id and label, so "mini" can be listed next to
  // entries with a label of their own.
  reply = { can: { model: true }, models: [opus, 'mini'] };
  expect((await api.fetchSessionSettings('a')).models).toMatchObject([opus, { id: 'mini', label: 'mini' }]);
});

test('an empty thread may come without messages, but an empty answer is none', async () => {
  reply = { session: 'a', messages: null };
  expect((await api.fetchConversationLog('a')).messages).toEqual([]);
  // Without `session` the answer isn’t a thread at all. Taking it for an empty one would show a
  // conversation as having no messages.
  reply = {};
  await expect(api.fetchConversationLog('a')).rejects.toThrow();
});

test('a background command that is gone already counts as stopped', async () => {
  // The command no longer runs, which is what the caller wanted, so 404 resolves. A 500 leaves
  // that open and must reject.
  reply = 404;
  await expect(api.stopThreadTask('a', 't')).resolves.toBeUndefined();
  reply = 500;
  await expect(api.stopThreadTask('a', 't')).rejects.toMatchObject({ status: 500 });
});

test('a chat that is handed over goes on at its own server', async () => {
  // `handed` is an id that nothing has seen before. It must take over the server of `quick`, or
  // later requests for it would go to the default one.
  api.rememberThreadServer('quick', other);
  reply = { handed_to: 'handed' };
  await api.handOffSession('quick', 'codex');
  expect(api.threadServer('handed')).toBe(other);
});

test('a late answer returns the current question; other failures return only the reason', async () => {
  const answer = () => api.sendSessionAnswer({ session: 'a', key: 'k', choice: 1 }, 'https://home.test');
  reply = { approval: { key: 'next', kind: 'permission' } };
  expect(await answer()).toMatchObject({ ok: true, res: { approval: { key: 'next' } } });

  // Replaces `fetch` to send a 409 with a body, since a number in `reply` sets only the status.
  const refuse = (payload: object) => vi.stubGlobal('fetch', async () => Response.json(payload, { status: 409 }));
  // The `approval` key marks the answer as late even when its value is null, which means that no
  // question is open now. Without the key, the refusal below counts as an ordinary failure.
  refuse({ error: 'late', approval: null });
  expect(await answer()).toEqual({ ok: false, changed: true, approval: null, error: 'late' });
  refuse({ error: 'no' });
  expect(await answer()).toMatchObject({ ok: false, changed: false, error: 'no', unanswered: false });
});

test.each([
  ['waits no more', 'working', { ok: true }],
  ['still waits', 'approval', { ok: false, error: expect.stringMatching(/^Could not reach/) }],
  ['is unknown', 'away', { ok: false, error: 'It isn’t known whether this arrived.' }],
])('after a lost response, an agent that %s tells whether it was answered', async (_, state, outcome) => {
  vi.stubGlobal('fetch', async (url: string) => {
    // The answer itself gets no response in any row. Only the question about the sessions that
    // follows can succeed, and for "away" that fails too.
    if (url.endsWith('/session/answer') || state === 'away') throw new TypeError('Failed to fetch');
    return Response.json({ sessions: [{ session: 'a', state }] });
  });
  // "working" means that the agent got its answer, so the lost response counts as success.
  // "approval" means that it is still waiting, so the failure is reported. With no state to go by,
  // neither may be claimed.
  expect(await api.sendSessionAnswer({ session: 'a', key: 'k', choice: 1 }, 'https://home.test')).toMatchObject(
    outcome,
  );
});
