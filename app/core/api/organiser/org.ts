import * as v from 'valibot';
import { playerLimitMs } from '~/core/api/speech/speech';
import {
  type CallOptions,
  type ChangeOptions,
  get,
  post,
  rawAnswer,
  recordAfter,
  slow,
  whereChosen,
  whereShown,
  withQuery,
} from '~/core/net/call';
import type { RequestOptions } from '~/core/net/request';
import { isSameServer } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/servers/serverBase';
import { formatDay } from '~/i18n/formatCalendarDay';
import { translate } from '~/i18n/runtime';
import { flag, given, list, maybe, maybeNumbers, number, orNull, text, texts } from '~/lib/data/fields';

const states = v.object({ open: list(v.string()), done: list(v.string()) });

const orgSetup = v.object({
  profile: orNull(v.string()),
  capture_file: text,
  /** Absent if the server has no Org files; the app's defaults apply then. */
  states: maybe(states),
  refile_targets: list(v.object({ name: v.string(), ...texts('label', 'path'), needs_date: flag })),
  capture_kinds: list(v.unknown()),
  /** What the organiser can show; a file may have states of its own. */
  views: list(v.object({ ...texts('kind', 'path', 'name', 'label'), states: maybe(states) })),
});

/** How the user's notes and tasks are kept on the server. */
export type OrgSetup = v.InferOutput<typeof orgSetup>;

export const fetchOrgConfig = (options?: CallOptions) => get('/org', orgSetup, options);

const orgEntry = v.looseObject({
  path: v.string(),
  /** The heading's position in its file; absent for a whole file. */
  at: maybe(v.number()),
  ...texts('title', 'state', 'date', 'time'),
  level: maybe(v.number()),
  overdue: given,
  priority: text,
  /** When a file changed, in seconds. */
  mtime: maybe(v.number()),
  draft: flag,
  /** The thread that belongs to it. */
  session: text,
});

/** One entry of a list of notes and tasks: a file or a heading of one. */
export type OrgEntry = v.InferOutput<typeof orgEntry>;
export type OrgHeading = OrgEntry & { at: number };

export const isOrgHeading = <Entry extends OrgEntry>(entry: Entry): entry is Entry & OrgHeading =>
  entry.at !== undefined;

const entries = v.looseObject({ items: list(orgEntry) });

interface Options {
  signal?: AbortSignal;
}

/** One agenda view, optionally including completed items. */
export const fetchOrgView = (name: string, { done = false, signal }: Options & { done?: boolean } = {}) =>
  get(withQuery('/org/view', { name, done: done && 1 }), entries, signal);

/** The entries between two dates, given as 2026-01-31. */
export const fetchCalendar = (from: string, to: string, { done = false, signal }: Options & { done?: boolean } = {}) =>
  get(withQuery('/calendar', { from, to, done: done && 1 }), entries, signal);

const orgFile = v.object({
  ...texts('title', 'text'),
  /** The chats that were started about it. */
  chats: list(v.object({ session: v.string(), title: text })),
});

/** The text of a file or of a heading. */
export type OrgFile = v.InferOutput<typeof orgFile>;

/** A file, or the heading at a position in it. */
export const fetchOrgFile = (path: string, at = 0, options?: CallOptions) =>
  get(withQuery('/org/read', { path, at: at || false }), orgFile, options);

export const searchOrg = (q: string, { all = false, ...options }: RequestOptions & { all?: boolean } = {}) =>
  get(withQuery('/org/search', { q, all: all && 1 }), entries, options);

/** Open tasks, for linking one to a conversation. */
export const fetchOrgTodos = (q = '', options?: CallOptions) =>
  get(withQuery('/org/todos', { q: q || false }), entries, options);

/** Adds a to-do or a note to the inbox, and returns its entry, unless the server only acknowledges it. */
export const captureToOrg = (text: string, kind: 'todo' | 'note', where: ChangeOptions) =>
  post('/org/capture', { text, kind }, maybe(orgEntry), where);

/** Notes something from a thread. One of another server stays on that. */
export const captureNoteFromThread = (text: string, session: string) =>
  captureToOrg(text, 'note', isSameServer(serverOf(session), currentServerBase()) ? whereChosen : { session });

/** Makes a task that leads back to a conversation. */
export const captureTodoForThread = (text: string, session: string) =>
  post('/org/capture', { text, kind: 'todo', session });

/** A heading by its place. The title lets the server find it if it has moved. */
export interface HeadingRef {
  path: string;
  at: number;
  title: string;
}

const headingCall = <T>(
  what: string,
  { path, at, title }: HeadingRef,
  change: object,
  answer: v.GenericSchema<unknown, T>,
  where: ChangeOptions,
) => post(`/org/${what}`, { path, at, title, ...change }, answer, where);

export const linkOrgToThread = (path: string, at: number, title: string, session: string) =>
  headingCall('link', { path, at, title }, { session }, rawAnswer, { session });

/** The heading's position after the change. */
const place = { path: text, at: maybe(v.number()) };

const stateChange = v.object({
  ...place,
  /** The task repeats on the day `next`. */
  repeated: given,
  next: text,
  /** The next step that this one has started. */
  triggered: maybe(v.object(texts('title', 'scheduled'))),
  /** "skipped" where only the user's editor can run what follows. */
  trigger: text,
});
type OrgStateChange = v.InferOutput<typeof stateChange>;

/** Sets the to-do state of a heading; an empty one removes it. */
export const setOrgState = (heading: HeadingRef, state: string, where: ChangeOptions = whereShown) =>
  headingCall('state', heading, { state }, stateChange, where);

/** Describes what a state change triggered; empty if nothing. */
export function triggerNote({ triggered, trigger }: Pick<OrgStateChange, 'triggered' | 'trigger'>): string {
  if (triggered?.scheduled)
    return translate('org.nextStepOn', { title: triggered.title, date: formatDay(triggered.scheduled) });
  if (triggered) return translate('org.nextStep', { title: triggered.title });
  return trigger === 'skipped' ? translate('org.triggerInEmacs') : '';
}

const newPlace = v.object(place);

/** Moves a heading to another file. */
export const refileOrgItem = (heading: HeadingRef, to: string, date: string | undefined, where: ChangeOptions) =>
  headingCall('refile', heading, { to, date }, newPlace, where);

/** Sets when a heading is scheduled or due, as in 2026-01-31 and 09:05; an empty date removes it. */
export const setOrgDate = (
  heading: HeadingRef,
  { kind, date, time }: { kind: 'scheduled' | 'deadline'; date: string; time?: string },
  where: ChangeOptions,
) => headingCall('date', heading, { kind, date, time: time || undefined }, newPlace, where);

/** Sets the priority, such as "A"; an empty one removes it. */
export const setOrgPriority = (heading: HeadingRef, priority: string, where: ChangeOptions) =>
  headingCall('priority', heading, { priority }, newPlace, where);

/** Runs an action on a note and its linked notes. */
export const runZettelAction = (path: string, action: string) =>
  post('/org/zettel', { path, action }, rawAnswer, whereShown);

/**
 * Asks an agent about a note. Until the session is known, the response names the terminal that received the question.
 */
export const askAboutOrg = (path: string, at: number, text: string, options: { server: string }) =>
  post('/org/ask', { path, at: at || undefined, text }, v.object(texts('session', 'pane')), { ...slow, ...options });

const component = v.looseObject({ name: v.string(), ...texts('label', 'state'), optional: flag });

/** The components needed for notes and tasks, and which are installed. */
export const fetchOrgSetup = (signal?: AbortSignal) =>
  get('/org/setup', v.looseObject({ components: list(component) }), { ...slow, signal });

/** Installs a component. Long installs run in a server terminal that can be watched. */
export const runOrgSetup = (component: string, action: string) =>
  post('/org/setup', { component, action }, v.looseObject({ pane: text }), { ...slow, ...whereShown });

const listenPath = '/org/listen';

const listenState = v.object({
  /** "idle", "rendering", "copying", "playing", "paused" or "ended". */
  state: v.fallback(v.string(), 'idle'),
  ...maybeNumbers('pos_ms', 'dur_ms'),
  speed: v.fallback(v.number(), 1),
  /** 0 to 150; 100 is the usual loudness. */
  volume: maybe(v.number()),
  muted: flag,
  chapters: list(v.object({ start: number, title: text })),
  /** What is being read: a document, or a note by its file and its heading; and the line that is being said. */
  ...texts('doc', 'path', 'title'),
  ...maybeNumbers('at', 'line'),
});

/** The progress of reading a note or document aloud. */
export type OrgListenState = v.InferOutput<typeof listenState>;

export const fetchOrgListen = (server: string, signal: AbortSignal) =>
  get(listenPath, listenState, { server, signal, limitMs: playerLimitMs });

/** An acknowledgement of a change doesn't say what is being read. */
const changeListen = (path: string, body: object, options: { server: string; limitMs?: number }) =>
  recordAfter(
    post(path, body, listenState, options),
    ({ state }) => state !== 'idle',
    () => get(listenPath, listenState, options),
  );

/** Starts reading a note aloud: the whole file or one heading, from a given line. */
export const listenOrgFile = (file: string, at: number, line: number | undefined, server: string) =>
  changeListen(listenPath, { path: file, at: at || undefined, line }, { server });

export const listenDoc = (doc: string, line: number | undefined, server: string) =>
  changeListen(listenPath, { doc, line }, { server });

/** Controls the reading. For "seek" the value is an absolute second; for other actions it is relative. */
export const controlOrgListen = (server: string, action: string, value?: number) =>
  changeListen(
    `${listenPath}/ctl`,
    { action, [action === 'seek' ? 'to' : 'by']: value },
    { server, limitMs: playerLimitMs },
  );
