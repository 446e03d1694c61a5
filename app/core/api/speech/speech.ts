import * as v from 'valibot';
import { readBlob } from '~/core/api/raw';
import type { SpeechAction } from '~/core/api/speech/speechCommands';
import { errorText } from '~/core/model/apiError';
import { readApproval } from '~/core/model/messageTypes';
import { type CallOptions, get, post, rawAnswer, slow, toServer, withQuery } from '~/core/net/call';
import { routedFetch } from '~/core/net/request';
import { jsonPost } from '~/core/net/timedFetch';
import { currentServerBase } from '~/core/servers/serverBase';
import {
  filledText,
  flag,
  flags,
  type Id,
  id,
  list,
  maybe,
  maybeNumbers,
  number,
  text,
  texts,
  unlessFalse,
} from '~/lib/data/fields';

/** The player answers at once or not at all, and the user waits for it. */
export const playerLimitMs = 10_000;

/** Identifies a spoken reply by id, or by time on older servers. */
export const spokenTurn = v.object({ id: maybe(id), at: number });

export const speechNow = v.object({
  ...flags('live', 'paused', 'speaking', 'muted', 'replay', 'thinking', 'figure'),
  ...texts('session', 'title', 'sentence'),
  /** The output that the speech plays on. */
  target: text,
  /** The reply that is being read. */
  turn: maybe(spokenTurn),
  speed: v.fallback(v.number(), 1),
  ...maybeNumbers('pos', 'dur', 'elapsed', 'delay'),
  sentences: list(v.string()),
  offsets: list(v.number()),
  images: list(v.string()),
  up_next: list(v.object({ id: maybe(id), session: v.string(), title: text })),
  queued: list(v.object({ session: v.string(), title: text, at: number, urgent: flag })),
  left_paused: list(v.string()),
  answers: maybe(
    v.object({
      approval: v.fallback(v.pipe(v.unknown(), v.transform(readApproval)), null),
      suggestions: list(v.object({ text: v.string(), source: text, agent: text })),
    }),
  ),
});

/** What a server is reading aloud, and what waits. */
export type SpeechNow = v.InferOutput<typeof speechNow>;

export const fetchSpeechNow = (server: string, signal: AbortSignal) =>
  get('/speech/now', speechNow, { server, signal, limitMs: playerLimitMs });

const commandAnswer = v.object({
  /** After a step back: the turn now playing, counted from the latest; 0 if not reported. */
  out: v.fallback(v.pipe(id, v.transform(Number), v.integer()), 0),
  error: text,
  /** The server keeps reading although the user sent something. */
  lifted: flag,
});

export type SpeechCommandAnswer = v.InferOutput<typeof commandAnswer>;

/** Controls speech playback: pause, repeat, jump, speed … */
export async function sendSpeechCommand(
  action: SpeechAction,
  arg: string | number | boolean | undefined,
  extra: Record<string, unknown>,
  server: string,
): Promise<SpeechCommandAnswer> {
  try {
    return await post('/speech/ctl', { action, arg, ...extra }, commandAnswer, { server, limitMs: playerLimitMs });
  } catch (error) {
    // Older servers can only replay a thread's latest reply.
    if (action !== 'replay-unheard' || !/unknown action/i.test(errorText(error))) throw error;
    return sendSpeechCommand('replay', arg, extra, server);
  }
}

/** The sentences of one spoken reply of a server (null for the current one), for following along. */
export const fetchSentences = (reply: Id, server: string | null) =>
  get(withQuery('/speech/sentences', { id: reply }), v.object({ sentences: list(v.string()) }), {
    server: server ?? currentServerBase(),
  });

const recentReply = v.object({
  id,
  ...texts('session', 'title', 'text'),
  at: number,
  unheard: flag,
  /** Where the reading stopped. */
  resume: maybe(v.object({ at_s: number, sentence: number })),
});

/** A reply that was read aloud lately. */
export interface RecentReply extends v.InferOutput<typeof recentReply> {
  /** The server that read it. On another its id names a different reply. */
  server: string;
}

/** The replies read lately, newest first. An older server has no such list (404). */
export async function fetchRecentSpeech(server: string, limit: number, signal?: AbortSignal): Promise<RecentReply[]> {
  const options = { ...toServer(server), signal };
  const { items } = await get(withQuery('/speech/recent', { limit }), v.object({ items: list(recentReply) }), options);
  return items.map((item) => ({ ...item, server }));
}

/** Plays a waiting thread now, or takes it off the queue. */
export const sendUpNextAction = (session: string, action: 'play' | 'remove', server?: string | null) =>
  post('/speech/up-next', { session, action }, rawAnswer, { ...toServer(server), limitMs: playerLimitMs });

export const sayText = (text: string, server: string) => post('/speech/say', { text }, rawAnswer, { server });

/** Plays a text that another app shared. */
export const playSharedText = (text: string, server: string) =>
  post('/share', { text }, rawAnswer, { ...slow, server });

const readable = v.object({ doc: filledText });

/** Creates a document from a text, to read or listen to. The response has its path. */
export const readText = (text: string, title: string, server: string) =>
  post('/read', { text, title: title || undefined }, readable, { ...slow, server });

/** Creates a document from a web page. 422: the site requires a sign-in; 502: it could not be fetched. */
export const readPage = (page: unknown, server: string) => post('/read', { page }, readable, { ...slow, server });

/** A text spoken by a voice of a server. 404, 403 and 503 mean that it makes no clips. */
export const fetchSpeechClip = (text: string, voice: string, server: string, signal?: AbortSignal) =>
  readBlob(withQuery('/speech/clip', { text, voice }), signal, server);

/**
 * Reports this page's playback state. Returns the HTTP status, or 0 if the server was unreachable; 409 means another
 * device is speaking now.
 */
export const postSpeechState = (state: Record<string, unknown>, server: string): Promise<number> =>
  routedFetch('/speech/state', { ...jsonPost(state), limitMs: playerLimitMs }, server).then(
    ({ status }) => status,
    () => 0,
  );

/** Transcribes an uploaded recording on the server it was sent to. */
export const transcribeUpload = (path: string, server: string) =>
  post('/transcribe', { path }, v.object({ text }), { ...slow, server });

const silentMode = v.object({
  /** Nothing keeps replies from being read. */
  free: unlessFalse,
  /** The reasons; "quiet" is among them while the phone is silent. */
  why: v.fallback(v.union([v.string(), v.array(v.string())]), ''),
  /** False when the user lets replies through all the same. */
  quiet_replies: unlessFalse,
  speaking: flag,
  /** "dnd", "vibrate", anything else for silent. */
  quiet_kind: text,
  /** How many replies wait. */
  held: number,
});

/** What holds replies back. */
export type SilentMode = v.InferOutput<typeof silentMode>;

export const fetchSilentMode = (options?: CallOptions) => get('/free', silentMode, options);

/** Reads what the silent phone has held back. */
export const speakAnyway = (server: string) => post('/free', { speak: true }, silentMode, { server });

/** Reads all waiting replies as one summary, and returns how many there were, if the server says. */
export const startCatchup = (server: string) =>
  post('/catchup', {}, v.object({ items: maybe(v.number()) }), { ...slow, server });
