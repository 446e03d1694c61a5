import * as v from 'valibot';
import { refsInText } from '~/core/api/conversations/refs';
import { sendAnswer } from '~/core/api/lostAnswer';
import { ApiError, errorText, statusOf } from '~/core/model/apiError';
import { type Approval, readApproval } from '~/core/model/messageTypes';
import type { NewChatOptions } from '~/core/model/newChatChoices';
import { splitSharedFiles } from '~/core/model/sharedFiles';
import { filled, get, post, rawAnswer, slow, toServer, withQuery } from '~/core/net/call';
import { rememberSameServer, serverOf } from '~/core/net/routing/threadServers';
import {
  filledText,
  flag,
  flags,
  given,
  type Id,
  list,
  maybe,
  number,
  text,
  texts,
  unlessFalse,
} from '~/lib/data/fields';
import { cut } from '~/lib/text';

const quoteLength = 300;
/** The lines that name files stay only where there is nothing else to quote. */
const quoted = (text = '') => cut(splitSharedFiles(text).words.trim() || text, quoteLength) || undefined;

/** Why the server is holding a message; all absent when it went straight to the agent. */
const waits = { quota: given, busy: given, held: given, queued: given };

const replyAnswer = v.object({
  ...waits,
  /** "headless", or the kind of terminal that the agent runs in. */
  driver: text,
  /** The thread continues on another machine, and the message was forwarded there. */
  forwarded: maybe(v.object(texts('server', 'server_id', 'host'))),
  /** The session was not running and was started for it. */
  opened: flag,
});
export type ReplyAnswer = v.InferOutput<typeof replyAnswer>;

export interface ReplyOptions {
  /** The message being replied to; `part` is set when only a selection is quoted. */
  replyTo?: { id: string; text?: string; part?: boolean } | null;
  /** Don't interrupt what is being read aloud. */
  keepReading?: boolean;
  spoken?: boolean;
  /** "agent" for a suggestion that the agent itself made. */
  fromChip?: string;
  /** Jump the queue of chats waiting for a free session. */
  priority?: boolean;
  /** The only server to send to. */
  server?: string;
}

/** Sends a message into a conversation. */
export function sendReply(session: string, text: string, options: ReplyOptions = {}): Promise<ReplyAnswer> {
  const { replyTo, keepReading, spoken, fromChip, priority, server } = options;
  const quote = quoted(replyTo?.text);
  const body = {
    session,
    text,
    slot: priority ? 'high' : undefined,
    from_chip: fromChip || undefined,
    reply_to: replyTo?.id,
    quote,
    quote_part: (quote && replyTo?.part) || undefined,
    refs: refsInText(text, server ?? serverOf(session)),
    keep_reading: keepReading || undefined,
    voice: spoken || undefined,
  };
  // The server may have to start the agent first, or to hand files to a chat network.
  return post('/reply', body, replyAnswer, { ...slow, ...toServer(server) });
}

const askAnswer = v.object({
  /** The new chat; empty until the terminal that received the text reports its session. */
  ...texts('session', 'pane', 'title', 'agent', 'level'),
  held: given,
  busy: given,
});

/** Starts a new chat with a first message. */
export function askNewChat(text: string, options: NewChatOptions & { server: string }) {
  const { server, new_project, root, repo, agents_md = false, preset, ...others } = options;
  const project = new_project ? { ...filled({ new_project, root, repo, preset }), agents_md } : {};
  const body = {
    text,
    target: 'new',
    parse: false,
    refs: refsInText(text, server),
    ...filled(others),
    ...project,
  };
  return post('/ask', body, askAnswer, { ...slow, server });
}

export interface AnswerBody {
  session: string;
  key: Id;
  /** The number of an option. */
  choice?: Id;
  answers?: { question_index: number; selected: number[]; other_text?: string }[];
  request_id?: Id;
  decision?: 'deny';
  message?: string;
}

/** `approval` is the current question; `changed` means it was answered or changed elsewhere. */
type AnswerOutcome =
  | { ok: true; res: { approval: Approval | null } }
  | { ok: false; changed: true; approval: Approval | null; error: string }
  /** `unanswered` means that the server may have it all the same. */
  | { ok: false; changed: false; error: string; unanswered: boolean };

const askingSessions = v.object({ sessions: list(v.object(texts('session', 'state'))) });

/** Whether an agent still waits for an answer. One that its server doesn't list may have lost the question. */
async function stillAsks(session: string, server: string): Promise<boolean> {
  const { sessions } = await get('/sessions/state', askingSessions, { server });
  const state = sessions.find((one) => one.session === session)?.state;
  if (!state) throw new Error('not listed');
  return state === 'approval';
}

/** Answers what an agent of a server asks. Never rejects. */
export async function sendSessionAnswer(body: AnswerBody, server: string): Promise<AnswerOutcome> {
  const send = () => post('/session/answer', body, rawAnswer, { server });
  // The user's own words must not get lost, even if somebody else has answered at the same moment.
  const hasWords = body.message || body.answers?.some(({ other_text }) => other_text);
  try {
    const answer = await (hasWords ? send() : sendAnswer(send, () => stillAsks(body.session, server)));
    return { ok: true, res: { approval: readApproval(answer?.approval) } };
  } catch (failure) {
    const error = errorText(failure);
    const payload = failure instanceof ApiError && failure.status === 409 ? failure.payload : {};
    if (!('approval' in payload)) return { ok: false, changed: false, error, unanswered: statusOf(failure) === 0 };
    return { ok: false, changed: true, approval: readApproval(payload.approval), error };
  }
}

/** Runs a task that a reply offers. */
export const runSessionTask = (session: string, task: Id, key: string) => post('/actions/run', { session, task, key });

const command = v.object({ name: v.string(), description: text, group: text });
export type Command = v.InferOutput<typeof command>;

/** The slash commands of a session, or of an agent that would start in a folder of a server. */
export function fetchCommands(
  where: { session?: string; cwd?: string; agent?: string; server?: string },
  signal?: AbortSignal,
) {
  const { session, cwd = '', agent, server } = where;
  const query = session ? { session } : { cwd, agent: agent && agent !== 'claude' ? agent : undefined };
  return get(withQuery('/commands', query), v.object({ commands: list(command) }), {
    signal,
    ...toServer(server),
  });
}

/** Stops an agent's turn. "keep" continues reading aloud, "silence" stops that too, "auto" lets the server decide. */
export const stopSession = (body: { session: string; speech: 'silence' | 'keep' | 'auto' }) =>
  post('/session/stop', body);

/** Sends the messages that the server is holding. */
export const releaseHeldSends = (body: { session: string }) => post('/session/release', body);

/** Moves a waiting chat to the front. `held` is above 0 if it still waits, and `why` gives the reason. */
export const runSessionNow = (body: { session: string }) =>
  post('/session/run-now', body, v.object({ held: number, why: text }));

const slotEntry = { session: v.string(), title: text };
const slots = v.object({
  live: number,
  max: number,
  holders: list(
    v.object({
      ...slotEntry,
      ...texts('reason', 'speech'),
      detail: v.fallback(v.pipe(v.union([v.string(), v.number()]), v.transform(String)), ''),
      ...flags('run_now', 'next'),
    }),
  ),
  held: list(v.object({ ...slotEntry, ...texts('slot', 'slot_from') })),
  bumped: list(v.object({ ...slotEntry, ...texts('why', 'for_from') })),
});

/** Which sessions are running, which wait for a free slot, and which were paused to make room. */
export type SlotsReport = v.InferOutput<typeof slots>;
export const fetchRunSlots = (signal?: AbortSignal, server?: string | null) =>
  get('/sessions/slots', slots, { signal, ...toServer(server) });

/** Retracts a sent message. `why` explains a refusal; `interrupted` means the agent was stopped for it. */
export const retractMessage = (body: { session: string; id?: string; text: string }, server?: string) =>
  post('/session/retract', body, v.object({ why: text, interrupted: flag }), toServer(server));

export interface BranchBody {
  session: string;
  id: string;
  text: string;
  /** What the new chat inherits: history including the message, history before it, or only its text. */
  mode: 'history' | 'before' | 'quote';
  quote?: string;
  agent?: string;
}

/** `session` is the new chat, if the server tells it; `loss` describes what could not be copied. */
const branched = v.object({ ...texts('session', 'loss'), held: given, busy: given });

/** Starts a new chat at a message of another one. */
export const branchSession = ({ quote, agent, ...body }: BranchBody) =>
  post(
    '/session/branch',
    { ...body, quote: body.mode === 'quote' ? quoted(quote) : undefined, agent: agent || undefined },
    branched,
    slow,
  );

const converted = v.object({
  session: filledText,
  ...texts('loss', 'send_error'),
  /** False if the first message was not sent. */
  sent: maybe(v.boolean()),
});

/** Continues a chat with another agent. */
export const convertSession = ({ text, ...body }: { session: string; agent: string; text?: string }) =>
  post('/session/convert', { ...body, text: text || undefined }, converted, slow);

/** Hands a quick chat to an agent, and returns the thread where it continues. */
export async function handOffSession(session: string, agent: string) {
  const answer = await post('/session/handoff', { session, agent }, v.object({ handed_to: text }), slow);
  rememberSameServer(answer.handed_to, session);
  return answer;
}

/** Removes a session that was only just started. */
export const discardSession = (session: string) => post('/session/discard', { session });

/** Ends a session; `closed` is false when it was not running. */
export const closeSession = (session: string) => post('/session/close', { session }, v.object({ closed: unlessFalse }));

const named = v.object({ /** As stored by the server. */ title: text, why: text, terminal: maybe(v.unknown()) });

export const renameSession = (session: string, title: string) => post('/rename', { session, title }, named);
/** Asks the server to generate a title. */
export const autoRenameSession = (session: string) => post('/rename', { session, auto: true }, named, slow);

export const editMessage = (body: { session: string; id: string; text: string }) =>
  post('/session/edit', body, rawAnswer, slow);
export const unsendMessage = (body: { session: string; id: string }, server?: string) =>
  post('/session/unsend', body, rawAnswer, { ...slow, ...toServer(server) });

const reactedLength = 200;

/** `key` is the reaction. */
export const reactToMessage = (body: { session: string; id: string; key: string; text: string; role: string }) =>
  post('/session/react', { ...body, text: cut(body.text, reactedLength) }, rawAnswer, slow);

const forwarded = v.object({ sent: list(v.unknown()), failed: list(v.object({ error: text })) });

/** Forwards a message to other conversations; `move` also removes it from this one. */
export async function forwardMessage(body: {
  session: string;
  id: string;
  to: string[];
  text: string;
  move?: boolean;
}) {
  const answer = await post('/session/forward', { ...body, move: body.move || undefined }, forwarded, slow);
  return answer.sent.length || answer.failed.length ? answer : { ...answer, sent: body.to };
}
