/*
 * Sums up the server's threads for the home page. The summary is worked out from the listed
 * threads at each request, and only hosts, places and agents come from this subject's own state. A
 * request can also set off a greeting: the first one from a device makes the greeter thread speak
 * two seconds later, so the new reply shows in a later answer and not in this one.
 */
import { nowSeconds } from '~/lib/time';
import type { Json } from '../../http/answers';
import { get } from '../../http/route';
import { message, type SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { boathouseMachines, deskMachines } from '../../samples/machines';
import { hours, scriptedThread } from '../../samples/threads/script';
import { defineSubject } from '../../subject';

const maxRecent = 6;

const emptyState = () => ({
  hosts: [] as Json[],
  places: [] as Json[],
  agents: [] as Json[],
  /** A reply is unread only if it came after a device's first start, so this thread replies once to each new device. */
  greeter: undefined as SampleThread | undefined,
  greeted: new Set<unknown>(),
});
type DashboardState = ReturnType<typeof emptyState>;

/**
 * Looks only at the latest reply of the assistant. If that has no text part, `text` is undefined
 * even when an earlier reply had one, and `summarise` then drops the thread from `replies`.
 */
const lastReply = ({ messages }: SampleThread) => {
  const reply = messages.findLast(({ role }) => role === 'assistant');
  const text = reply?.parts.findLast(({ type }) => type === 'text')?.text;
  return { at: reply?.at, text };
};

function summarise(all: SampleThread[]): Json {
  // Matrix rooms and archived threads are left out here, and so from all the lists below.
  const threads = all.filter(({ row }) => row.harness !== 'matrix' && !row.archived);
  // A sorted copy, so `threads` stays in the server's order for `needs_you` and `working`, while
  // `replies` and `recent` run from the newest.
  const newest = threads.toSorted((one, other) => other.row.at - one.row.at);
  const named = ({ row: { session, title, project } }: SampleThread) => ({ session, title, project });
  return {
    at: nowSeconds(),
    needs_you: threads
      .filter(({ approval }) => approval)
      .map((thread) => {
        // Every kind of approval other than a question is sent as `approval`.
        const { approval } = thread;
        return { ...named(thread), kind: approval?.kind === 'question' ? 'question' : 'approval', approval };
      }),
    working: threads.filter(({ working }) => working).map((thread) => ({ ...named(thread), ...thread.working })),
    replies: newest
      .filter(({ row, working }) => row.live && !working)
      .map((thread) => ({ ...named(thread), ...lastReply(thread) }))
      .filter(({ text }) => text),
    recent: newest.slice(0, maxRecent).map(({ row }) => row),
    speech: { now: { live: false }, queued: [] },
  };
}

/**
 * The device is told apart by its authorization header. Requests without one count together as a
 * single device.
 */
function greet({ greeter, greeted }: DashboardState, server: StandIn, device: unknown): void {
  if (!greeter || greeted.has(device)) return;
  // Noted before the timer is set, so that a second request within the two seconds doesn't order a
  // second greeting.
  greeted.add(device);
  const text = 'The restore finished: all 4,212 files match their checksums. Last night’s backup is good.';
  server.timers.after(2_000, () => greeter.say(message('assistant', text, { id: 'restore-test-result' })));
}

/** The home page: threads that wait for the user or are working, the latest replies, folders and machines. */
export const dashboard = defineSubject({
  state: emptyState,
  routes: (state, server) => [
    get(
      '/dashboard',
      ({ headers }) => {
        greet(state, server, headers.authorization);
        const { hosts, places, agents } = state;
        return { ...summarise(server.listedThreads), hosts, places, agents };
      },
      { behind: 'lists' },
    ),
  ],
  samples(state, server) {
    // The listening line shows only for a server that plays music.
    server.features.music = true;
    state.hosts = deskMachines();
    state.places = [
      { name: 'harbour', path: '/home/ada/harbour' },
      { name: 'ledger', path: '/home/ada/ledger', mail: 2 },
      { name: 'garden', path: '/home/ada/garden' },
    ];
    state.agents = [
      { name: 'claude', present: true },
      { name: 'codex', present: true },
      { name: 'pi', present: false },
    ];
    state.greeter = scriptedThread({
      session: 'restore-test',
      title: 'Test last night’s backup',
      project: 'ledger',
      age: hours,
      recap: 'Restoring the backup into a spare folder, to compare it with the live files.',
      exchanges: [['Can we really restore last night’s backup?', 'I am restoring it into a spare folder to find out.']],
    });
    // The server gets the same object that `greet` holds, so the thread that speaks later is the
    // one added here.
    server.add(state.greeter);
  },
  // Sets no greeter, so with these samples alone `greet` returns at once.
  secondSamples(state) {
    state.hosts = boathouseMachines();
  },
});
