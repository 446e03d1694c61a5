import { nowSeconds } from '~/lib/time';
import type { Loose } from './route';
import { StandIn } from './StandIn';
import { message, type SampleMessage, SampleThread } from './threads';

const minute = 60;
const hour = 60 * minute;

let counted = 0;

/** A conversation for tests and for looking around: it lives, and was last used just now, unless `row` says otherwise. */
export function sampleThread(title: string, messages: SampleMessage[] = [], row: Loose = {}): SampleThread {
  counted += 1;
  const session = String(row.session ?? `sample-${counted}`);
  const usual = {
    live: true,
    archived: false,
    at: messages.at(-1)?.at ?? nowSeconds(),
    harness: 'claude',
    spaces: [],
    tags: [],
  };
  return new SampleThread({ ...usual, project: 'harbour', cwd: '/home/ada/harbour', ...row, session, title }, messages);
}

/** A conversation of this many messages, the user's and the agent's in turn, a minute apart. */
export function longTalk(count: number, text = (at: number) => `Message ${at + 1}`): SampleMessage[] {
  const start = nowSeconds() - count * minute;
  return Array.from({ length: count }, (_, at) =>
    message(at % 2 ? 'assistant' : 'user', text(at), { at: start + at * minute }),
  );
}

export const permission: Loose = {
  key: 'permission-1',
  kind: 'permission',
  question: 'Run “npm publish --dry-run”?',
  asked_at: nowSeconds() - 90,
  options: [
    { n: 1, label: 'Yes' },
    { n: 2, label: 'Yes, and don’t ask again in this folder', detail: 'npm publish --dry-run' },
    { n: 3, label: 'No' },
  ],
};

export const question: Loose = {
  key: 'question-1',
  id: 'request-1',
  kind: 'question',
  asked_at: nowSeconds() - 4 * minute,
  questions: [
    {
      header: 'Storage',
      question: 'Where should the tide tables be kept?',
      multiSelect: false,
      options: [
        { n: 1, label: 'One file per harbour', description: 'Simple to read and to mend by hand.' },
        { n: 2, label: 'A small database', description: 'Faster when there are many harbours.' },
      ],
    },
    {
      header: 'Harbours',
      question: 'Which harbours come first?',
      multiSelect: true,
      options: [
        { n: 1, label: 'Bergen' },
        { n: 2, label: 'Ostend' },
        { n: 3, label: 'Saint-Malo' },
      ],
    },
  ],
};

const report = `The tests are green again. Two things were wrong:

1. The tide table was read in **local time**, so the last hour of March was counted twice.
2. \`parseHeight()\` took a comma for a thousands mark.

\`\`\`ts
export const parseHeight = (text: string) =>
  Number(text.trim().replace(',', '.'));
\`\`\`

| harbour | before | after |
|---|---|---|
| Bergen | 3 failed | green |
| Ostend | 1 failed | green |

The change is in \`src/tides/parse.ts\`. Shall I also mend the older tables?`;

/** A server with conversations of every kind, for `npm run dev`. */
export function sampleServer(options: ConstructorParameters<typeof StandIn>[0] = {}): StandIn {
  const told = nowSeconds() - 12 * minute;
  const tides = sampleThread(
    'Mend the tide table tests',
    [
      message('user', 'The tide tests fail since Sunday. Can you look?', { at: told - 3 * minute }),
      message('assistant', '', {
        at: told,
        parts: [
          { type: 'reasoning', text: 'It began on the day when the clocks changed.' },
          {
            type: 'tool',
            name: 'Bash',
            title: 'Run the tests',
            input_summary: 'npm test',
            status: 'done',
            tool_use_id: 't1',
          },
          { type: 'tool', name: 'Edit', title: 'src/tides/parse.ts', status: 'done', tool_use_id: 't2' },
          { type: 'text', text: report },
        ],
      }),
    ],
    { recap: { text: 'Both causes are mended; the older tables are still open.', at: told } },
  );

  const release = sampleThread('Publish version 2.4', longTalk(6), {
    recap: { text: 'Waits for your permission to publish.', at: nowSeconds() - 90 },
  });
  release.ask(permission);

  const plan = sampleThread('Plan the harbour pages', longTalk(4), {
    recap: { text: 'Two questions about the storage and the first harbours.', at: nowSeconds() - 4 * minute },
  });
  plan.ask(question);

  const long = sampleThread('The long way round', longTalk(2_000), { at: nowSeconds() - 2 * hour, live: false });
  const ended = sampleThread('Rename the images', longTalk(8), { at: nowSeconds() - 30 * hour, live: false });
  const server = new StandIn({ port: 8781, ...options });
  server.pace = 700;
  return server.add(tides, release, plan, long, ended);
}
