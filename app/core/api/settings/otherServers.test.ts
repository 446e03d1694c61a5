/*
 * Checks that a setting changed here stays changed while the server only acknowledges it and its
 * reads still give the old value. One core is started for all tests, with a fake server that
 * answers each GET with whatever `record` holds at that moment. Tests set `record`, call the api
 * functions, and compare the results or the requests collected in `sent`. The last test replaces
 * `fetch` itself, to control how long an answer takes.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * Imported on call, because static imports would run these modules before `beforeAll` has started
 * the core.
 */
const load = async () => ({
  ...(await import('./agents')),
  ...(await import('./harnesses')),
  ...(await import('./models')),
  ...(await import('./presets')),
  ...(await import('./settings')),
  ...(await import('~/core/api/account/outsideAccounts')),
  ...(await import('~/core/api/conversations/repository')),
  ...(await import('~/core/api/organiser/org')),
  ...(await import('~/core/api/server/serverSetup')),
  ...(await import('~/core/api/speech/speechSettings')),
  ...(await import('~/core/api/speech/voices')),
  ...(await import('~/core/api/media/musicBed')),
  ...(await import('~/core/api/media/watch')),
  ...(await import('~/core/device/readMode')),
  ...(await import('~/core/search/search')),
});
let api: Awaited<ReturnType<typeof load>>;
let sent: Awaited<ReturnType<typeof startCore>>['sent'];
/** What the server has; it only acknowledges changes. */
let record: object = {};

beforeAll(async () => {
  // `record` is looked up at each request, so a test can replace it at any time. The empty answer
  // to a change has none of a record's essentials, so `serverRecord` has to read after it.
  ({ sent } = await startCore(pairedWithBoth(), ({ method }) => (method === 'GET' ? record : {})));
  api = await load();
});

beforeEach(() => {
  // Emptied in place: the core goes on adding to this same array.
  sent.length = 0;
});

const there = { server: home };

test.each<[string, () => Promise<unknown>, object]>([
  ['/map/history/settings', () => api.saveHistoryKeep(30), { keep_days: 30 }],
  ['/harnesses/logout', () => api.logoutHarness('pi', '', there), { exit: 0 }],
  ['/accounts/trakt/signout', () => api.signOutTrakt(), { set_up: true, signed_in: false }],
])('an acknowledgement of %s keeps what was asked', async (path, change, kept) => {
  expect(await change()).toMatchObject(kept);
  // Comparing the whole list also shows that no read follows these changes.
  expect(sent.map((request) => request.path)).toEqual([path]);
});

test('a setting that was just changed doesn’t flip back while its server is behind', async () => {
  // One object serves all the reads below, as each schema takes only its own fields. Its values
  // differ from those set, so a read that lost the change would show, for example, "claude"
  // instead of "pi".
  record = { enabled: false, level: 'quiet', set: false, applies: true, on: false, mode: 'open', effective: 'claude' };
  await api.setReadReceiptDefault('reply', there);
  await Promise.all([
    api.setThinkingDefault(true, there),
    api.saveSpeechDefault('all', there),
    api.setFeedback(true, there),
  ]);
  await Promise.all([api.saveDefaultAgent('pi', there), api.saveHistoryKeep(30), api.setSpeechBalance(-40, there)]);
  expect(await api.fetchReadReceiptSettings(there)).toEqual({ mode: 'reply' });
  expect(api.readReceiptMode('room').mode).toBe('reply');
  expect(await api.fetchThinkingDefault(there)).toEqual({ enabled: true });
  expect(await api.fetchSpeechDefault(there)).toEqual({ level: 'all', set: true });
  expect(await api.fetchFeedbackSettings(there)).toMatchObject({ on: true });
  expect(await api.fetchAgentSettings(there)).toMatchObject({ effective: 'pi' });
  expect(await api.fetchSpeechBalance(there)).toEqual({ balance: -40 });
  expect(await api.fetchLocationHistorySettings()).toEqual({ keep_days: 30 });
});

test.each<[() => Promise<unknown>, object, object]>([
  [() => api.setServerLanguage('de', there), { languages: [{ code: 'de', name: 'Deutsch' }] }, { language: 'de' }],
  [
    () => api.setModel('titles', 'large', there),
    { roles: [{ key: 'titles', model: 'small' }] },
    { roles: [{ model: 'large' }] },
  ],
  [() => api.saveSpeedReset(true, home), { starts: [1, 1.5] }, { reset: true, starts: [1, 1.5] }],
  [() => api.saveSttSettings({ chosen: 'quill' }, home), { choices: [{ name: 'quill' }] }, { chosen: 'quill' }],
  [() => api.setSpeechVoice('phone', 'Anna', home), { voices: [{ name: 'Anna' }], voice: 'Bo' }, { voice: 'Anna' }],
  [() => api.setSessionVoice('tide', 'Anna'), { voices: [{ name: 'Anna' }] }, { voice: 'Anna' }],
  [
    () => api.saveMusicBedSettings({ level: 3 }, home),
    {
      settings: [
        { id: 'level', value: 1 },
        { id: 'fade', value: 2 },
      ],
    },
    { settings: [{ value: 3, set: true }, { value: 2 }] },
  ],
  [() => api.setWatchOpenIn('app', true), { open_in: [{ id: 'app' }] }, { open_in: [{ on: true }] }],
])(
  'a record that a change doesn’t answer with is read, and may be from before it: %#',
  async (change, before, after) => {
    // It stays like this after the change too, so the new value can only come from what was noted
    // here. For `setModel`, the read gives "small" and the noted change lays "large" over it.
    record = before;
    expect(await change()).toMatchObject(after);
  },
);

test.each<[() => Promise<unknown>, () => Promise<unknown>, object]>([
  [
    () => api.saveMusicBedSettings({ gap: 9 }, home),
    () => api.saveMusicBedSettings({ gap: null }, home),
    { settings: [{ id: 'gap', value: 2, set: false }] },
  ],
  [
    () => api.savePersonaScope({ trusted_models: ['large'] }, there),
    () => api.savePersonaScope({ trusted_models: null }, there),
    { scope: {}, trusted_models: ['small'] },
  ],
])('a return to the default shows what the server has, not what was chosen before: %#', async (choose, reset, held) => {
  // After the first change, "large" lies over the server's "small". The reset must take its value
  // from the plain read, since the record with changes laid over it would still give "large".
  record = held;
  await choose();
  expect(await reset()).toMatchObject(held);
});

test('what is ticked or chosen within seconds stays, though the server only acknowledges and is behind', async () => {
  const choices = ['ann', 'bo', 'cy'].map((name) => ({ name }));
  record = { groups: [{ id: 'music', fields: [{ id: 'people', choices }] }] };
  // One after the other, as each tick sends the whole list: the second must send "ann,bo" although
  // the server's record never shows "ann" as chosen.
  for (const name of ['ann', 'bo']) await api.tickPersonalChoice('people', name, true, there);
  const posted = sent.filter(({ method }) => method === 'POST').map(({ body }) => body);
  expect(posted).toEqual([{ values: { people: 'ann' } }, { values: { people: 'ann,bo' } }]);
  const [group] = (await api.fetchPersonalSettings(there)).groups ?? [];
  expect(group?.fields[0]?.choices?.map(({ chosen }) => chosen)).toEqual([true, true, false]);

  record = { language: 'en', locales: [{ code: 'de-AT', name: 'Österreich', language: 'de' }] };
  // The language comes from the chosen locale's entry, as the record itself still says "en".
  expect(await api.setServerLocale('de-AT', there)).toMatchObject({ language: 'de', locale: 'de-AT' });
});

test('what a server has to fetch first may take 40 s, and is asked for once', async () => {
  vi.useFakeTimers();
  const asked = vi.fn(
    (_url: string, { signal }: RequestInit) =>
      new Promise<Response>((resolve, reject) => {
        setTimeout(() => resolve(Response.json({ rows: [{ name: 'speech' }] })), 40_000);
        // Rejects on abort as the real `fetch` does, so a time limit below 40 s would fail the
        // test.
        signal?.addEventListener('abort', () => reject(signal.reason));
      }),
  );
  const { fetch } = globalThis;
  vi.stubGlobal('fetch', asked);
  // Started together and not awaited yet: no answer comes until the fake clock is moved on.
  const reads = [
    api.fetchSetup(there),
    api.fetchOrgSetup(),
    api.fetchHarnessUpdates(true, there),
    api.fetchRepoWho('tide'),
    api.fetchSearch('tide', { session: 'tide', translate: true }),
  ];
  await vi.advanceTimersByTimeAsync(40_000);
  expect(await reads[0]).toMatchObject({ rows: [{ name: 'speech' }] });
  await Promise.all(reads);
  // One call for each read, so none was repeated during the wait.
  expect(asked).toHaveBeenCalledTimes(reads.length);
  vi.stubGlobal('fetch', fetch);
});
