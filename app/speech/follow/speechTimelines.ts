import type { SpeechNow } from '~/core/api/speech/speech';
import type { SentenceRecord, ServerMessage } from '~/core/thread/messageTypes';
import { isSpokenTurn, type SentenceTimeline } from '~/core/thread/spoken/sentenceTimeline';

/** A reply's sentences, and the second of its audio at which each begins. */
export type ReplySentences = Pick<SentenceTimeline, 'sentences' | 'offsets'>;

/** The sentences of a server's record; null when it has none. */
export const sentencesOf = (record: SentenceRecord | null | undefined): ReplySentences | null =>
  record?.sentences?.length ? { sentences: record.sentences, offsets: record.offsets ?? [] } : null;

/** The timeline of a message while the player reads it, clocked by the player's position at `atMs`. */
export function messageTimeline(message: ServerMessage, now: SpeechNow | null, atMs: number): SentenceTimeline | null {
  const reply = sentencesOf(message.spoken?.timeline) ?? sentencesOf(message.spoken?.live);
  if (!reply || !now?.live || now.pos === undefined || !isSpokenTurn(message, now)) return null;
  return { ...reply, sentence: null, elapsed: now.pos, delay: 0, paused: now.paused, anchorMs: atMs };
}
