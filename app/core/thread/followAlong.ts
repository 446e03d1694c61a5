import * as v from 'valibot';
import { storedStore } from '~/lib/store';
import type { SentenceTimeline } from './sentenceTimeline';

/** The pace that is assumed where nobody says when a sentence begins. */
const charsPerSecond = 14;

/** How many seconds the marked sentence runs ahead of the voice. */
const lead = storedStore(
  'mivora.chat.followLead',
  v.pipe(
    v.number(),
    v.transform((seconds) => Math.min(2, Math.max(0, seconds))),
  ),
  0.3,
  { read: Number.parseFloat, write: String },
);
export const followLead = lead.get;

function estimate(sentences: string[], seconds: number): number {
  let budget = seconds * charsPerSecond;
  const at = sentences.findIndex((sentence) => {
    budget -= sentence.length + 1;
    return budget < 0;
  });
  return at < 0 ? sentences.length - 1 : at;
}

/** The sentence that stands at a second of the audio; -1 without sentences. */
export function sentenceAt(
  { sentences, offsets, sentence }: Pick<SentenceTimeline, 'sentences' | 'offsets' | 'sentence'>,
  seconds: number,
): number {
  if (!sentences.length) return -1;
  if (offsets.length) {
    return Math.max(
      0,
      offsets.findLastIndex((offset) => offset <= seconds + 0.001),
    );
  }
  const named = typeof sentence === 'number' && Number.isInteger(sentence) && sentence >= 0;
  return named ? Math.min(sentence, sentences.length - 1) : estimate(sentences, seconds);
}

/** The sentence that is heard at a moment of this device. */
export function currentSentence(timeline: SentenceTimeline, nowMs: number): number {
  const { elapsed, paused, anchorMs, delay, uplinkS = 0 } = timeline;
  const position = paused ? elapsed : elapsed + (nowMs - anchorMs) / 1000;
  return sentenceAt(timeline, position - delay + followLead() + uplinkS);
}
