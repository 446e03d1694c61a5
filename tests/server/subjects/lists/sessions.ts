/*
 * Answers the requests that list threads and change them from outside, reading and writing the
 * threads' own rows. The list, the live states, the open threads and the unheard counts are worked
 * out from `server.listedThreads` at each request, so no copy has to be kept in step. The one
 * thing kept here is a flag that decides whether a reply also rewrites its thread's recap.
 */
import { nowSeconds } from '~/lib/time';
import { get, post, sessionEvents } from '../../http/route';
import type { SampleMessage, SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';

/** A value of each thread, by session. Threads whose value is falsy are left out. */
const bySession = (server: StandIn, read: (thread: SampleThread) => unknown) =>
  Object.fromEntries(
    server.listedThreads.map((thread) => [thread.row.session, read(thread)]).filter(([, value]) => value),
  );

/**
 * The map covers all listed threads at once. With counts of 2 and 0 only the first session
 * appears, so a missing session means zero.
 */
const unheardCounts = (server: StandIn) => ({ unheard: bySession(server, ({ unheard }) => unheard) });

/** Call it after changing a thread's `unheard`. */
export const pushUnheard = (server: StandIn) => server.feed('unheard').push('unheard', unheardCounts(server));

const liveState = ({ row: { session, title }, state, approval, more: { background } }: SampleThread) => ({
  session,
  state,
  title,
  asked_at: approval?.asked_at,
  background,
});

/** Makes a reply's first sentence the recap of its thread. */
function updateRecap(thread: SampleThread, { at, parts }: SampleMessage): void {
  // Only the last part of the reply counts; text in earlier parts never reaches the recap.
  const text = String(parts.at(-1)?.text);
  // The mark must be followed by white space, so "Version 2.5 is out. Try it." gives "Version 2.5
  // is out." A lone sentence has nothing after its mark, does not match, and is taken whole.
  thread.row.recap = { text: /^.*?[.!?](?=\s)/s.exec(text)?.[0] ?? text, at };
  thread.push('recap', thread.row.recap);
}

/** Threads seen from outside: the list, their states, and what a thread's menu changes. */
export const sessions = defineSubject({
  features: { mute: true },
  /** Whether a new reply changes its thread's recap. */
  state: () => ({ writesRecaps: false }),
  routes: (_, server) => [
    get(
      '/targets',
      () => ({
        sessions: server.listedThreads.map(({ row }) => row),
        places: [],
        spaces: [],
        project_mail: {},
      }),
      { behind: 'lists' },
    ),
    get('/sessions/state', () => ({
      sessions: server.listedThreads.filter(({ row }) => row.live).map(liveState),
      ...unheardCounts(server),
    })),
    sessionEvents('unheard', () => [['unheard', unheardCounts(server)]]),
    get('/threads/open', () => ({
      threads: bySession(server, ({ followers }) => followers && { streams: followers, devices: [] }),
      pocketed: bySession(server, ({ pocketed }) => pocketed),
      titles: bySession(server, ({ followers, row }) => followers && row.title),
    })),
    post('/session/pocket', ({ body }) => {
      server.thread(body.session).pocketed = body.pocketed === true;
    }),
    post('/session/archive', ({ body: { session, archived } }) => {
      server.thread(session).row.archived = archived;
      return { archived };
    }),
    post('/session/close', ({ body }) => {
      const thread = server.thread(body.session);
      // Read before `end()`, so that the answer tells whether the thread was live when the request
      // came.
      const closed = thread.row.live;
      thread.end();
      return { closed };
    }),
    post('/session/mark', ({ body }) => {
      const { row } = server.thread(body.session);
      // A field that the body leaves out keeps its value, so one mark can change without the
      // other.
      if ('top' in body) row.top = body.top ? nowSeconds() : null;
      if ('unread' in body) row.marked_unread = body.unread;
      return { top: row.top ?? null, marked_unread: row.marked_unread ?? false };
    }),
    post('/rename', ({ body }) => {
      const title = String(body.title ?? 'A thread with a new name');
      server.thread(body.session).rename(title);
      return { title };
    }),
  ],
  samples(state) {
    state.writesRecaps = true;
  },
  secondSamples(state) {
    state.writesRecaps = true;
  },
  onReply(state, _, thread, reply) {
    if (state.writesRecaps) updateRecap(thread, reply);
  },
});
