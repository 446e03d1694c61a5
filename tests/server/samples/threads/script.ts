import { nowSeconds } from '~/lib/time';
import { sampleThread } from '../../fixtures';
import type { Json } from '../../http/answers';
import { message, type SampleThread } from '../../SampleThread';

/** What the user says, and the agent's reply: its steps, and strings for its text. */
export type Exchange = [user: string, ...reply: (string | Json)[]];

export const minutes = 60;
export const hours = 60 * minutes;
export const days = 24 * hours;

export const thinks = (text: string): Json => ({ type: 'reasoning', text });

const tool = (name: string, title: string, input: string, result?: string): Json => ({
  type: 'tool',
  name,
  title,
  input_summary: input,
  result_summary: result,
  status: 'done',
});

export const runs = (title: string, command: string, result?: string) => tool('Bash', title, command, result);
export const reads = (path: string) => tool('Read', `Read ${path}`, path);
export const edits = (path: string) => tool('Edit', `Edit ${path}`, path);
export const searches = (pattern: string, result: string) => tool('Grep', `Search for ${pattern}`, pattern, result);

interface Script {
  /** Fixed, so that its address survives a restart and other subjects can refer to it. */
  session: string;
  title: string;
  project: string;
  /** Seconds since its last message. */
  age: number;
  recap?: string;
  row?: Json;
  exchanges: Exchange[];
}

const stockReplies = [
  'That is done, and the tests still pass. Do you want me to commit it, or would you like to read the diff first?',
  'I checked, and it works as you describe. One case is not covered yet: an empty list. I can add a test for that next.',
  'I would do that in two steps: first move the code without changing it, then change the behaviour. That keeps the diff easy to review.',
];

/** Builds a sample thread from a script, with a few minutes between the messages. */
export function scriptedThread({ session, title, project, age, recap, row, exchanges }: Script): SampleThread {
  const end = nowSeconds() - age;
  const messages = exchanges.flatMap(([text, ...reply], index) => {
    const at = end - (exchanges.length - 1 - index) * 7 * minutes;
    const id = `${session}-${index + 1}`;
    const parts = reply.map((part, step) => {
      if (typeof part === 'string') return { type: 'text', text: part };
      return part.type === 'tool' ? { ...part, tool_use_id: `${id}-step-${step}` } : part;
    });
    const request = message('user', text, { id: `${id}-user`, at: at - 2 * minutes });
    return parts.length ? [request, message('assistant', '', { id: `${id}-agent`, at, parts })] : [request];
  });
  const thread = sampleThread(title, messages, {
    session,
    project,
    cwd: `/home/ada/${project}`,
    recap: recap ? { text: recap, at: end } : null,
    ...row,
  });
  if (!thread.row.live) thread.setState('ended');
  let replies = 0;
  thread.replyTo = () => {
    // They were for the message before.
    thread.more.suggestions = [];
    return stockReplies[replies++ % stockReplies.length] ?? '';
  };
  return thread;
}
