/*
 * Table tests for the pure rules behind the agent rows and the machine checks. Each case overrides
 * a few fields of a signed-in, installed main login and compares the exact text or the exact order
 * of keys and names.
 */
import { expect, test } from 'vitest';
import type { HarnessEntry } from '~/core/api/settings/harnesses';
import { translate, translateRich } from '~/i18n/runtime';
import { harnessStatusLine, offeredActions, shownSetupRows } from './harnessRules';

/**
 * Binding makes a new function, so `rich` is attached to that one and not to the imported
 * `translate`.
 */
const t = Object.assign(translate.bind(null), { rich: translateRich });

const entry = (fields: Partial<HarnessEntry>): HarnessEntry => ({
  name: 'claude',
  profile: '',
  present: true,
  version: '',
  auth: 'in',
  account: '',
  installed_action: '',
  actions: ['install', 'login'],
  profiles: true,
  api_keys: [],
  ...fields,
});

const update = (behind: boolean | undefined, latest = '') => ({ name: 'claude', behind, latest });

// A missing agent hides even a known version. An undefined `behind` says nothing of updates
// although `latest` is '2', and the 'work' login leaves out the update text that a main login
// would show.
test.each([
  [{ present: false, version: '1' }, update(true), 'not installed'],
  [{ version: '1', account: 'ada' }, update(true, '2'), '1 · signed in (ada) · 2 is out'],
  [{ auth: 'out' }, update(true), 'installed · signed out · an update is out'],
  [{ auth: 'none' }, update(undefined, '2'), 'installed'],
  [{ profile: 'work' }, update(false), 'installed · signed in'],
])('the status of %j', (fields, known, line) => {
  expect(harnessStatusLine(t, entry(fields), known)).toBe(line);
});

test.each([
  [{}, undefined, false, ['install']],
  [{}, false, false, []],
  [{}, false, true, ['login', 'add']],
  [{ present: false, auth: '' }, false, true, ['install', 'login']],
  [{ profile: 'work', present: false, actions: [] }, undefined, true, ['remove']],
])('the keys of %j when behind is %s and advanced is %s', (fields, behind, advanced, keys) => {
  expect(offeredActions(entry(fields), update(behind), advanced)).toEqual(keys);
});

// A missing 'git' is no everyday check, so it brings up nothing outside advanced mode. In the last
// case 'codex' is unknown, which keeps 'speech' on show though it is absent, while the absent 'pi'
// is dropped.
test.each([
  [{ speech: 'ok', git: 'missing' }, false, []],
  [{ speech: 'ok', git: 'missing' }, true, ['speech', 'git']],
  [{ speech: 'absent', pi: 'absent', codex: 'unknown' }, false, ['speech', 'codex']],
])('of the checks %j, with advanced %s, shows %j', (states, advanced, names) => {
  const rows = Object.entries(states).map(([name, state]) => ({ name, state, kind: '', what: '', detail: '' }));
  expect(shownSetupRows(rows, advanced).map(({ name }) => name)).toEqual(names);
});
