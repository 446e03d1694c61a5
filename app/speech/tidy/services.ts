import {
  type DraftRequest,
  postReplyDraft,
  postTidy,
  postVoiceCheck,
  type TidyRequest,
  type VoiceCheckRequest,
} from '~/core/api/speech/voiceInput';
import { serverSession } from '~/core/model/ids';
import { serverOf } from '~/core/net/routing/threadServers';
import { toError } from '~/lib/async/toError';
import { cut } from '~/lib/text';

const checkTimeoutMs = 4_500;
const draftTimeoutMs = 10_000;
const mostQuickReplies = 4;
const longestQuickReply = 80;

/** How many of a chat's newest messages a draft is made from. */
export const draftContextLines = 30;

const timedOut = new Error('no_answer');

/** Aborts a request that takes too long, and fails then without waiting for it. */
function within<T>(ms: number, request: (signal: AbortSignal) => Promise<T>, caller?: AbortSignal): Promise<T> {
  const limit = new AbortController();
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      reject(timedOut);
      limit.abort();
    }, ms);
    request(caller ? AbortSignal.any([caller, limit.signal]) : limit.signal)
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

/** Leading blanks stay: they may belong to a picture made of characters. */
const trimLines = (text: string) => text.replace(/^\n+/, '').trimEnd();

export interface VoiceCheck {
  sure: boolean;
  /** What the server thinks was meant. */
  gist: string;
  /** The server has read the question aloud. */
  spoken: boolean;
}

/** Whether dictated words were heard right, as a server sees it. Never fails: without an answer they count as right. */
export async function voiceCheck(
  { text, session, context, confidence, say }: VoiceCheckRequest,
  server: string,
): Promise<VoiceCheck> {
  const body = {
    text,
    session: session || undefined,
    context: context || undefined,
    confidence: confidence && confidence > 0 ? confidence : undefined,
    say: say || undefined,
  };
  const answer = await within(checkTimeoutMs, (signal) => postVoiceCheck(body, server, signal)).catch(() => undefined);
  return answer && !answer.sure && answer.gist ? answer : { sure: true, gist: answer?.gist ?? '', spoken: false };
}

export interface Tidied {
  messy: boolean;
  tidy: string;
  /** The server has read the question aloud. */
  spoken: boolean;
  /** Why there is no tidied text: the server's reason, "unchanged" or "failed". */
  why: string;
}

const notMessy = (why: string): Tidied => ({ messy: false, tidy: '', spoken: false, why });

/** A message is tidied or drafted only in a chat with people, whose server does it. */
const serverOfChat = (session = '') => serverOf(session);

/** A tidied version of a message to a person. Never fails: without an answer the message counts as clean. */
export async function tidyText(request: TidyRequest): Promise<Tidied> {
  const body = {
    text: request.text,
    session: serverSession(request.session),
    recipient: request.recipient || undefined,
    context: request.context || undefined,
    say: request.say || undefined,
    force: request.force || undefined,
    intent: request.intent || undefined,
  };
  const answer = await within(checkTimeoutMs, (signal) => postTidy(body, serverOfChat(request.session), signal)).catch(
    () => undefined,
  );
  if (!answer) return notMessy('failed');
  const tidy = trimLines(answer.tidy);
  if (!answer.messy || !tidy || tidy.trim() === request.text.trim()) return notMessy(answer.why || 'unchanged');
  return { messy: true, tidy, spoken: answer.spoken, why: '' };
}

export interface DraftedReply {
  draft: string;
  replies: string[];
  why: string;
  /** Why there is no answer. Its message is "no_answer" after the time-out. */
  error?: Error;
}

function quickReplies(given: string[]): string[] {
  const replies = given.map((reply) => cut(reply.trim(), longestQuickReply)).filter(Boolean);
  return [...new Set(replies)].slice(0, mostQuickReplies);
}

/** A drafted reply to a person, with quick replies. Never fails: the result carries the error. */
export async function draftReply({
  signal,
  ...request
}: DraftRequest & { signal?: AbortSignal }): Promise<DraftedReply> {
  const body = {
    context: request.context.slice(-draftContextLines),
    session: serverSession(request.session),
    recipient: request.recipient || undefined,
    hint: request.hint?.trim() || undefined,
    intent: request.intent || undefined,
    suggest: request.suggest ? Math.min(Math.max(request.suggest, 0), mostQuickReplies) : undefined,
  };
  try {
    const answer = await within(
      draftTimeoutMs,
      (limit) => postReplyDraft(body, serverOfChat(request.session), limit),
      signal,
    );
    return { draft: trimLines(answer.draft), replies: quickReplies(answer.replies), why: answer.why };
  } catch (error) {
    return { draft: '', replies: [], why: '', error: toError(error) };
  }
}
