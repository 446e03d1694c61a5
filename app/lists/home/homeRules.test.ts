/*
 * Checks the rules behind the home page: memory pressure, the facts about a machine, working
 * times, quick starts and the prompt about an alert. Hosts are built by parsing a small dashboard
 * with the real schema, so the rules get the shape that they get in the app. Most expectations are
 * English texts, which is why the language is loaded before the first test.
 */
import * as v from 'valibot';
import { beforeAll, expect, test } from 'vitest';
import { type DashboardHost, dashboard } from '~/core/sessions/reads/dashboardAnswer';
import { loadLanguage, type Translate, translate } from '~/i18n/runtime';
import { alertPrompt } from '~/lists/home/dashboardRules';
import { formatWorkingTime, quickStarts } from './dashboardRules';
import { machineFacts, memoryPressure } from './machineFacts';

const t = translate as Translate;
/**
 * Only the name is preset; a test adds just the fields that it is about.
 */
const host = (fields: object) => v.parse(dashboard, { hosts: [{ name: 'desk', ...fields }] }).hosts[0] as DashboardHost;

beforeAll(() => loadLanguage('en'));

// The first three shares are about 0.49, 0.75 and 0.88, one for each level. The next two show that
// the flags win over the numbers, and `strained` over `tight`. A total of 0 gives no share at all.
test.each([
  [{ mem_used_mb: 1_000, mem_total_mb: 2_048 }, 'ok'],
  [{ mem_used_mb: 1_536, mem_total_mb: 2_048 }, 'warm'],
  [{ mem_used_mb: 1_800, mem_total_mb: 2_048 }, 'tight'],
  [{ mem_used_mb: 1, mem_total_mb: 2_048, tight: true }, 'tight'],
  [{ tight: true, strained: true }, 'strained'],
  [{ mem_used_mb: 1, mem_total_mb: 0 }, 'unknown'],
])('the memory pressure of %j is %s', (fields, pressure) => {
  expect(memoryPressure(host(fields))).toBe(pressure);
});

// The time is 1,000, so a machine seen at 955 was there 45 earlier, which reads as just now. 1,023
// MB stays in megabytes while 1,024 turns into 1.0 GB, and `local` keeps the tailnet line out.
test.each([
  [{ local: true, swap_total_mb: 0 }, []],
  [{ local: true, mem_used_mb: 1_023, mem_total_mb: 1_024 }, ['Memory: 1023 MB used of 1.0 GB · ? free']],
  [{ local: true, swap_total_mb: 512, shell: {} }, ['Swap: ? used of 512 MB', 'Mivora Shell: unknown']],
  [
    { local: true, sessions: 0, reaper: { mode: 'dry-run' } },
    ['Sessions: 0 open', 'Idle closer: has not run (dry run)'],
  ],
  [{ online: false, last_seen: 955 }, ['Tailnet: offline, last seen just now']],
])('a machine that reports %j tells %j', (fields, facts) => {
  expect(machineFacts(t, host(fields), 1_000).map(({ term, value }) => `${term}: ${value}`)).toEqual(facts);
});

// -3 is raised to 0, 59.6 rounds to 60 and so moves on to minutes, and 3,660 seconds are 61
// minutes.
test('a working time has two units', () => {
  expect([-3, 59, 59.6, 61, 3_660].map((s) => formatWorkingTime(t, s))).toEqual([
    '0s',
    '59s',
    '1m 00s',
    '1m 01s',
    '1h 01m',
  ]);
});

// Without agents Claude is assumed. `gemini` is not among the quick start agents, so Codex leads.
// Claude leads even when listed second, and Codex then gets the first place only.
test.each([
  [[], ['a · Claude', 'b · Claude']],
  [
    ['gemini', 'codex'],
    ['a · Codex', 'b · Codex'],
  ],
  [
    ['codex', 'claude'],
    ['a · Claude', 'b · Claude', 'a · Codex'],
  ],
])('with the agents %j, quick start offers %j', (names, labels) => {
  // The `&` and the slashes in the path show whether the link encodes them.
  const places = ['a', 'b'].map((name) => ({ name, path: `/r&d/${name}`, mail: undefined }));
  const starts = quickStarts({ places, agents: names.map((name) => ({ name, present: true })) });
  expect(starts.map(({ label }) => label)).toEqual(labels);
  expect(starts.at(-1)?.to).toMatch(/^\/new\?cwd=%2Fr%26d%2F[ab]&agent=\w+$/);
});

test('the request about an alert names its host, detail and fix', () => {
  expect(alertPrompt({ host: 'attic', title: 'Disk full', detail: '91%', fix: 'Prune' })).toMatch(
    /^An alert from attic: Disk full\n\nDetail:\n91%\n\nSuggested fix: Prune\n\nLook into it/,
  );
});
