/*
 * Builds the four threads of one project, each in another state: finished, waiting for a
 * permission, waiting for answers, and ended. A script gives each its past messages and age. Where
 * a question is open, `ask` puts it to the user and `afterAnswer` holds the function that makes
 * the agent's next turn from the answer. The threads are made anew at each call, so their ages
 * count from then.
 */
import type { QuestionAnswer } from '~/core/thread/answers';
import { nowSeconds } from '~/lib/time';
import { permission, question, questions } from '../../fixtures';
import type { Json } from '../../http/answers';
import type { SampleThread, Turn } from '../../SampleThread';
import { days, edits, minutes, reads, runs, scriptedThread, searches, thinks } from './script';

const project = 'harbour';

/**
 * The numbers fit the script below: three failures in Bergen and one in Ostend are the four of the
 * first test run, and with the 61 that passed they make the 65 of the last. Inner backticks are
 * escaped because the report is a template string.
 */
const report = `The tests are green again. Two things were wrong:

1. The tide table was read in **local time**, so the hour in which the clocks went back was counted twice.
2. \`parseHeight()\` took a decimal comma for a thousands separator.

\`\`\`ts
export const parseHeight = (text: string) =>
  Number(text.trim().replace(',', '.'));
\`\`\`

| harbour | before | after |
|---|---|---|
| Bergen | 3 failed | green |
| Ostend | 1 failed | green |

The change is in \`src/tides/parse.ts\`. Shall I also fix the older tables?`;

/**
 * The report comes last because it closes with a question, which the suggestions then answer.
 */
function tideTests(): SampleThread {
  const thread = scriptedThread({
    session: 'tide-tests',
    title: 'Fix the tide table tests',
    project,
    age: 12 * minutes,
    recap: 'Both causes are fixed; the older tables are still open.',
    exchanges: [
      [
        'The tide tests have been failing since Sunday. Can you take a look?',
        runs('Run the tests', 'npm test -- tides', '4 failed, 61 passed'),
        runs('Check recent commits', 'git log --since=saturday --oneline', 'no commits'),
        'Four tests fail, three for Bergen and one for Ostend. Nobody has committed since Friday, so the cause must be the date or the data.',
      ],
      [
        'Didn’t the clocks change on Sunday? Go ahead and fix it.',
        thinks('The clock change explains Bergen. Ostend is off by a factor of 100, which is a different bug.'),
        reads('src/tides/parse.ts'),
        edits('src/tides/parse.ts'),
        runs('Run the tests', 'npm test -- tides', '65 passed'),
        report,
      ],
    ],
  });
  // Set on the finished thread, since suggestions are no part of the script. Each text becomes an
  // object that names the agent as its source.
  thread.more.suggestions = ['Yes, fix the older tables', 'Commit this first'].map((text) => ({
    text,
    source: 'agent',
  }));
  return thread;
}

/**
 * The script stops where the agent wants to try the publish, and the permission asked below takes
 * over from there.
 */
function release(): SampleThread {
  const thread = scriptedThread({
    session: 'release',
    title: 'Publish version 2.4',
    project,
    age: 2 * minutes,
    recap: 'Waiting for your permission to try the publish.',
    exchanges: [
      [
        'What has changed since 2.3?',
        runs('List the commits', 'git log v2.3.0..HEAD --oneline', '17 commits'),
        'There are 17 commits. Users will notice three of them:\n\n1. Tide charts work offline.\n2. Heights can be shown in feet.\n3. Search finds “Saint-Malo” when you type “st malo”.\n\nNothing breaks the API, so this is a minor release.',
      ],
      [
        'Good. Write the changelog and publish it.',
        edits('CHANGELOG.md'),
        runs('Raise the version', 'npm version minor', 'v2.4.0'),
        runs('Build', 'npm run build', 'built in 3.2 s'),
        'The changelog is written and the build is clean. I’d like to do a dry run first, to see which files go into the package.',
      ],
    ],
  });
  // The spread copies the shared sample, so that this thread can have its own time without
  // changing the sample. 90 seconds ago lies within the thread's age of two minutes.
  thread.ask({ ...permission, asked_at: nowSeconds() - 90 });
  // Choice 3 is the refusal: the turn is a text alone, and no command is run. Every other choice
  // adds the dry run as work before the closing text.
  thread.afterAnswer = ({ choice }) =>
    choice === 3
      ? { text: 'Nothing is published. The changelog and the build are ready for when you want to go on.' }
      : {
          work: [runs('Try the publish', 'npm publish --dry-run', '31 files, 62 kB')],
          text: 'The dry run went well: the package has 31 files, and nothing is in it that shouldn’t be. Version 2.4 can go out whenever you say so.',
        };
  return thread;
}

/** The chosen options and the user's own words, as the record of a question has them. */
const wordsOf = (answers: QuestionAnswer[]) =>
  answers
    .flatMap(({ question_index: at, selected, other_text: own }) => [
      ...selected.map((n) => questions[at]?.options[n - 1]?.label),
      own,
    ])
    .filter(Boolean)
    .join(', ');

/**
 * An array of answers means that the user decided, and the questions are kept in the turn as a
 * finished step with the chosen words beside them. Selected options count from 1, so a 2 picks
 * `options[1]`; the user's own words follow the labels, and empty ones are left out. Without an
 * array the plan stays open and no file is edited.
 */
const finishPlan = ({ answers }: Json): Turn =>
  Array.isArray(answers)
    ? {
        work: [
          { type: 'ask', ask: questions, answer: wordsOf(answers), status: 'done' },
          edits('docs/harbour-pages.md'),
        ],
        text: 'The plan is written down, with your decisions in it. I can start with the route as soon as you say so.',
      }
    : { text: 'Then the plan stays open. Nothing is built yet, so you can decide at any time.' };

/**
 * The last message announces two decisions, so it has to come right before the question is asked.
 */
function harbourPages(): SampleThread {
  const thread = scriptedThread({
    session: 'harbour-pages',
    title: 'Plan the harbour pages',
    project,
    age: 4 * minutes,
    recap: 'Two questions: the storage, and which harbours come first.',
    exchanges: [
      [
        'I want a page for each harbour, with the tides, the weather and the lock times. Make a plan, no code yet.',
        reads('src/routes.ts'),
        searches('loadTides', '6 matches in 4 files'),
        'I suggest three steps:\n\n1. Add the route `/harbour/:name` and reuse the tide chart.\n2. Fetch the forecast once an hour and cache it.\n3. Enter the lock times by hand, since no harbour publishes them as data.\n\nTwo decisions are yours before I start.',
      ],
    ],
  });
  // Asked four minutes ago, the same as the thread's age, so that the question and the last
  // message belong together.
  thread.ask({ ...question, asked_at: nowSeconds() - 4 * minutes });
  // Handed over uncalled; it gets the answer once there is one.
  thread.afterAnswer = finishPlan;
  return thread;
}

/**
 * With `live: false` the thread is still among the targets but not in `/sessions/state`, which
 * keeps live rows only. A reply sets it live again and answers `opened: true`. Its age of 1.3 days
 * is a little over 31 hours.
 */
const chartImages = () =>
  scriptedThread({
    session: 'chart-images',
    title: 'Shrink the chart images',
    project,
    age: 1.3 * days,
    recap: 'The charts went from 48 MB to 6 MB.',
    row: { live: false },
    exchanges: [
      [
        'The start page takes ages on the boat’s connection. Why?',
        runs('Measure the assets', 'du -sh public/*', '48M public/charts'),
        'The sea charts are PNG files of 4,000 pixels, 48 MB in all, and the page shows them at 600.',
      ],
      [
        'Convert them, but the depth numbers must stay readable.',
        runs('Convert the charts', 'node scripts/resize.js --width 1600 --format webp', '31 files written'),
        edits('src/charts/Chart.tsx'),
        'They are now 6 MB in all. I compared the smallest depth numbers at full zoom and they are still sharp. The originals are in `assets/originals/`.',
      ],
    ],
  });

/** The threads of a tide table app: a finished fix, a permission, a question, and an ended thread. */
export const harbourThreads = () => [tideTests(), release(), harbourPages(), chartImages()];
