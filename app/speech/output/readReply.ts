import * as v from 'valibot';
import { markIdsUnheard } from '~/core/api/speech/heard';
import { fetchRecentSpeech, fetchSpeechNow, sendSpeechCommand } from '~/core/api/speech/speech';
import { ApiError } from '~/core/net/apiError';
import { isSameServer } from '~/core/net/routing/byServer';
import { type Id, id, list, maybe } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { speech } from '~/speech/store/speech';

const readReply = v.object({
  server: v.string(),
  session: v.string(),
  id: maybe(id),
  sentences: list(v.string()),
  /** The sentence that the voice is at. */
  sentence: v.number(),
  /** The replies that are up next. */
  next: list(id),
  /** When the voice was there, in ms. */
  at: v.number(),
});

/** A reply that is read aloud, as the player's record shows it. */
export type ReadReply = v.InferOutput<typeof readReply>;

/** A reply that was read just now is among them. */
const recentReplies = 30;

/** The reply at which this browser's voice was paused while its server doesn't know, for the tab that speaks next. */
export const pausedReply = storedStore('mivora.webSpeechPaused', v.nullable(readReply), null);

const longestPauseMs = 60 * 60_000;

/** The same, for a server's speaker. Nobody waits for a reply of yesterday, and it would hold up those of today. */
export function pausedReplyOf(server: string): ReadReply | null {
  const paused = pausedReply.get();
  const isRecent = paused && Math.abs(Date.now() - paused.at) < longestPauseMs;
  return isRecent && isSameServer(paused.server, server) ? paused : null;
}

/** The reply on record, if it has a sentence. */
export function findReply(server: string, text: string): ReadReply | null {
  const { now } = speech.state.get();
  const { session = '', turn, sentences = [], offsets = [], pos = 0, up_next = [] } = now ?? {};
  const onRecord = offsets.findLastIndex((offset) => offset <= pos);
  // A reply may say the same twice. The record is a second or two old.
  const [sentence] = sentences
    .flatMap((each, at) => (each === text ? at : []))
    .toSorted((one, other) => Math.abs(one - onRecord) - Math.abs(other - onRecord));
  if (sentence === undefined) return null;
  const next = up_next.flatMap((reply) => reply.id ?? []);
  return { server, session, id: turn?.id, sentences, sentence, next, at: Date.now() };
}

const isSame = (one: Id | undefined, other: Id | undefined) => String(one) === String(other);

/** Whether the server has read a reply to its end. If somebody left it before, it knows where. */
async function hasEnded(server: string, id: Id): Promise<boolean> {
  const recent = await fetchRecentSpeech(server, recentReplies).catch(() => []);
  return !recent.find((reply) => isSame(reply.id, id))?.resume;
}

/**
 * Lets the server read on from a sentence, also if it has ended the reply meanwhile. Past the last sentence, what follows is
 * read from its beginning. Resolves to false if nothing is to be read, and rejects if the server can't be reached.
 */
export async function readFrom(
  { server, session, id, sentences, next }: ReadReply,
  sentence: number,
): Promise<boolean> {
  const isOver = sentence >= sentences.length;
  const goTo = (at: number, of: string) => sendSpeechCommand('goto-sentence', at, { session: of }, server);
  try {
    const now = await fetchSpeechNow(server, new AbortController().signal);
    const isRead = now.live && now.session === session && isSame(now.turn?.id, id);
    if (isRead && isOver) return false;
    if (isRead && !(await goTo(sentence, session)).error) return true;
    if (!isOver && (id === undefined || !(await hasEnded(server, id)))) return false;
    // What the server has read meanwhile, nobody has heard.
    const missed = [...(isOver || id === undefined ? [] : [id]), ...next];
    const [first] = missed;
    if (first === undefined && !now.live) return false;
    if (missed.length) await markIdsUnheard(missed, server);
    if (isOver && now.live) return !(await goTo(0, now.session)).error;
    // biome-ignore lint/suspicious/noThenProperty: the server's name for the field
    const how = { then: 'next', ...(!isOver && { sentence }) };
    if (first !== undefined) await sendSpeechCommand('replay-id', first, how, server);
    return true;
  } catch (error) {
    if (error instanceof ApiError && error.away !== undefined) throw error;
    return false;
  } finally {
    speech.refresh();
  }
}
