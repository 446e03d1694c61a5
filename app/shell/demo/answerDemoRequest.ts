/*
 * Answers the demo's requests inside the page, from threads kept in memory. A request is reduced
 * to a key of method and path, and the matching route builds a JSON response or, for a thread's
 * events, an open stream. Routes read the shared `DemoThreads` afresh on each call; only a reply
 * changes it, and the thread then tells its listeners, which is how an open stream learns of the
 * answer. Whatever has no route is refused with a code of its own, so that the app can tell a gap
 * in the demo from a server that fails.
 */
import { notInDemoCode } from '~/core/model/apiError';
import { nowSeconds } from '~/lib/time';
import type { DemoThread, DemoThreads } from './DemoThreads';

type JsonObject = Record<string, unknown>;

/** A demo request with its parsed body. */
interface DemoRequest {
  method: string;
  url: URL;
  body: JsonObject;
  /**
   * Only the events route uses it: aborting is how the page ends a stream.
   */
  signal?: AbortSignal | null;
}

const pingMs = 20_000;

const answer = (fields: JsonObject) => Response.json({ ok: true, ...fields });
/**
 * An undefined `code` is dropped when the object is turned into JSON, so plain refusals carry just
 * `ok` and `error`.
 */
const refuse = (status: number, error: string, code?: string) => Response.json({ ok: false, error, code }, { status });
const noSuchThread = () => refuse(404, 'no such thread');

const silence = { live: false, speaking: false, paused: false, sentence: '', session: null, title: '', target: null };

/**
 * Shared by the log route and the stream's snapshot, so both describe a thread alike. Just after a
 * reply `pending` is already true while `working` is still null, because the first step has yet to
 * come.
 */
const logOf = ({ state, working, messages, row }: DemoThread) => ({
  session: row.session,
  lines: [],
  messages,
  older: false,
  pending: state === 'working',
  working,
  approval: null,
  suggestion: '',
  recap: row.recap,
});

const snapshotOf = (thread: DemoThread) => ({
  ...logOf(thread),
  state: thread.state,
  live: thread.row.live,
  pane: null,
  resumable: true,
  agents: { running: 0, total: 0 },
  project: thread.row.project,
  cwd: thread.row.cwd,
});

/** Streams a thread until the request is aborted: a snapshot first, then its events. */
function streamOf(thread: DemoThread, signal?: AbortSignal | null): Response {
  const encoder = new TextEncoder();
  // Replaced once the stream has started. It returns true only for the call that really removed
  // the listener.
  let leave = () => false;
  const body = new ReadableStream<Uint8Array>({
    start(stream) {
      const send = (event: string, data: unknown) =>
        stream.enqueue(encoder.encode(`event: ${event}\ndata: ${JSON.stringify(data)}\n\n`));
      // The snapshot goes out before the listener is added, in the same synchronous run, so no
      // event can come ahead of it or be lost in between.
      send('snapshot', snapshotOf(thread));
      thread.listeners.add(send);
      // Repeats every 20 s until `leave` clears it; a timer left behind would go on writing to a
      // closed stream.
      const pings = setInterval(() => send('ping', {}), pingMs);
      leave = () => {
        clearInterval(pings);
        return thread.listeners.delete(send);
      };
      // Closes only if this call did the leaving. After a cancel the listener is already gone,
      // `leave` returns false, and `close` isn't called on a stream that would throw.
      signal?.addEventListener('abort', () => leave() && stream.close());
    },
    // The reader gave up, so the stream is closed already and only the timer and listener must go.
    cancel: () => void leave(),
  });
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } });
}

function reply(threads: DemoThreads, { session, text }: JsonObject): Response {
  const thread = threads.find(String(session));
  // A missing text becomes an empty string, and one of blanks only is trimmed to it; both are
  // refused below with 400.
  const words = String(text ?? '').trim();
  if (!thread) return noSuchThread();
  if (!words) return refuse(400, 'empty reply');
  // Must be read before the reply, which brings an ended thread back to life: afterwards `live`
  // would be true in either case.
  const opened = !thread.row.live;
  threads.reply(thread, words);
  return answer({ session, pane: null, opened, submitted: true });
}

/**
 * Gives a falsy value for a thread that isn't working; the dashboard turns null into an empty
 * list, which `flatMap` drops.
 */
const workingEntry = ({ row: { session, title, project, cwd }, working }: DemoThread) =>
  working && { session, title, current: working.current, since: working.since, count: working.count, project, cwd };

const recentEntry = ({ row: { session, title, recap, at, live, rested, project, cwd } }: DemoThread) => ({
  session,
  title,
  recap,
  at,
  live,
  rested,
  project,
  cwd,
});

/**
 * `session` is empty for a path that names no thread.
 */
type Route = (threads: DemoThreads, request: DemoRequest, session: string) => Response;

/** What the demo has, by method and path; `*` stands for the thread that a path names. */
const routes: Record<string, Route> = {
  // Screens leave out what a server says it doesn't have.
  'GET /features': () => answer({ org: false, music: false, contacts: false, bridges: false, personas: false }),
  'GET /targets': (threads) => answer({ sessions: threads.list().map(({ row }) => row), places: [] }),
  'GET /sessions/state': (threads) => {
    const running = threads.list().filter(({ row, state }) => row.live && state !== 'ended');
    const entry = ({ state, row }: DemoThread) => ({ session: row.session, tail: '', state, title: row.title });
    return answer({ sessions: running.map(entry) });
  },
  'GET /threads/*/events': (threads, { signal }, session) => {
    const thread = threads.find(session);
    return thread ? streamOf(thread, signal) : noSuchThread();
  },
  'GET /threads/*/agents': (_threads, _request, session) =>
    answer({ session, counts: { running: 0, total: 0 }, agents: [] }),
  'GET /conversation/log': (threads, { url }) => {
    const thread = threads.find(url.searchParams.get('session') ?? '');
    return thread ? answer(logOf(thread)) : refuse(404, 'no conversation for that session yet');
  },
  'POST /reply': (threads, { body }) => reply(threads, body),
  '/draft': (_threads, { method, url, body }) => {
    // A GET names its thread in the query, other methods in the body. The key has no method, so
    // one route serves them all, and the draft is always empty because nothing is stored.
    const session = method === 'GET' ? url.searchParams.get('session') : body.session;
    return answer({ session: String(session ?? ''), text: '', at: 0 });
  },
  'GET /speech/now': () =>
    answer({ ...silence, item: null, pos: null, dur: null, speed: null, muted: false, queued: [] }),
  'GET /dashboard': (threads) =>
    answer({
      at: nowSeconds(),
      needs_you: [],
      working: threads.list().flatMap((thread) => workingEntry(thread) ?? []),
      speech: { now: silence, queued: [] },
      recent: threads.list().map(recentEntry),
      places: [],
      agents: [{ name: 'claude', present: true }],
      hosts: [],
      digests: [],
    }),
  'GET /commands': () => Response.json({ cwd: '', commands: [] }),
};

/** Handles a request the way a real server would, for the routes that the demo has. */
export function answerDemoRequest(threads: DemoThreads, request: DemoRequest): Response {
  const [, session = ''] = /^\/threads\/([^/]+)\//.exec(request.url.pathname) ?? [];
  const path = session ? request.url.pathname.replace(session, '*') : request.url.pathname;
  // A key with the method wins; a bare path such as `/draft` is the fallback for any method.
  const route = routes[`${request.method} ${path}`] ?? routes[path];
  if (!route) return refuse(503, 'Not in the demo. Connect your server to use this.', notInDemoCode);
  // Decoded only here, since the replacement above needs the id just as it is written in the path.
  return route(threads, request, decodeURIComponent(session));
}
