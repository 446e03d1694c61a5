import { sentenceAt } from './followAlong';
import type { ReplySentences } from './sentenceTimeline';

/** A sentence of a reply and where it begins. `sentence` is -1 when the reply's sentences are unknown. */
export interface SentencePlace {
  sentence: number;
  words: string;
  pos: number;
}

/** The offsets that belong to a sentence; a server may send more. */
export const sentenceStarts = ({ sentences, offsets }: ReplySentences) => offsets.slice(0, sentences.length);

const indexAt = (timeline: ReplySentences, pos: number) => sentenceAt({ ...timeline, sentence: null }, pos);

/** The index of the value nearest to `target`, the first of equally near ones; -1 for an empty list. */
function nearestIndex(values: readonly number[], target: number): number {
  const distances = values.map((value) => Math.abs(value - target));
  return distances.indexOf(Math.min(...distances));
}

/** The sentence whose start is nearest to a position. Without offsets it is estimated and the position stays. */
export function sentenceNear(timeline: ReplySentences | null, pos: number): SentencePlace {
  if (!timeline?.sentences.length) return { sentence: -1, words: '', pos };
  const nearest = nearestIndex(sentenceStarts(timeline), pos);
  const sentence = nearest >= 0 ? nearest : indexAt(timeline, pos);
  return { sentence, words: timeline.sentences[sentence] ?? '', pos: timeline.offsets[nearest] ?? pos };
}

/** What the bar shows as the sentence being read and the one after it. A held drag wins over the server's word. */
export function barWords(
  timeline: ReplySentences | null,
  pos: number | undefined,
  sentenceText: string | undefined,
  held?: Pick<SentencePlace, 'sentence' | 'words'> | null,
): { words: string; next: string } {
  const sentences = timeline?.sentences.map((sentence) => sentence.trim()) ?? [];
  const withNext = (words: string, index: number) => ({ words, next: index < 0 ? '' : (sentences[index + 1] ?? '') });
  if (held?.words) return withNext(held.words.trim(), held.sentence);

  const byPosition = timeline && pos !== undefined ? indexAt(timeline, pos) : -1;
  const named = sentenceText?.trim();
  if (!named) return withNext(sentences[byPosition] ?? '', byPosition);
  const occurrences = sentences.flatMap((sentence, index) => (sentence === named ? [index] : []));
  return withNext(named, occurrences[nearestIndex(occurrences, byPosition)] ?? -1);
}
