import * as v from 'valibot';
import { type CallOptions, get, post } from '~/core/api/call';
import { serverStore } from '~/core/pairing/serverStore';
import { flag, flags, list, maybe, number, text, texts, unlessFalse } from '~/lib/data/fields';

const thinkingDefault = v.object({ enabled: flag });

/** Whether thinking is read aloud where a thread has no choice of its own. */
export const fetchThinkingDefault = (options?: CallOptions) => get('/speech/thinking', thinkingDefault, options);
export const setThinkingDefault = (enabled: boolean, options?: CallOptions) =>
  post('/speech/thinking', { enabled }, thinkingDefault, options);

const speechDefault = v.object({ level: text, /** False while nobody has chosen. */ set: unlessFalse });

/** How much is read aloud of threads without a choice of their own. */
export const fetchSpeechDefault = (options?: CallOptions) => get('/speech/default', speechDefault, options);
export const saveSpeechDefault = (level: string, options?: CallOptions) =>
  post('/speech/default', { level }, speechDefault, options);

/** Speech against music: -100 lowers the speech to nothing, 100 the music. */
const speechBalance = v.object({ balance: number });

export const fetchSpeechBalance = (options?: CallOptions) => get('/speech/balance', speechBalance, options);
export const setSpeechBalance = (balance: number, options?: CallOptions) =>
  post('/speech/balance', { balance }, speechBalance, options);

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

/** The last response. The speed keys and every open editor follow it without a request of their own. */
export const speedSettings = serverStore<SpeedReset | null>(null);
let speedSaves = 0;
let answeredSaves = 0;

const keep = (settings: SpeedReset) => {
  speedSettings.set(settings);
  return settings;
};

export async function fetchSpeedReset(): Promise<SpeedReset> {
  const before = answeredSaves;
  const settings = await get('/speech/speed-reset', speedReset);
  // A change that was saved meanwhile is newer.
  return before === answeredSaves ? keep(settings) : settings;
}

/** Of overlapping saves, only the response to the newest is kept. */
export async function saveSpeedReset(change: boolean | Partial<SpeedReset>): Promise<SpeedReset> {
  const turn = ++speedSaves;
  const body = typeof change === 'boolean' ? { reset: change } : change;
  const saved = await post('/speech/speed-reset', body, speedReset, { limitMs: saveLimitMs });
  answeredSaves++;
  return turn === speedSaves ? keep(saved) : saved;
}

/** The chosen step of the speed keys; 0 while there is none. */
export const speedStepSize = () => speedSettings.get()?.step ?? 0;

const sttSettings = v.object({
  choices: v.array(v.object({ name: v.string(), ...texts('label', 'model'), has_key: flag })),
  /** The user's choice of a service, or "auto". */
  chosen: v.fallback(v.string(), 'auto'),
  /** The active transcription service; empty if none. */
  ...texts('provider', 'model'),
});

/** The speech-to-text settings. */
export type SttSettings = v.InferOutput<typeof sttSettings>;

export const fetchSttSettings = () => get('/settings/stt', sttSettings);
/** An API key is sent once and never returned. */
export const saveSttSettings = (change: { chosen: string; provider?: string; key?: string }) =>
  post('/settings/stt', change, sttSettings);

/** Whether the server transcribes dictation for this device, and with which service. */
export const serverDictation = () => get('/transcribe', v.object({ dictate: unlessFalse, provider: text }));
