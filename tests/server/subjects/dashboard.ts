/*
 * Builds the home page afresh from the server's listed threads on each request and keeps no state
 * of its own. One thread can appear in several lists at once, for example as working and with its
 * latest reply.
 */
import { nowSeconds } from '~/lib/time';
import type { Json } from '../http/answers';
import { get } from '../http/route';
import type { SampleThread } from '../SampleThread';
import { defineSubject } from '../subject';

/**
 * Looks only at the last assistant message. If that has no text part, `text` is undefined and
 * `summarise` leaves the thread out of `replies`, even if an earlier message had text.
 */
const lastReply = ({ messages }: SampleThread) => {
  const reply = messages.findLast(({ role }) => role === 'assistant');
  const text = reply?.parts.findLast(({ type }) => type === 'text')?.text;
  return { at: reply?.at, text };
};

function summarise(threads: SampleThread[]): Json {
  const named = ({ row: { session, title, project } }: SampleThread) => ({ session, title, project });
  return {
    at: nowSeconds(),
    needs_you: threads
      .filter(({ approval }) => approval)
      .map((thread) => {
        const { approval } = thread;
        // Every kind of approval other than a question is reported as "approval".
        return { ...named(thread), kind: approval?.kind === 'question' ? 'question' : 'approval', approval };
      }),
    working: threads.filter(({ working }) => working).map((thread) => ({ ...named(thread), ...thread.working })),
    replies: threads.map((thread) => ({ ...named(thread), ...lastReply(thread) })).filter(({ text }) => text),
    recent: threads.map(({ row }) => row),
    speech: { now: { live: false }, queued: [] },
    places: [],
    agents: [],
    hosts: [],
  };
}

/** The home page: threads that wait for the user, threads that are working, and the latest replies. */
export const dashboard = defineSubject({
  routes: (_, server) => [get('/dashboard', () => summarise(server.listedThreads))],
});
