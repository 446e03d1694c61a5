import type { SpeechNow } from '~/core/api/speech/speech';
import type { LiveRecord, SentenceRecord, ServerMessage } from '~/core/model/messageTypes';
import type { Id } from '~/lib/data/fields';
import { sentenceAt } from './followAlong';

/** The timing of a reply being read aloud, used to find the sentence being spoken. */
export interface SentenceTimeline {
  sentences: string[];
  /** Seconds of audio at which each sentence begins; may be empty. */
  offsets: number[];
  /** What the source named as being read: an index, the sentence itself, or nothing. */
  sentence: number | string | null;
  /** Playing time in seconds at the moment `anchorMs` of this device. */
  elapsed: number;
  /** Seconds before the reply's audio starts counting. */
  delay: number;
  paused: boolean;
  /** `elapsed` is this device's own reckoning, until the server tells where it has paused. */
  estimated?: boolean;
  anchorMs: number;
  /** One-way network time in seconds. */
  uplinkS?: number;
}

const uplinkCapMs = 250;

const numberOr0 = (value: unknown) => (typeof value === 'number' ? value : 0);

/** The timeline of a live record that arrived at a time of this device; nothing without sentences. */
export function timelineFrom(
  record: LiveRecord | null | undefined,
  receivedAtMs: number,
  roundTripMs: number,
): SentenceTimeline | null {
  if (!record || !Array.isArray(record.sentences) || !record.sentences.length) return null;
  const oneWay = Math.min(roundTripMs / 2, uplinkCapMs);
  const paused = Boolean(record.paused);
  return {
    sentences: record.sentences,
    offsets: Array.isArray(record.offsets) ? record.offsets : [],
    sentence: record.sentence ?? null,
    elapsed: numberOr0(record.elapsed),
    delay: numberOr0(record.delay),
    paused,
    anchorMs: paused ? receivedAtMs : receivedAtMs - oneWay,
    uplinkS: Math.max(0, oneWay) / 1000,
  };
}

const longer = <T>(one: T[], other: T[] = []) => (other.length > one.length ? other : one);

/** Extends the timeline of a reply that is still being written. Returns the same object if nothing was added. */
export function growTimeline(timeline: SentenceTimeline, update: SentenceRecord): SentenceTimeline {
  const sentences = longer(timeline.sentences, update.sentences);
  const offsets = longer(timeline.offsets, update.offsets);
  return sentences === timeline.sentences && offsets === timeline.offsets
    ? timeline
    : { ...timeline, sentences, offsets };
}

/** Stops or restarts a timeline's clock at a moment of this device. */
export function setTimelinePaused(timeline: SentenceTimeline, paused: boolean, atMs: number): SentenceTimeline {
  if (timeline.paused === paused) return timeline;
  const ran = paused ? Math.max(0, atMs - timeline.anchorMs) / 1000 : 0;
  return { ...timeline, paused, estimated: true, elapsed: timeline.elapsed + ran, anchorMs: atMs };
}

/** Holds a timeline back by some seconds; a negative number moves it on. */
export const delayTimeline = (timeline: SentenceTimeline, seconds = 0): SentenceTimeline =>
  seconds ? { ...timeline, delay: timeline.delay + seconds } : timeline;

/** A reply as the speech player names it. */
export interface SpokenTurn {
  id?: Id;
  at: number;
}

/** Whether a message is the reply that the player names: by id when both have one, else by time. */
export function isSpokenTurn({ spoken }: Pick<ServerMessage, 'spoken'>, now: { turn?: SpokenTurn } | null): boolean {
  const turn = now?.turn;
  if (!spoken || !turn) return false;
  if (turn.id !== undefined && spoken.id !== undefined) return String(spoken.id) === String(turn.id);
  return Math.abs((spoken.at ?? 0) - turn.at) < 0.01;
}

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
