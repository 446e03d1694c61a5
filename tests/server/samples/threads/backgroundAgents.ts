/*
 * Sets up a thread whose own turn is over while helpers and a command are still at work. Each
 * helper is a run, with its status and times, plus a log of messages made from a short script. The
 * thread goes to the server and the work goes into the agents state, and the session id is what
 * joins the two.
 */
import { nowSeconds } from '~/lib/time';
import type { StandIn } from '../../StandIn';
import type { AgentsState, SampleAgent } from '../../subjects/conversation/backgroundAgents';
import { type Exchange, edits, hours, minutes, reads, runs, scriptedThread, searches } from './script';

const session = 'accessibility';

/**
 * Borrows `scriptedThread` to turn the exchanges into messages; the thread around them is dropped
 * and never reaches the server.
 */
function agent(
  id: string,
  description: string,
  age: number,
  run: Partial<SampleAgent['run']>,
  ...exchanges: Exchange[]
) {
  const { messages } = scriptedThread({ session: id, title: '', project: 'harbour', age: 30, exchanges });
  const started_at = nowSeconds() - age;
  // A run given without a status counts as running, in line with the default below.
  const isRunning = (run.status ?? 'running') === 'running';
  // A finished helper is taken to have worked for a third of its age. The contrast check began 12
  // minutes ago, so it ended after 4, which is 8 minutes ago.
  const last_at = isRunning ? nowSeconds() : started_at + age / 3;
  const last = messages.at(-1);
  // The last message has to agree with the run, or the log would show a turn in another state than
  // its helper.
  if (last) last.turn = { running: isRunning };
  // Steps are three for every entry of the script: the form helper has five entries, which makes
  // 15.
  const defaults = {
    agent_type: 'general-purpose',
    status: 'running',
    steps: exchanges.flat().length * 3,
    started_at,
    last_at,
  };
  // `run` is spread last, so that what a caller gives replaces a default. `ended_at` exists only
  // for helpers that no longer run.
  return { run: { ...defaults, id, description, ...(!isRunning && { ended_at: last_at }), ...run }, messages };
}

/**
 * A `parent_id` must be the id of another helper in this list, as `dates` belongs to `forms`.
 * Being a function, the list gets fresh times at each call.
 */
const agents = (): SampleAgent[] => [
  agent('forms', 'Label every form field', 9 * minutes, { current_step: 'Editing src/booking/BerthForm.tsx' }, [
    'Give every form field in src/ a visible label that is tied to its control.\n\nPlaceholders do not count as labels. Keep the layout as it is, and run the tests of each folder you touch.',
    searches('<input', '41 matches in 12 files'),
    reads('src/booking/BerthForm.tsx'),
    'Nine of the 41 fields have only a placeholder. I am starting with the booking form.',
    edits('src/booking/BerthForm.tsx'),
  ]),
  agent(
    'dates',
    'Make the date picker work by keyboard',
    4 * minutes,
    { parent_id: 'forms', is_fork: true, current_step: 'Running the picker’s tests' },
    [
      'The date picker can only be used with a mouse. Add arrow keys, Home and End.',
      edits('src/booking/DatePicker.tsx'),
      runs('Run the picker’s tests', 'npm test -- DatePicker'),
    ],
  ),
  agent(
    'contrast',
    'Check the colour contrast of the tide charts',
    12 * minutes,
    { status: 'done', agent_type: 'Explore' },
    [
      'Measure the contrast of all text and lines in the tide charts, in both themes.',
      reads('src/charts/theme.ts'),
      'Two colours fall short: the axis labels (3.1:1) and the low-water line (2.4:1), both in the light theme.',
    ],
  ),
  // Its log is longer than one page.
  agent(
    'alt-texts',
    'Describe the harbour photos',
    3 * hours,
    { status: 'done' },
    ...Array.from(
      { length: 24 },
      (_, at): Exchange => [
        `Write the alternative text for photo ${at + 1} of the gallery.`,
        edits(`src/gallery/photo-${at + 1}.json`),
        `Photo ${at + 1} has its description.`,
      ],
    ),
  ),
  agent('reader', 'Walk through checkout with a screen reader', 11 * minutes, { status: 'failed' }, [
    'Go through the checkout with a screen reader and note what is announced wrongly.',
    runs('Start the screen reader', 'npm run screen-reader', 'No speech output is installed.'),
    'There is no screen reader on this machine, so I could not do this.',
  ]),
];

/** A thread whose turn has ended while its agents and a command work on, with a nearly full context window. */
export function addAgentSamples(state: AgentsState, server: StandIn): void {
  const thread = scriptedThread({
    session,
    title: 'Accessibility pass over the booking site',
    project: 'harbour',
    age: 8 * minutes,
    recap: 'Two agents are still at work on the forms.',
    row: { tags: ['a11y', 'release'] },
    exchanges: [
      [
        'Do an accessibility pass over the booking site before the release. Split it up if that is faster.',
        searches('role=', '18 matches in 9 files'),
        'I have split it three ways: form labels, chart contrast, and a screen-reader walk through the checkout. The full test suite runs beside them. I will sum up when they report back.',
      ],
    ],
  });
  // 168,400 of 200,000 tokens is 84 percent.
  thread.more.context = { used: 168_400, window: 200_000 };
  server.add(thread);
  // Must have the same key as the thread's session, or the work would belong to no thread.
  state.work.set(session, {
    agents: agents(),
    commands: [{ id: 'e2e', description: 'npm run test:e2e', started: nowSeconds() - 6 * minutes }],
  });
  // For contrast, a context that is 23 percent full. The sample server adds this thread before it
  // runs the samples of the subjects; where it doesn't exist, nothing happens.
  const short = server.threads.get('tide-tests');
  if (short) short.more.context = { used: 46_200, window: 200_000 };
}
