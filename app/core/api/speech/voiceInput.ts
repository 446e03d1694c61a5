import * as v from 'valibot';
import { sendFile } from '~/core/api/raw';
import { refusal } from '~/core/model/apiError';
import { get, post, rawAnswer, slow, withQuery } from '~/core/net/call';
import { readAnswer } from '~/core/net/request';
import { flag, given, list, text, trimmed, unlessFalse } from '~/lib/data/fields';

/** Has the server write down a piece of recorded speech. 503: it has no speech-to-text. */
export async function transcribeAudio(audio: Blob, server: string, signal?: AbortSignal): Promise<string> {
  const response = await sendFile('/transcribe', audio, { type: audio.type, server, signal });
  const answer = await readAnswer(response, signal);
  if (!response.ok || answer.ok === false) throw refusal(response, answer);
  return v.parse(text, answer.text);
}

export interface VoiceCheckRequest {
  text: string;
  session?: string;
  /** What the words answer. */
  context?: string;
  confidence?: number;
  /** The question to read aloud in case of doubt, with `{gist}` left for the server to fill. */
  say?: string;
}

/** Asks whether dictated words make sense in their conversation. */
export const postVoiceCheck = (request: VoiceCheckRequest, server: string, signal: AbortSignal) =>
  post('/voice/check', request, v.object({ sure: unlessFalse, gist: trimmed, spoken: given }), {
    ...slow,
    server,
    signal,
  });

export interface TidyRequest {
  text: string;
  session?: string;
  recipient?: string;
  /** The last lines of the chat. */
  context?: string;
  /** The question to read aloud, with `{tidy}` left for the server to fill. */
  say?: string;
  /** Rewrites even a clean text. */
  force?: boolean;
  /** The key of the register to write in. */
  intent?: string;
}

/** Asks for a cleaned-up version of a message to a person. */
export const postTidy = (request: TidyRequest, server: string, signal: AbortSignal) =>
  post('/voice/tidy', request, v.object({ messy: flag, tidy: text, spoken: given, why: text }), {
    ...slow,
    server,
    signal,
  });

const register = v.object({ key: v.string(), label: v.string() });

/** A tone that a message can be rewritten in. */
export type Register = v.InferOutput<typeof register>;

const registers = v.object({ intents: list(register), default: text, last: text, draft: flag });

/** The registers on offer, and the one last used in a chat. */
export const fetchTidyIntents = (session: string | undefined, server: string) =>
  get(withQuery('/voice/tidy/intents', { session }), registers, { server });

/** One message of a chat, as the server reads it to draft a reply. */
export interface ChatLine {
  from: string;
  text: string;
  ts?: number;
}

export interface DraftRequest {
  context: ChatLine[];
  session?: string;
  recipient?: string;
  /** What the user has begun to write. */
  hint?: string;
  intent?: string;
  /** How many quick replies to make beside the draft. */
  suggest?: number;
}

/** Asks for a drafted reply to a person. */
export const postReplyDraft = (request: DraftRequest, server: string, signal: AbortSignal) =>
  post('/voice/tidy/draft', request, v.object({ draft: text, replies: list(v.string()), why: text }), {
    ...slow,
    server,
    signal,
  });

/** Reports a listening session's outcome on this device. */
export const postListenLog = (lines: object[], server: string) =>
  post('/device/listen-log', { lines }, rawAnswer, { server });
