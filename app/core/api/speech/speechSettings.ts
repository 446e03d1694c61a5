import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, save } from '~/core/api/call';
import { flag, flags, list, maybe, number, text, texts, unlessFalse } from '~/lib/data/fields';

const thinkingDefault = v.object({ enabled: flag });

/** Whether thinking is read aloud where a thread has no choice of its own. */
export const fetchThinkingDefault = (options?: CallOptions) => get('/speech/thinking', thinkingDefault, options);
export const setThinkingDefault = (enabled: boolean, options: ChangeOptions) =>
  save('/speech/thinking', { enabled }, thinkingDefault, options);

const speechDefault = v.object({ level: text, /** False while nobody has chosen. */ set: unlessFalse });

/** How much is read aloud of threads without a choice of their own. */
export const fetchSpeechDefault = (options?: CallOptions) => get('/speech/default', speechDefault, options);
export const saveSpeechDefault = (level: string, options: ChangeOptions) =>
  save('/speech/default', { level }, speechDefault, options);

/** Speech against music: -100 lowers the speech to nothing, 100 the music. */
const speechBalance = v.object({ balance: number });

export const fetchSpeechBalance = (options?: CallOptions) => get('/speech/balance', speechBalance, options);
export const setSpeechBalance = (balance: number, options: ChangeOptions) =>
  save('/speech/balance', { balance }, speechBalance, options);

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

/** An editor takes no other change while one is saved. */
const saveLimitMs = 20_000;

export const fetchSpeedReset = (at: string) => get('/speech/speed-reset', speedReset, { at });

export const saveSpeedReset = (change: boolean | Partial<SpeedReset>, at: string) =>
  save('/speech/speed-reset', typeof change === 'boolean' ? { reset: change } : change, speedReset, {
    at,
    limitMs: saveLimitMs,
  });

const sttSettings = v.object({
  choices: v.array(v.object({ name: v.string(), ...texts('label', 'model'), has_key: flag })),
  /** The user's choice of a service, or "auto". */
  chosen: v.fallback(v.string(), 'auto'),
  /** The active transcription service; empty if none. */
  ...texts('provider', 'model'),
});

/** The speech-to-text settings. */
export type SttSettings = v.InferOutput<typeof sttSettings>;

export const fetchSttSettings = (at: string) => get('/settings/stt', sttSettings, { at });
/** An API key is sent once and never returned. */
export const saveSttSettings = (change: { chosen: string; provider?: string; key?: string }, at: string) =>
  save('/settings/stt', change, sttSettings, { at });

/** Whether a server transcribes dictation for this device, and with which service. */
export const serverDictation = (at: string) =>
  get('/transcribe', v.object({ dictate: unlessFalse, provider: text }), { at });
