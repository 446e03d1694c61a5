/*
 * Covers how server flags are read, stored, refreshed and used, from the defaults for a bare
 * answer to the time stamped on a change. Each test starts a core with its own storage and server
 * answers, then imports the modules, so flags kept in memory by one test don't decide another. The
 * clock is fake: retries, time limits and the age of flags advance only when a test moves it.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

beforeEach(() => void vi.useFakeTimers());

test('the flags of an answer', async () => {
  await startCore({});
  const { normalizeFeatures } = await import('./features');
  const allowed = { methods: { 'messaging-bridges': true } };
  // Defaults differ by flag: music is absent and counts as on, whereas mute needs a real `true`,
  // so the text `'yes'` leaves it off.
  expect(normalizeFeatures({ org: false, mail: true, mute: 'yes', personal_use: allowed })).toMatchObject({
    org: false,
    music: true,
    mail: true,
    mute: false,
    bridges_allowed: true,
  });
  const targets = { convert_targets: ['codex', 1] };
  // Targets count only together with `convert: true`. Even then the list is filtered entry by
  // entry: the number 1 goes and `codex` stays.
  expect(normalizeFeatures(targets)).toMatchObject({ convert_targets: [], bridges_allowed: false });
  expect(normalizeFeatures({ ...targets, convert: true }).convert_targets).toEqual(['codex']);
});

// `undefined` stands for a server that has not answered. Advanced mode overrides a refusal of
// personas, but it can't supply mute, which the server must support, and it shows bridges only
// where `bridges_allowed` is set.
test.each([
  ['personas', undefined, false, true],
  ['personas', { personas: false }, false, false],
  ['personas', { personas: false }, true, true],
  ['mute', undefined, true, false],
  ['mute', { mute: true }, false, true],
  ['bridges', undefined, true, false],
  ['bridges', { bridges: false, bridges_allowed: true }, false, false],
  ['bridges', { bridges: false, bridges_allowed: true }, true, true],
] as const)('whether %s shows, by what its server says and in advanced mode', async (flag, said, advanced, shows) => {
  await startCore({});
  const { isOffered, normalizeFeatures } = await import('./features');
  // Fills in the flags that a case leaves out with their defaults, but keeps `undefined` as it is,
  // since no answer differs from an answer without flags.
  expect(isOffered(flag, said && { ...normalizeFeatures({}), ...said }, advanced)).toBe(shows);
});

test('a server that was away is asked again once it answers', async () => {
  let isAway = true;
  await startCore(pairedWithBoth(), ({ to }) => (to === other && isAway ? 'down' : { mute: true }));
  const { refreshFeaturesOf, serverHasFlag } = await import('./features');
  void refreshFeaturesOf(other);
  await vi.advanceTimersByTimeAsync(5_000);
  isAway = false;
  expect(serverHasFlag(other, 'mute')).toBe(false);
  // At 20 seconds in all, the flag is there without a second call of `refreshFeaturesOf`.
  await vi.advanceTimersByTimeAsync(15_000);
  expect(serverHasFlag(other, 'mute')).toBe(true);
});

test('concurrent readers cause one request, repeated after a minute', async () => {
  const { sent, storage } = await startCore(pairedWithBoth(), ({ to }) => (to === home ? { mute: true } : 404));
  const { refreshFeatures, serverHasFlag } = await import('./features');
  const { refreshServices } = await import('~/core/net/routing/services');
  const read = () => [serverHasFlag(home, 'mute'), serverHasFlag(other, 'mute')];
  expect(read()).toEqual([false, false]);
  // Overlapping calls share the request under way, even those that pass `true`. Two reads and four
  // refreshes end in three requests: the flags of both servers and the services of home.
  const asks = () => Promise.all([refreshFeatures(), refreshFeatures(true), refreshServices(), refreshServices(true)]);
  await asks();
  expect(read()).toEqual([true, false]);
  expect(sent.map(({ to, path }) => to + path).sort()).toEqual([
    `${home}/features`,
    `${home}/settings/services`,
    `${other}/features`,
  ]);
  // What is stored is the normalized answer: `org` is true although the server sent only `mute`.
  expect(JSON.parse(storage.get(`mivora.features.${home}`) ?? '')).toMatchObject({ mute: true, org: true });
  // One millisecond short of a minute the flags still count as fresh. The next millisecond makes
  // it 60,000 and allows one more request.
  vi.advanceTimersByTime(59_999);
  await refreshFeatures();
  expect(sent).toHaveLength(3);
  vi.advanceTimersByTime(1);
  await refreshFeatures();
  expect(sent).toHaveLength(4);
});

test('the votes on music are those of the server that plays it, which is given up when it doesn’t answer', async () => {
  // The registry of home places music on the other server, so the vote flag has to come from
  // there.
  const services = [{ id: 'music', routes: ['/music'], server: { base: other } }];
  const stored = { ...pairedWithBoth(), [`mivora.services.${home}`]: JSON.stringify({ services }) };
  await startCore(stored, ({ to }) => (to === other ? { music_voted: true } : 'silent'));
  expect(await (await import('./features')).hasMusicVoted()).toBe(true);
  await startCore(stored, () => 'silent');
  const silent = (await import('./features')).hasMusicVoted();
  // The clock must move before the result is awaited, or the wait for the silent server would
  // never end. Giving up yields false, not an error.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await silent).toBe(false);
});

test('a server that announces its new address is asked there again', async () => {
  const moved = 'https://moved.test';
  const { sent } = await startCore(pairedWithBoth(), ({ to }) => (to === home ? { moved_to: moved } : { mail: true }));
  const { refreshFeatures, storedFeatures } = await import('./features');
  await refreshFeatures();
  await vi.runAllTimersAsync();
  // The token of home goes along to the new address, so the pairing survives the move. The flags
  // are then found under that address.
  expect(sent.map(({ to, token }) => [to, token])).toEqual([
    [home, 'home-token'],
    [moved, 'home-token'],
  ]);
  expect(storedFeatures(moved)?.mail).toBe(true);
});

test('a change of a thread carries its time where the server can use it', async () => {
  vi.setSystemTime(5_500);
  await startCore({ ...pairedWithBoth(), [`mivora.features.${home}`]: '{"mute":true}' });
  const { stampChangedAt } = await import('./features');
  const stamp = (path: string, body: unknown, server = home) => stampChangedAt('POST', path, body, server);
  // The time is in whole seconds, rounded down: 5,500 ms become 5.
  expect(stamp('/session/mute', { muted: true })).toEqual({ muted: true, changed_at: 5 });
  expect(stamp('/session/mute', {}, 'phone:bridges')).toEqual({ changed_at: 5 });
  // A time that the body already carries is kept.
  expect(stamp('/session/mute', { changed_at: 1 })).toEqual({ changed_at: 1 });
  // Nothing is stored for this server, so the body goes out unchanged.
  expect(stamp('/session/mute', {}, other)).toEqual({});
  // Reading is stamped only when the body has a `mode`, and sealing is not stamped even for a
  // server that can use the time.
  expect(stamp('/session/read', {})).toEqual({});
  expect(stamp('/session/read', { mode: 'open' })).toHaveProperty('changed_at');
  expect(stamp('/session/seal', {})).toEqual({});
});
