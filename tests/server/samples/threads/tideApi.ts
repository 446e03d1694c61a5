/*
 * Describes one piece of unfinished work from two sides: the conversation about it and the state
 * of its repository. tideApiThread gives the thread and its issue, tideApiRepo the branch,
 * changes, commits and file texts. They share the session id, the forge address and the failed
 * checks, while the diffs and texts are constants that have to tell the same story. Times are
 * computed when either function is called.
 */
import { nowSeconds } from '~/lib/time';
import type { SampleRepo } from '../../subjects/threadTools/repository';
import { days, edits, hours, minutes, runs, scriptedThread } from './script';

const forge = 'https://forge.example/ada/harbour';

/**
 * Used for the pull request and for the commit 5d81e07, so both show the same result. The overall
 * state is a failure although one check is still pending.
 */
const failedChecks = {
  state: 'failure',
  url: `${forge}/actions/runs/311`,
  checks: [
    { name: 'lint', state: 'success' },
    { name: 'unit tests', state: 'failure', url: `${forge}/actions/runs/311/jobs/2` },
    { name: 'build', state: 'pending' },
  ],
};

/** A thread with changes that are not committed, an issue on the forge, and failing checks. */
export const tideApiThread = () =>
  scriptedThread({
    session: 'tide-api',
    title: 'Cache the tide API',
    project: 'harbour',
    age: 25 * minutes,
    recap: 'The cache works locally; the unit tests still fail on the forge.',
    row: {
      tags: ['api', 'performance'],
      issue: {
        state: 'open',
        opened: nowSeconds() - 2 * days,
        can_forge: true,
        forge: {
          repo: 'ada/harbour',
          number: 42,
          url: `${forge}/issues/42`,
          state: 'open',
          pr: { number: 44, url: `${forge}/pulls/44`, state: 'open', draft: true, ci: failedChecks },
        },
      },
    },
    exchanges: [
      [
        'The tide API asks the gauge service on every request. Can we cache it?',
        edits('src/api/tides.ts'),
        edits('src/api/cache.ts'),
        runs('Run the tests', 'npm test', '41 passed'),
        'Predictions are now kept for a day per station. The tests pass here, but the last push failed on the forge, so look at that before merging.',
      ],
    ],
  });

/**
 * The file as it stands after the change, so it has to match the added and unchanged lines of
 * tidesDiff. Backticks and placeholders are escaped to stay literal text; otherwise this template
 * would try to fill in station and date itself.
 */
const tides = `import { cached } from './cache';
import { askGauge } from './gauge';

const day = 24 * 60 * 60;

export async function tidesFor(station: string, date: string) {
  const key = \`\${station}:\${date}\`;
  const readings = await cached(key, day, () => askGauge(station, date));
  return readings.filter(isTurningPoint);
}
`;

/**
 * The hunk headers count lines: the first covers 3 old and 5 new ones, the second 3 and 4. Update
 * them with the text. Unchanged blank lines consist of a single space, the marker for context in a
 * unified diff, so trimming trailing spaces would damage it.
 */
const tidesDiff = `@@ -1,3 +1,5 @@
+import { cached } from './cache';
 import { askGauge } from './gauge';
 
+const day = 24 * 60 * 60;
 
@@ -4,3 +6,4 @@ export async function tidesFor(station: string, date: string) {
-  const readings = await askGauge(station, date);
+  const key = \`\${station}:\${date}\`;
+  const readings = await cached(key, day, () => askGauge(station, date));
   return readings.filter(isTurningPoint);
 }
`;

const gaugeDiff = `@@ -8,3 +8,3 @@ export async function askGauge(station: string, date: string) {
   const url = gaugeUrl(station, date);
-  const response = await fetch(url);
+  const response = await fetch(url, { signal: AbortSignal.timeout(5_000) });
   return response.json();
`;

/**
 * The range -0,0 marks a file that did not exist before. Its three added lines are the same as the
 * README text in tideApiRepo.
 */
const readmeDiff = '@@ -0,0 +1,3 @@\n+# Harbour\n+\n+Tides and berths for the sailing club.\n';

export function tideApiRepo(): SampleRepo {
  // Fills in a pushed commit that changes the gauge file; the entries below spread it first and
  // then override what differs. The short hash is padded with zeros to the 40 characters of a full
  // SHA-1, so 9f3c2ab remains its prefix and can still be used to refer to it.
  const commit = (full: string, subject: string, age: number) => ({
    full: full.padEnd(40, '0'),
    subject,
    author: 'Ada',
    at: nowSeconds() - age,
    pushed: true,
    url: `${forge}/commit/${full}`,
    files: [{ path: 'src/api/gauge.ts', status: 'M', diff: gaugeDiff }],
  });
  // The changes cover a modified, an untracked, a renamed, a deleted and an added binary file.
  // Each of the five paths appears once under who, either with one of the two threads or as
  // unclaimed, so a new change needs an entry there too. debug.log has a text but is listed as
  // ignored instead of changed. Commits run from newest to oldest, and the newest is not pushed,
  // so it has neither a link nor check results.
  return {
    head: {
      branch: 'cache-tides',
      default_branch: 'main',
      behind: 1,
      remote: { host: 'forge.example', kind: 'forgejo' },
      links: { branch: `${forge}/src/branch/cache-tides`, compare: `${forge}/compare/main...cache-tides` },
    },
    changes: [
      { path: 'src/api/tides.ts', status: 'M', diff: tidesDiff },
      { path: 'src/api/cache.ts', status: '??' },
      { path: 'src/api/stations.ts', status: 'R', from: 'src/ports.ts' },
      {
        path: 'src/poll.ts',
        status: 'D',
        diff: '@@ -1,2 +0,0 @@\n-// Asks the gauge every minute.\n-setInterval(poll, 60_000);\n',
      },
      { path: 'docs/cache.png', status: 'A', binary: true },
    ],
    commits: [
      { ...commit('9f3c2ab', 'Name the stations by their gauge', hours), pushed: false, url: '' },
      {
        ...commit('5d81e07', 'Give up on the gauge after five seconds', 3 * hours),
        body: 'A slow gauge service held every request open.\nFive seconds is twice its slowest answer last month.',
        ci: failedChecks,
      },
      {
        ...commit('c40b9d1', 'Describe the project', 4 * days),
        files: [{ path: 'README.md', status: 'A', diff: readmeDiff }],
        ci: { state: 'success' },
      },
    ],
    texts: {
      'README.md': '# Harbour\n\nTides and berths for the sailing club.\n',
      'debug.log': 'gauge answered in 2.4 s\n',
      'src/api/cache.ts': 'const entries = new Map<string, { value: unknown; until: number }>();\n',
      'src/api/stations.ts': "export const stations = ['north-pier', 'lighthouse'];\n",
      'src/api/tides.ts': tides,
    },
    ignored: ['debug.log'],
    who: {
      threads: [
        {
          session: 'tide-api',
          title: 'Cache the tide API',
          here: true,
          files: [{ path: 'src/api/tides.ts' }, { path: 'src/api/cache.ts' }, { path: 'src/poll.ts', how: 'shell' }],
        },
        {
          session: 'tide-tests',
          title: 'Fix the tide table tests',
          files: [{ path: 'src/api/stations.ts' }],
          commits: ['9f3c2ab'],
        },
      ],
      unclaimed: { files: ['docs/cache.png'] },
    },
  };
}
