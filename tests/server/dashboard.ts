import { nowSeconds } from '~/lib/time';
import type { Loose } from './route';
import type { SampleThread } from './threads';

const wordsOf = ({ messages }: SampleThread) => {
  const reply = messages.findLast(({ role }) => role === 'assistant');
  const text = reply?.parts.findLast(({ type }) => type === 'text')?.text;
  return { at: reply?.at, text };
};

/** What the home page gathers: who waits for the user, who works, and what was said last. */
export function dashboard(threads: SampleThread[]): Loose {
  const named = ({ row: { session, title, project } }: SampleThread) => ({ session, title, project });
  return {
    at: nowSeconds(),
    needs_you: threads
      .filter(({ approval }) => approval)
      .map((thread) => {
        const { approval } = thread;
        return { ...named(thread), kind: approval?.kind === 'question' ? 'question' : 'approval', approval };
      }),
    working: threads.filter(({ working }) => working).map((thread) => ({ ...named(thread), ...thread.working })),
    replies: threads.map((thread) => ({ ...named(thread), ...wordsOf(thread) })).filter(({ text }) => text),
    recent: threads.map(({ row }) => row),
    speech: { now: { live: false }, queued: [] },
    places: [],
    agents: [],
    hosts: [],
  };
}
