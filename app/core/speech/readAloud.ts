import type { SpeechNow } from '~/core/api/speech/speech';
import { speechState } from './speechState';

/** A reply that sounds, or has until lately. */
export interface Playing {
  sentences: readonly string[];
  /** Where each of them begins, in seconds. */
  offsets: readonly number[];
  /** Where the voice was `at` a time of this device, in ms. */
  pos: number;
  at: number;
  /** When it was paused, or had ended. */
  until?: number;
}

const kept = 4;

/** Notes what a server reads now, and when what it read before has ended. */
export function notePlaying(before: readonly Playing[], record: SpeechNow, at: number): readonly Playing[] {
  const [last, ...earlier] = before;
  const isSounding = record.live && !record.paused;
  const isSame = last && !last.until && last.sentences.join() === record.sentences.join();
  if (!isSounding) return last && !last.until ? [{ ...last, until: at }, ...earlier] : before;
  const { sentences, offsets, pos = 0 } = record;
  const ended = last && !last.until ? { ...last, until: at } : last;
  const others = isSame ? earlier : [ended, ...earlier].filter((one) => one !== undefined);
  return [{ sentences, offsets, pos, at }, ...others].slice(0, kept);
}

/** What of a reply has sounded since a time. The rest of one that still sounds counts, too: the microphone goes on hearing it. */
function soundedSince({ sentences, offsets, pos, at, until }: Playing, since: number): string {
  if (until !== undefined && until < since) return '';
  // Without its times, any of it may be meant.
  if (offsets.length < sentences.length) return sentences.join(' ');
  const secondsAt = (time: number) => pos + (time - at) / 1_000;
  const from = secondsAt(since);
  const to = until === undefined ? Number.POSITIVE_INFINITY : secondsAt(until);
  return sentences
    .filter((_, index) => (offsets[index + 1] ?? Number.POSITIVE_INFINITY) > from && (offsets[index] ?? 0) < to)
    .join(' ');
}

/** Notes a line that the app itself says. Call the returned function when it is over. */
export function noteLine(text: string): () => void {
  const line: Playing = { sentences: [text], offsets: [0], pos: 0, at: Date.now() };
  const set = (next: (all: readonly Playing[]) => readonly Playing[]) =>
    speechState.set((state) => ({ ...state, played: next(state.played) }));
  // After the replies, whose newest is followed further.
  set((all) => [...all, line]);
  return () => set((all) => all.map((one) => (one === line ? { ...line, until: Date.now() } : one)));
}

/**
 * What any chat has had read aloud since a time of this device, in ms, with the sentence that sounded then. The microphone
 * may have picked it up.
 */
export const readAloudSince = (since: number): string[] =>
  speechState.get().played.flatMap((playing) => soundedSince(playing, since) || []);
