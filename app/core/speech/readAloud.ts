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
  speed: number;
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
  const { sentences, offsets, pos = 0, speed } = record;
  const ended = last && !last.until ? { ...last, until: at } : last;
  const others = isSame ? earlier : [ended, ...earlier].filter((one) => one !== undefined);
  return [{ sentences, offsets, pos, at, speed }, ...others].slice(0, kept);
}

/** What of a reply has sounded since a time. The rest of one that still sounds counts, too: the microphone goes on hearing it. */
function soundedSince({ sentences, offsets, pos, at, speed, until }: Playing, since: number): string {
  if (until !== undefined && until <= since) return '';
  // Without its times, any of it may be meant.
  if (offsets.length < sentences.length) return sentences.join(' ');
  const secondsAt = (time: number) => pos + ((time - at) / 1_000) * speed;
  const from = secondsAt(since);
  const to = until === undefined ? Number.POSITIVE_INFINITY : secondsAt(until);
  return sentences
    .filter((_, index) => (offsets[index + 1] ?? Number.POSITIVE_INFINITY) > from && (offsets[index] ?? 0) < to)
    .join(' ');
}

/** A line of the app itself. No server's record tells when it begins or ends. */
interface Line extends Playing {
  /** The thread that it is about, if any. */
  session: string;
}

/** The newest first. */
let lines: readonly Line[] = [];

/** Notes a line that the app itself says. Call the returned function when it is over. */
export function noteLine(text: string, session = ''): () => void {
  const line: Line = { sentences: [text], offsets: [0], pos: 0, at: Date.now(), speed: 1, session };
  lines = [line, ...lines].slice(0, kept);
  return () => {
    line.until = Date.now();
  };
}

/** What the app itself has last said about a thread, but for one, and when that began and ended, in ms of this device. */
export function lastLine(except = ''): { session: string; line: string; began: number; ended?: number } | undefined {
  const last = lines.find(({ session }) => session !== '' && session !== except);
  return last && { session: last.session, line: last.sentences.join(' '), began: last.at, ended: last.until };
}

const soundedOf = (all: readonly Playing[], since: number): string[] =>
  all.flatMap((playing) => soundedSince(playing, since) || []);

/** What the app itself has said since a time of this device, in ms. */
export const linesSince = (since: number): string[] => soundedOf(lines, since);

/**
 * What any chat has had read aloud since a time of this device, in ms, with the sentence that sounded then. The microphone
 * may have picked it up.
 */
export const readAloudSince = (since: number): string[] => soundedOf([...speechState.get().played, ...lines], since);
