import * as v from 'valibot';
import { markIdsUnheard } from '~/core/api/speech/heard';
import { fetchSpeechNow, sendSpeechCommand } from '~/core/api/speech/speech';
import { ApiError } from '~/core/net/apiError';
import { id, list, maybe } from '~/lib/data/fields';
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
});

/** A reply that is read aloud, as the player's record shows it. */
export type ReadReply = v.InferOutput<typeof readReply>;

/** The reply at which this browser's voice was paused while its server doesn't know, for the tab that speaks next. */
export const pausedReply = storedStore('mivora.webSpeechPaused', v.nullable(readReply), null);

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
  return { server, session, id: turn?.id, sentences, sentence, next: up_next.flatMap((reply) => reply.id ?? []) };
}

/**
 * Lets the server read on from a sentence, also if it has ended the reply meanwhile, or past the last one with the reply
 * that was up next. Resolves to false if the server refuses, and rejects if it can't be reached.
 */
export async function readFrom(
  { server, session, id, sentences, next }: ReadReply,
  sentence: number,
): Promise<boolean> {
  const isOver = sentence >= sentences.length;
  const first = isOver ? next[0] : id;
  try {
    const now = await fetchSpeechNow(server, new AbortController().signal);
    if (!isOver && now.live && now.session === session && now.turn?.id === id) {
      const { error } = await sendSpeechCommand('goto-sentence', sentence, { session }, server);
      if (!error) return true;
    }
    if (first === undefined) return false;
    // The server has ended it, and perhaps others, which nobody has heard.
    await markIdsUnheard([first, ...next], server);
    await sendSpeechCommand('replay-id', first, isOver ? {} : { sentence }, server);
    return true;
  } catch (error) {
    if (error instanceof ApiError && error.away !== undefined) throw error;
    return false;
  } finally {
    speech.refresh();
  }
}
