import { nowSeconds } from '~/lib/time';
import { dashboard } from './dashboard';
import { pairingRoutes } from './pairing';
import { Refusal } from './Refusal';
import { relayRoutes } from './relay';
import { type Asked, get, type Loose, post, type Route } from './route';
import type { StandIn } from './StandIn';
import { message, type SampleThread } from './threads';

/**
 * Threads flagged `missing` stay in the server's map but are left out of each list built from
 * here: the targets, the states, the open threads and the dashboard.
 */
const present = (server: StandIn) => [...server.threads.values()].filter(({ missing }) => !missing);

/** A field of the threads that have one, by session. */
const bySession = (server: StandIn, read: (thread: SampleThread) => unknown) =>
  Object.fromEntries(
    present(server)
      .map((thread) => [thread.row.session, read(thread)])
      .filter(([, value]) => value),
  );

/**
 * All checks come before the first change, so a refused reply leaves the thread as it was.
 */
function reply(server: StandIn, { body }: Asked): Loose {
  const thread = server.thread(body.session);
  const text = String(body.text ?? '');
  // A missing text has become an empty string by now, so it is refused in the same way as one of
  // blanks only.
  if (!text.trim()) throw new Refusal(400, 'empty reply');
  if (thread.row.frozen) throw new Refusal(409, 'frozen', { code: 'frozen', owner_error: 'The owner has frozen it.' });
  // Read before the next line sets `live`; afterwards it could no longer tell whether this reply
  // woke an ended thread.
  const opened = !thread.row.live;
  thread.row.live = true;
  thread.say(message('user', text));
  // Not awaited: the answer goes out while the agent's turn runs on at the server's pace. The
  // user's message is said first, so that it stands before what the turn adds.
  void thread.takeTurn(text, server.pace);
  return { session: thread.row.session, pane: null, submitted: true, opened };
}

function answerQuestion(server: StandIn, { body }: Asked): Loose {
  const thread = server.thread(body.session);
  // The key says which question the client was looking at. If another one is open by now, or none,
  // the refusal carries the current one, so that the client can catch up.
  if (thread.approval?.key !== body.key) {
    throw new Refusal(409, 'answered elsewhere', { approval: thread.approval });
  }
  thread.ask(...thread.approvals);
  return { approval: thread.approval };
}

/**
 * The field is fixed when the table is built, and the inner function serves the requests. With
 * `mark('archived')`, a body of `{ session, archived: true }` sets `row.archived` to true and
 * answers `{ archived: true }`.
 */
const mark =
  (field: string) =>
  (server: StandIn, { body }: Asked) => {
    server.thread(body.session).row[field] = body[field];
    return { [field]: body[field] };
  };

/**
 * For requests that only need an acknowledgement; the body is ignored and no thread changes.
 */
const nothing = () => ({});

/**
 * Keys are paths, and `get` makes each an anchored pattern. The same object is returned for every
 * request, so nothing may alter it.
 */
const answers: Record<string, Loose> = {
  '/features': { org: false, music: false, contacts: false, bridges: false, personas: false, mute: true },
  '/news': { enabled: true },
  '/settings/language': { language: 'en', locale: 'en-GB', locales: [], accents: [] },
  '/device/rules': { kind: 'computer', rules: {} },
  '/me': { username: '', account: '', role: 'admin' },
  '/speech/now': { live: false, speaking: false, paused: false, queued: [] },
  '/commands': { commands: [] },
  '/session/settings': { can: {}, models: [] },
};

/** What the stand-in answers; a path that no line names is refused as unknown. */
export const routes: Route[] = [
  ...pairingRoutes,
  ...relayRoutes,

  get('/targets', (server) => ({
    sessions: present(server).map(({ row }) => row),
    places: [],
    spaces: [],
    project_mail: {},
  })),
  get('/sessions/state', (server) => ({
    sessions: present(server)
      .filter(({ row }) => row.live)
      .map(({ row: { session, title }, state, approval, more: { background } }) => {
        // With no open question `asked_at` is undefined, and JSON leaves such a field out.
        return { session, state, title, asked_at: approval?.asked_at, background };
      }),
    unheard: bySession(server, ({ unheard }) => unheard),
  })),
  get('/sessions/events', (server) => server.news),
  get('/threads/open', (server) => ({
    threads: bySession(server, ({ followers }) => followers && { streams: followers, devices: [] }),
    pocketed: bySession(server, ({ pocketed }) => pocketed),
    titles: bySession(server, ({ followers, row }) => followers && row.title),
  })),
  get('/dashboard', (server) => dashboard(present(server))),

  get('/conversation/log', (server, { query }) =>
    server.thread(query.get('session')).log({
      before: query.get('before') ?? undefined,
      around: query.get('around') ?? undefined,
      limit: Number(query.get('limit') ?? 60),
    }),
  ),
  get('/threads/([^/]+)/events', (server, { parts }) => server.thread(parts[0])),
  post('/threads/([^/]+)/release', () => ({ released: true })),
  post('/threads/([^/]+)/close', (server, { parts }) => {
    // The event is pushed before the streams end, or followers would be cut off without hearing
    // why. The row stays live, unlike with `/session/close`.
    const thread = server.thread(parts[0]);
    thread.push('closed', {});
    thread.endStreams();
    return {};
  }),
  post('/threads/hold', nothing),
  post('/session/pocket', (server, { body }) => {
    // Only a literal `true` pockets the thread; a missing field or any other value takes it out
    // again.
    server.thread(body.session).pocketed = body.pocketed === true;
    return {};
  }),

  post('/reply', reply),
  post('/session/answer', answerQuestion),
  post('/session/stop', (server, { body }) => {
    server.thread(body.session).stopTurn();
    return {};
  }),
  post('/session/retract', nothing),
  post('/news', (server) => ({ session: [...server.threads.keys()][0], title: 'News' })),
  post('/session/archive', mark('archived')),
  post('/session/close', (server, { body }) => {
    const thread = server.thread(body.session);
    // Kept from before the change, so closing an ended thread a second time answers `{ closed:
    // false }`.
    const closed = thread.row.live;
    thread.row.live = false;
    thread.setState('ended');
    return { closed };
  }),
  post('/session/mark', (server, { body }) => {
    const { row } = server.thread(body.session);
    // `in` tells an absent field from a false one: `{ top: false }` clears the mark, while a body
    // without `top` leaves it alone. What is stored is the time of marking, not a flag.
    if ('top' in body) row.top = body.top ? nowSeconds() : null;
    if ('unread' in body) row.marked_unread = body.unread;
    // Both fields are answered, even when the body changed just one.
    return { top: row.top ?? null, marked_unread: row.marked_unread ?? false };
  }),
  post('/rename', (server, { body }) => {
    // The default stands in for a missing or null title only; an empty one is kept.
    const title = String(body.title ?? 'A thread with a new name');
    server.thread(body.session).rename(title);
    return { title };
  }),

  get('/draft', (server, { query }) => server.thread(query.get('session')).draft),
  post('/draft', (server, { body }) => {
    const draft = { text: String(body.text), at: Number(body.at) };
    server.thread(body.session).draft = draft;
    return draft;
  }),
  post('/session/paths', () => ({ paths: {} })),

  ...Object.entries(answers).map(([path, fields]) => get(path, () => fields)),
  ...['/device/app', '/device/log', '/device/view', '/device/mic', '/speech/heard', '/session/read'].map((path) =>
    post(path, nothing),
  ),
];
