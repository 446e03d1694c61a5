import * as v from 'valibot';
import { liveOfMessages, mergeLatestPage, upsertMessage } from '~/core/model/messages';
import {
  type Approval,
  type LiveRecord,
  liveRecord,
  readApproval,
  readMessage,
  readMessages,
  type ServerMessage,
} from '~/core/model/messageTypes';
import {
  type Delegation,
  delegation,
  type MoveFailed,
  type MovePending,
  type QuotaPause,
  rowFields,
} from '~/core/model/sessionRow';
import { type BackgroundWork, backgroundWork } from '~/core/sessions/reads/listAnswers';
import { given, id, list, maybe, number, text } from '~/lib/data/fields';
import { isRecord, sameJson } from '~/lib/data/records';
import { growTimeline, type SentenceTimeline, timelineFrom } from './spoken/sentenceTimeline';

const maybeText = maybe(v.string());
const maybeNumber = maybe(v.number());

/** What the agent is doing now. Times are the server's, in seconds. */
const working = v.object({
  since: number,
  count: number,
  current: maybeText,
  current_at: maybeNumber,
  steps: list(v.string()),
  server_time: number,
});
export type Working = v.InferOutput<typeof working>;

const nonBlank = v.pipe(
  v.string(),
  v.check((value) => value.trim() !== ''),
);

const suggestion = v.object({ text: nonBlank, source: v.fallback(v.string(), 'model'), agent: maybeText });
export type ReplySuggestion = v.InferOutput<typeof suggestion>;

const action = v.object({
  kind: v.string(),
  label: nonBlank,
  target: maybe(id),
  file: maybe(v.object({ kind: v.string(), path: v.string() })),
  verb: maybeText,
  seconds: maybeNumber,
  confirm: maybe(v.boolean()),
});
export type ReplyAction = v.InferOutput<typeof action>;

const recap = v.object({ text, at: maybeNumber });
type Recap = v.InferOutput<typeof recap>;

/** How full the agent's context window was after its last reply, in tokens. */
const contextUse = v.object({ used: number, window: number });
export type ContextUse = v.InferOutput<typeof contextUse>;

/** The summary of the thread's repository. `branch` is empty for a detached head. */
const gitState = v.object({ branch: text, changed: number, ahead: number, behind: number });
export type GitState = v.InferOutput<typeof gitState>;

/** How many background agents the thread has started, and how many still run. */
const agentCounts = v.object({ total: number, running: number });
export type AgentCounts = v.InferOutput<typeof agentCounts>;

/** How many streams have the thread open, and the names of their devices. */
const watching = v.object({ streams: number, devices: list(v.string()) });
type Watching = v.InferOutput<typeof watching>;

/** For a chat that lives on a phone: whether this device has the full copy. */
const localCopy = v.object({ full: given });
type LocalCopy = v.InferOutput<typeof localCopy>;

type Fields = Record<string, unknown>;

const mostChips = 4;

/** All that is known of one open thread. */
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
  /** The session that took over from this quick chat. */
  handedTo: string | null;
  delegate: Delegation | null;
  localCopy: LocalCopy | null;
  context: ContextUse | null;
  git: GitState | null;
  agents: AgentCounts | null;
  watching: Watching | null;
  background: BackgroundWork | null;
  project: string | null;
  cwd: string | null;
  movePending: MovePending | null;
  moveFailed: MoveFailed | null;
  quota: QuotaPause | null;
  title: string;
  /** The reply that is being read aloud now, and its message. */
  live: SentenceTimeline | null;
  liveId: string | null;
  error: string;
  loaded: boolean;
  missing: boolean;
  sealed: boolean;
  /** The messages come from the cache, and the server has not responded yet. */
  stale: boolean;
}

/** A thread's server state plus the view's local state. */
export interface ThreadContent extends ThreadLiveState {
  /** "connecting" until the first snapshot, "poll" while the stream will not stay up. */
  transport: 'connecting' | 'stream' | 'poll';
  earlier: { loading: boolean; error: string };
  /** Messages that were retracted on this page. */
  retracted: ReadonlySet<string>;
  /** Messages that were deleted for everyone on this page. */
  unsent: ReadonlySet<string>;
  /** The user has sent something, and no reply has come yet. */
  awaiting: boolean;
  /** Why no reply is due, although the last message has none: the user has stopped the agent, or it has been idle for long. */
  noReply: 'stopped' | 'idle' | null;
}

export const initialThreadState: ThreadLiveState = {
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

/** The arrival time and the round-trip latency, both in ms. */
export interface Arrival {
  at: number;
  latency: number;
}

const recordOf = (value: unknown): Fields => (isRecord(value) ? value : {});
const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

const readRecord = <T>(schema: v.GenericSchema<unknown, T>, value: unknown): T | null => {
  const read = v.safeParse(schema, value);
  return read.success ? read.output : null;
};

const readChips = <T>(schema: v.GenericSchema<unknown, T>, chips: unknown): T[] =>
  v.parse(list(schema), chips).slice(0, mostChips);

const cleanSuggestions = (replies: unknown, lone: unknown): ReplySuggestion[] =>
  readChips(suggestion, Array.isArray(replies) ? replies : [{ text: lone }]);

const cleanActions = (actions: unknown): ReplyAction[] => readChips(action, actions);

const reading = (record: LiveRecord | null, { at, latency }: Arrival) => {
  const live = timelineFrom(record, at, latency);
  return { live, liveId: live ? (record?.id ?? null) : null };
};

/** The timing of the message that is being read aloud, if one of them is. */
const timelineOfMessages = (messages: ServerMessage[], arrival: Arrival) => reading(liveOfMessages(messages), arrival);

/** A field that keeps its value if the server omits it. */
const textOr = (data: Fields, field: string, before: string | null) =>
  field in data ? textOf(data[field]) || null : before;

/** Messages that haven't changed keep their identity, so that their rows need not render again. */
function keepSame(known: ServerMessage[], messages: ServerMessage[]): ServerMessage[] {
  const byId = new Map(known.map((message) => [message.id, message]));
  return messages.map((message) => {
    const same = byId.get(message.id);
    return same && sameJson(same, message) ? same : message;
  });
}

/**
 * Applies a full snapshot of a thread. A poll response has fewer fields than the stream, and leaves the rest unchanged.
 */
export function foldSnapshot(state: ThreadLiveState, data: Fields, arrival: Arrival, fromStream: boolean) {
  const messages = keepSame(state.messages, readMessages(data.messages));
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
    context: readRecord(contextUse, data.context),
    git: readRecord(gitState, data.git),
    delegate: readRecord(delegation, data.delegate),
    handedTo: textOf(recordOf(data.quick).handed_to) || null,
    localCopy: 'local' in data ? readRecord(localCopy, data.local) : state.localCopy,
    project: textOr(data, 'project', state.project),
    cwd: textOr(data, 'cwd', state.cwd),
    title: textOf(data.title) || state.title,
    ...timelineOfMessages(messages, arrival),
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
    agents: readRecord(agentCounts, data.agents),
    background: readRecord(backgroundWork, data.background),
    quota: readRecord(rowFields.quota, data.quota),
    movePending: readRecord(rowFields.move_pending, data.move_pending),
    moveFailed: readRecord(rowFields.move_failed, data.move_failed),
  };
}

function foldMessage(state: ThreadLiveState, data: Fields): ThreadLiveState {
  const message = readMessage(data.message);
  if (!message) return state;
  const more = state.live && state.liveId === message.id ? message.spoken?.live : null;
  const last = state.messages.at(-1);
  // The last word ends the turn. The state of the agent may follow seconds later.
  const isTurnOver = last?.id === message.id && last.turn?.running && !message.turn?.running;
  return {
    ...state,
    ...(isTurnOver && { working: null, state: state.state === 'working' ? 'waiting' : state.state }),
    messages: upsertMessage(state.messages, message),
    live: more && state.live ? growTimeline(state.live, more) : state.live,
  };
}

/** Applies one event of a thread's stream to its state. */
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
        background: readRecord(backgroundWork, data.background),
        // No event tells that the usage limit's pause is over.
        quota: data.state === 'working' ? null : state.quota,
      };
    case 'recap':
      return { ...state, recap: readRecord(recap, value) };
    case 'context':
      return { ...state, context: readRecord(contextUse, value) };
    case 'agents':
      return { ...state, agents: readRecord(agentCounts, value) };
    case 'watching':
      return { ...state, watching: readRecord(watching, value) };
    case 'move':
      return {
        ...state,
        movePending: readRecord(rowFields.move_pending, data.move_pending),
        moveFailed: readRecord(rowFields.move_failed, data.move_failed),
        project: textOr(data, 'project', state.project),
        cwd: textOr(data, 'cwd', state.cwd),
      };
    case 'title':
      return textOf(data.title) ? { ...state, title: textOf(data.title) } : state;
    default:
      return state;
  }
}
