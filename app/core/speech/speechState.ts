import * as v from 'valibot';
import { type SpeechNow, spokenTurn } from '~/core/api/speech/speech';
import { maybe, text } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { createStore } from '~/lib/store';
import type { Playing } from './readAloud';

/** What a server is reading aloud. */
export interface SpeechRecord extends SpeechNow {
  /** The address of that server. Its ids mean nothing on another. */
  server: string;
}

export const finishedReplySchema = v.object({
  title: v.string(),
  session: text,
  /** The address of the server that read it. */
  server: text,
  /** Milliseconds on this device. */
  endedAt: v.number(),
  turn: maybe(spokenTurn),
});

/** A reply whose reading has ended. */
export type FinishedReply = v.InferOutput<typeof finishedReplySchema>;

/** How long a reply counts as just finished. */
export const finishedReplyMs = 90_000;

/** What the speech store knows. Parts that did not change keep their identity from one poll to the next. */
export interface SpeechState {
  /** The server's record with the expected effect of pending commands; null while it is unknown. */
  now: SpeechRecord | null;
  /** When the poll behind `now` was started, 0 before the first. Changes with every poll, so select it sparingly. */
  nowAskedAt: number;
  /** The reply that ended less than 90 s ago, until another one is read. */
  finished: FinishedReply | null;
  /** The last reply that ended, also after a reload. */
  kept: FinishedReply | null;
  /** Why the last command failed, until it could be read or the next one is sent. */
  error: string;
  /** The last press of pause or resume, until a poll confirms it. */
  pausePress: { paused: boolean; at: number } | null;
  /** The replies that sound, or have until lately, the newest first. */
  played: readonly Playing[];
  /** Where the replay keys stand in the history: 1 is the latest reply. */
  histIdx: number;
}

export const idleSpeech: SpeechState = {
  now: null,
  nowAskedAt: 0,
  finished: null,
  kept: null,
  error: '',
  pausePress: null,
  played: [],
  histIdx: 1,
};

/** What is read aloud. The player of `speech/`, which loads after the first screen, keeps it up to date. */
export const speechState = createStore(idleSpeech);

/** Whether a reply is being read at this moment. */
export function isSpeaking(): boolean {
  const { now } = speechState.get();
  return now?.live === true && !now.paused;
}

/** The thread whose reply is being read, or is paused in the middle; empty without one. */
export function spokenSession(): string {
  const { now } = speechState.get();
  return now?.live ? now.session : '';
}

/** `next`, reusing every field of `previous` that is equal; `previous` itself when all are. */
export function keepUnchanged<T extends object>(previous: T | null, next: T): T {
  if (!previous) return next;
  if (sameJson(previous, next)) return previous;
  const merged = { ...next };
  for (const key in next) if (sameJson(previous[key], next[key])) merged[key] = previous[key];
  return merged;
}
