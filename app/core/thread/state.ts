import * as v from 'valibot';
import { list, maybe, number, text } from '~/lib/data/fields';
import { isRecord } from '~/lib/data/records';
import { liveOfMessages, mergeLatestPage, upsertMessage } from './messages';
import {
  type Approval,
  type LiveRecord,
  liveRecord,
  readApproval,
  readMessage,
  readMessages,
  type ServerMessage,
} from './messageTypes';
import { growTimeline, type SentenceTimeline, timelineFrom } from './sentenceTimeline';

type Loose = Record<string, unknown>;

const maybeText = maybe(v.string());
const maybeNumber = maybe(v.number());

/** What the agent is doing now; the times are the server's. */
const working = v.object({
  since: number,
  count: number,
  current: maybeText,
  current_at: maybeNumber,
  steps: list(v.string()),
  server_time: number,
});
export type Working = v.InferOutput<typeof working>;

const background = v.object({ agents: number, commands: number, items: list(v.unknown()) });
export type Background = v.InferOutput<typeof background>;

const filled = v.pipe(
  v.string(),
  v.check((value) => value.trim() !== ''),
);

const suggestion = v.object({ text: filled, source: v.fallback(v.string(), 'model'), agent: maybeText });
export type ReplySuggestion = v.InferOutput<typeof suggestion>;

const action = v.object({
  kind: v.string(),
  label: filled,
  target: maybeText,
  file: maybe(v.object({ kind: v.string(), path: v.string() })),
  verb: maybeText,
  seconds: maybeNumber,
  confirm: maybe(v.boolean()),
});
export type ReplyAction = v.InferOutput<typeof action>;

const recap = v.object({ text, at: maybeNumber });
type Recap = v.InferOutput<typeof recap>;

const mostChips = 4;

/** All that is known of one open thread. Records without a type here are carried as the server sends them. */
export interface ThreadLiveState {
  messages: ServerMessage[];
  older: boolean;
  /** The server says that a reply is due. */
  pending: boolean;
  state: string | null;
  sessionLive: boolean | null;
  working: Working | null;
  workingAt: number;
  approval: Approval | null;
  suggestion: string;
  suggestions: ReplySuggestion[];
  actions: ReplyAction[];
  recap: Recap | null;
  handedTo: unknown;
  delegate: unknown;
  localCopy: unknown;
  context: unknown;
  git: unknown;
  agents: unknown;
  watching: unknown;
  background: Background | null;
  project: string | null;
  cwd: string | null;
  movePending: unknown;
  moveFailed: unknown;
  quota: unknown;
  title: string;
  /** The reply that is being read aloud now, and its message. */
  live: SentenceTimeline | null;
  liveId: string | null;
  error: string;
  loaded: boolean;
  missing: boolean;
  sealed: boolean;
  /** The messages come from this device's cache, and the server has not spoken yet. */
  stale: boolean;
}

/** A thread as its view needs it: what the server says, and what this page knows beside it. */
export interface ThreadView extends ThreadLiveState {
  /** "connecting" until the first snapshot, "poll" while the stream will not stay up. */
  transport: 'connecting' | 'stream' | 'poll';
  earlier: { loading: boolean; error: string };
  /** Messages that were taken back on this page. */
  retracted: ReadonlySet<string>;
  /** The user has sent something, and no reply has come yet. */
  awaiting: boolean;
}

export const emptyThread: ThreadLiveState = {
  messages: [],
  older: false,
  pending: false,
  state: null,
  sessionLive: null,
  working: null,
  workingAt: 0,
  approval: null,
  suggestion: '',
  suggestions: [],
  actions: [],
  recap: null,
  handedTo: null,
  delegate: null,
  localCopy: null,
  context: null,
  git: null,
  agents: null,
  watching: null,
  background: null,
  project: null,
  cwd: null,
  movePending: null,
  moveFailed: null,
  quota: null,
  title: '',
  live: null,
  liveId: null,
  error: '',
  loaded: false,
  missing: false,
  sealed: false,
  stale: false,
};

/** When something arrived, and how long the server is away; both in ms. */
export interface Arrival {
  at: number;
  latency: number;
}

const recordOf = (value: unknown): Loose => (isRecord(value) ? value : {});
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

const readRecord = <T>(schema: v.GenericSchema<unknown, T>, value: unknown): T | null => {
  const read = v.safeParse(schema, value);
  return read.success ? read.output : null;
};

const readChips = <T>(schema: v.GenericSchema<unknown, T>, chips: unknown): T[] =>
  v.parse(list(schema), chips).slice(0, mostChips);

export const cleanSuggestions = (replies: unknown, lone: unknown): ReplySuggestion[] =>
  readChips(suggestion, Array.isArray(replies) ? replies : [{ text: lone }]);

export const cleanActions = (actions: unknown): ReplyAction[] => readChips(action, actions);

const reading = (record: LiveRecord | null, { at, latency }: Arrival) => {
  const live = timelineFrom(record, at, latency);
  return { live, liveId: live ? (record?.id ?? null) : null };
};

/** A field that keeps its value where the server does not name it. */
const given = (data: Loose, field: string, before: string | null) =>
  field in data ? textOf(data[field]) || null : before;

/**
 * Takes in the whole of a thread as a server tells it. The stream tells more than a poll, whose answer leaves what only
 * the stream knows.
 */
export function foldSnapshot(state: ThreadLiveState, data: Loose, arrival: Arrival, fromStream: boolean) {
  const messages = readMessages(data.messages);
  const loaded = { messages: state.stale ? [] : state.messages, older: state.older };
  const next: ThreadLiveState = {
    ...state,
    ...mergeLatestPage(loaded, { messages, older: Boolean(data.older) }),
    pending: Boolean(data.pending),
    working: readRecord(working, data.working),
    workingAt: arrival.at,
    approval: readApproval(data.approval),
    suggestion: textOf(data.suggestion),
    suggestions: cleanSuggestions(data.suggestions ?? data.replies, data.suggestion),
    actions: cleanActions(data.actions),
    recap: readRecord(recap, data.recap),
    context: data.context ?? null,
    git: data.git ?? null,
    delegate: data.delegate ?? null,
    handedTo: recordOf(data.quick).handed_to ?? null,
    localCopy: 'local' in data ? (data.local ?? null) : state.localCopy,
    project: given(data, 'project', state.project),
    cwd: given(data, 'cwd', state.cwd),
    title: textOf(data.title) || state.title,
    ...reading(liveOfMessages(messages), arrival),
    error: '',
    loaded: true,
    missing: false,
    sealed: false,
    stale: false,
  };
  if (!fromStream) return next;
  return {
    ...next,
    state: textOf(data.state) || null,
    sessionLive: Boolean(data.live),
    agents: data.agents ?? null,
    background: readRecord(background, data.background),
    quota: data.quota ?? null,
    movePending: data.move_pending ?? null,
    moveFailed: data.move_failed ?? null,
  };
}

function foldMessage(state: ThreadLiveState, data: Loose): ThreadLiveState {
  const message = readMessage(data.message);
  if (!message) return state;
  const more = state.live && state.liveId === message.id ? message.spoken?.live : null;
  return {
    ...state,
    messages: upsertMessage(state.messages, message),
    live: more && state.live ? growTimeline(state.live, more) : state.live,
  };
}

/** Takes one event of a thread's stream into what is known of the thread. */
export function foldEvent(state: ThreadLiveState, type: string, value: unknown, arrival: Arrival): ThreadLiveState {
  const data = recordOf(value);
  switch (type) {
    case 'snapshot':
      return foldSnapshot(state, data, arrival, true);
    case 'message':
      return foldMessage(state, data);
    case 'live':
      return { ...state, ...reading(readRecord(liveRecord, value), arrival) };
    case 'working':
      return { ...state, working: readRecord(working, value), workingAt: arrival.at };
    case 'approval':
      return { ...state, approval: readApproval(value) };
    case 'suggestion':
      return {
        ...state,
        suggestion: textOf(data.text),
        suggestions: cleanSuggestions(data.replies, data.text),
        actions: cleanActions(data.actions),
      };
    case 'state':
      return {
        ...state,
        state: textOf(data.state) || null,
        sessionLive: Boolean(data.live),
        background: readRecord(background, data.background),
      };
    case 'recap':
      return { ...state, recap: readRecord(recap, value) };
    case 'context':
    case 'agents':
    case 'watching':
      return { ...state, [type]: value ?? null };
    case 'move':
      return {
        ...state,
        movePending: data.move_pending ?? null,
        moveFailed: data.move_failed ?? null,
        project: given(data, 'project', state.project),
        cwd: given(data, 'cwd', state.cwd),
      };
    case 'title':
      return textOf(data.title) ? { ...state, title: textOf(data.title) } : state;
    default:
      return state;
  }
}
