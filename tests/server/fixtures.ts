import { nowSeconds } from '~/lib/time';
import type { Json } from './http/answers';
import { message, type SampleMessage, SampleThread } from './SampleThread';

const minute = 60;

let lastId = 0;

/** A thread that was last used at its last message, and whose agent runs, unless `row` says otherwise. */
export function sampleThread(title: string, messages: SampleMessage[] = [], row: Json = {}): SampleThread {
  lastId += 1;
  const session = String(row.session ?? `sample-${lastId}`);
  const defaults = {
    // A chat with people has no agent.
    live: row.harness !== 'matrix',
    archived: false,
    at: messages.at(-1)?.at ?? nowSeconds(),
    harness: 'claude',
    spaces: [],
    tags: [],
  };
  return new SampleThread(
    { ...defaults, project: 'harbour', cwd: '/home/ada/harbour', ...row, session, title },
    messages,
  );
}

/** "Message 1", "Message 2" …, from the user and the agent in turn, a minute apart. */
export function numberedMessages(count: number, text = (at: number) => `Message ${at + 1}`): SampleMessage[] {
  const start = nowSeconds() - count * minute;
  return Array.from({ length: count }, (_, at) =>
    message(at % 2 ? 'assistant' : 'user', text(at), { at: start + at * minute }),
  );
}

export const permission: Json = {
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

export const questions = [
  {
    header: 'Storage',
    question: 'Where should the tide tables be kept?',
    multiSelect: false,
    options: [
      { n: 1, label: 'One file per harbour', description: 'Simple to read and to fix by hand.' },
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
];

export const question: Json = {
  key: 'question-1',
  id: 'request-1',
  kind: 'question',
  asked_at: nowSeconds() - 4 * minute,
  questions,
};
