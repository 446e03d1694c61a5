import type { LiveRecord, SentenceRecord } from './messageTypes';

/** One reply being read aloud, with what it takes to tell which sentence is heard at a moment. */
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

/** Takes in more of a reply that is still being written. The same object when there is nothing more. */
export function growTimeline(timeline: SentenceTimeline, update: SentenceRecord): SentenceTimeline {
  const sentences = longer(timeline.sentences, update.sentences);
  const offsets = longer(timeline.offsets, update.offsets);
  return sentences === timeline.sentences && offsets === timeline.offsets
    ? timeline
    : { ...timeline, sentences, offsets };
}
