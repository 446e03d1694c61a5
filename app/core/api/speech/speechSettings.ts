import * as v from 'valibot';
import { serverRecord } from '~/core/api/serverRecord';
import { get, type ServerOptions } from '~/core/net/call';
import { flag, flags, list, maybe, number, text, texts, unlessFalse } from '~/lib/data/fields';

const thinkingDefault = serverRecord('/speech/thinking', v.object({ enabled: flag }), ['enabled']);

/** Whether thinking is read aloud where a thread has no choice of its own. */
export const fetchThinkingDefault = thinkingDefault.fetch;
export const setThinkingDefault = (enabled: boolean, options: ServerOptions) =>
  thinkingDefault.set({ enabled }, options);

const speechDefault = serverRecord(
  '/speech/default',
  v.object({ level: text, /** False while nobody has chosen. */ set: unlessFalse }),
  ['level'],
);

/** How much is read aloud of threads without a choice of their own. */
export const fetchSpeechDefault = speechDefault.fetch;
export const saveSpeechDefault = (level: string, options: ServerOptions) =>
  speechDefault.change({ level }, (_, told) => ({ level: told.level || level, set: true }), options);

/** Speech against music: -100 lowers the speech to nothing, 100 the music. */
const speechBalance = serverRecord('/speech/balance', v.object({ balance: number }), ['balance']);

export const fetchSpeechBalance = speechBalance.fetch;
export const setSpeechBalance = (balance: number, options: ServerOptions) => speechBalance.set({ balance }, options);

const speedReset = v.object({
  /** `reset`: every reply begins at the start speed; `per_thread`: each thread keeps its own. */
  ...flags('reset', 'per_thread'),
  /** Absent if the server only supports the on/off switch. */
  start: maybe(v.number()),
  /** Minutes of pause after which the speed falls back, 0 for never. */
  break_min: number,
  /** The size of one speed step; 0 uses the preset speeds. */
  step: number,
  starts: list(v.number()),
  breaks: list(v.number()),
  steps: list(v.number()),
});

/** How the reading speed behaves from one reply to the next. */
export type SpeedReset = v.InferOutput<typeof speedReset>;

const speedRecord = serverRecord('/speech/speed-reset', speedReset, ['start', 'starts']);

export const fetchSpeedReset = (server: string) => speedRecord.fetch({ server });

/** True or false alone is the value of `reset`. */
export const saveSpeedReset = (change: boolean | Partial<SpeedReset>, server: string) =>
  speedRecord.set(typeof change === 'boolean' ? { reset: change } : change, { server });

const sttSettings = v.object({
  choices: list(v.object({ name: v.string(), ...texts('label', 'model'), has_key: flag })),
  /** The user's choice of a service, or "auto". */
  chosen: v.fallback(v.string(), 'auto'),
  /** The active transcription service; empty if none. */
  ...texts('provider', 'model'),
});

/** The speech-to-text settings. Not every server has them: 404. */
const sttRecord = serverRecord('/settings/stt', sttSettings, ['choices']);

export const fetchSttSettings = (server: string) => sttRecord.fetch({ server });
/** An API key is sent once and never returned. */
export const saveSttSettings = (change: { chosen: string; provider?: string; key?: string }, server: string) =>
  sttRecord.change(change, (now, told) => ({ ...now, chosen: change.chosen, ...told }), { server });

/** Whether a server transcribes dictation for this device, and with which service. */
export const serverDictation = (server: string) =>
  get('/transcribe', v.object({ dictate: unlessFalse, provider: text }), { server });
