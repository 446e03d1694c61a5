/*
 * Runs edits of shared lists and forms against a fake server whose reads can lag behind its own
 * saves or contain another device's changes. Each test sets `record` for what is read and `answer`
 * for what a change returns, calls the api, then checks the bodies in `posted` or the value shown.
 * What was changed here must survive an old read, and what another device added must survive the
 * next save.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

const there = { server: home };
/** What the server says it has, which may be some seconds old, and how it answers a change. */
let record: object;
/**
 * An empty object says nothing of the change, so what the app then shows has to come from the
 * change it asked for.
 */
let answer: object;
let isDown = false;
let posted: unknown[];

const load = async () => ({
  ...(await import('./settings')),
  ...(await import('./presets')),
  ...(await import('~/core/api/organiser/projects')),
});
let api: Awaited<ReturnType<typeof load>>;

beforeEach(async () => {
  posted = [];
  answer = {};
  isDown = false;
  await startCore(pairedWithBoth(), ({ method, body }) => {
    // A GET gets the same `record` whatever its path, and `isDown` fails reads only: changes are
    // still collected and answered.
    if (method === 'GET') return isDown ? 500 : record;
    posted.push(body);
    return answer;
  });
  api = await load();
});

test('accents that are added in a row are all sent, with what another device has added, and show at once', async () => {
  const locales = ['GB', 'AU', 'IE', 'IN'].map((region) => ({ code: `en-${region}`, name: region, language: 'en' }));
  const language = (...accents: string[]) => ({ language: 'en', locale: 'en-GB', locales, accents });
  record = language('en-GB');
  await api.tickAccent('en-AU', true, there);
  expect((await api.tickAccent('en-IE', true, there)).accents).toEqual(['en-GB', 'en-AU', 'en-IE']);
  // This read knows en-AU and another device's en-IN, but not yet en-IE. The noted en-IE is laid
  // over it and comes last, so removing en-GB sends en-AU, en-IN, en-IE.
  record = language('en-GB', 'en-AU', 'en-IN');
  await api.tickAccent('en-gb', false, there);
  expect(posted).toEqual([
    { accents: ['en-GB', 'en-AU'] },
    { accents: ['en-GB', 'en-AU', 'en-IE'] },
    { accents: ['en-AU', 'en-IN', 'en-IE'] },
  ]);
});

test('an accent isn’t added to a list that can’t be read, and stays when what was changed can’t be read', async () => {
  record = {};
  await expect(api.tickAccent('en-AU', true, there)).rejects.toThrow();
  expect(posted).toEqual([]);
  record = { language: 'en', locales: [], accents: ['en-GB'] };
  await api.fetchLanguageSettings(there);
  // The change still succeeds but its answer names no language, so "de" must come from the change
  // laid over the settings read before.
  isDown = true;
  expect((await api.setServerLanguage('de', there)).language).toBe('de');
});

test('an edited list of a persona keeps what another device has added to it since', async () => {
  const scope = (...agents: string[]) => ({ scope: { ada: { agents, projects: ['tide'] } } });
  record = scope('claude');
  const shown = await api.fetchPersonaScope(there);
  record = scope('claude', 'pi');
  // Against the form shown, this edit removes claude and adds codex. Applied to the newer claude
  // and pi, that gives pi and codex.
  const edit = { id: 'ada', agents: ['codex'], projects: ['tide'] };
  expect((await api.savePersonaScope(edit, there, shown)).scope.ada?.agents).toEqual(['pi', 'codex']);
  await api.savePersonaScope({ id: 'ada', agents: null, projects: null }, there);
  expect(posted).toEqual([
    { id: 'ada', agents: ['pi', 'codex'], projects: ['tide'] },
    { id: 'ada', agents: null, projects: null },
  ]);
});

test('what was saved of a preset or of a group of fields takes back nothing that another device has saved since', async () => {
  vi.useFakeTimers({ now: Date.now() });
  const preset = (model: string, prompt = '') => ({ presets: [{ name: 'Review', model, prompt }] });
  record = preset('small');
  const [shown] = await api.readPresetsToEdit(there);
  // The function sets the model alone, so laying it over a later read leaves that read's prompt as
  // it is.
  if (shown) await api.savePreset({ ...shown, model: 'large' }, there, (now) => ({ ...now, model: 'large' }));
  vi.advanceTimersByTime(12_000);
  record = preset('large', 'Look twice.');
  expect(await api.readPresetsToEdit(there)).toMatchObject(preset('large', 'Look twice.').presets);

  const choices = (...chosen: string[]) => ['ann', 'bo', 'cy'].map((name) => ({ name, chosen: chosen.includes(name) }));
  const group = (town: string, ...chosen: string[]) => ({
    groups: [
      {
        id: 'me',
        fields: [
          { id: 'town', value: town },
          { id: 'people', choices: choices(...chosen) },
        ],
      },
    ],
  });
  record = group('Truro', 'ann');
  answer = group('Falmouth', 'ann');
  await api.savePersonalSettings({ town: 'Falmouth' }, there);
  vi.advanceTimersByTime(12_000);
  // The answer to the saved town had only ann ticked. Taking more than the town from it would lose
  // bo here; instead ann and bo are read, cy is added, and all three are sent as one string.
  record = group('Falmouth', 'ann', 'bo');
  await api.tickPersonalChoice('people', 'cy', true, there);
  vi.useRealTimers();
  expect(posted.at(-1)).toEqual({ values: { people: 'ann,bo,cy' } });

  const count = posted.length;
  // Without groups there are no choices to build the list from, so the tick throws before it
  // posts.
  record = {};
  await expect(api.tickPersonalChoice('people', 'bo', false, there)).rejects.toThrow();
  expect(posted.length).toBe(count);
});

test('project folders show as they were changed where the server only says OK and its lists are behind', async () => {
  const roots = [{ path: '/a', default: true }, { path: '/b', missing: true }, { path: '/c' }];
  // Both keys are filled because the project and preset reads share this record. It stays as it is
  // through all three changes, still listing /a as the default and /b as missing.
  record = { roots, project_roots: roots };
  await api.recreateProjectRoot('/b', there);
  await api.setDefaultProjectRoot('/b', there);
  const { roots: shown } = await api.removeProjectRoot('/a', there);
  expect(shown).toMatchObject([
    { path: '/b', default: true, missing: false },
    { path: '/c', default: false },
  ]);
  expect((await api.fetchPresets(there)).project_roots).toEqual(shown);
});
