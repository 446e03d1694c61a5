import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { playerLimitMs } from '~/core/api/speech/speech';
import { flag, list, maybe, maybeNumbers, number, text, texts } from '~/lib/data/fields';

const path = '/org/listen';

const listenState = v.object({
  /** "idle", "rendering", "copying", "playing", "paused" or "ended". */
  state: v.fallback(v.string(), 'idle'),
  ...maybeNumbers('pos_ms', 'dur_ms'),
  speed: v.fallback(v.number(), 1),
  /** 0 to 150; 100 is the usual loudness. */
  volume: maybe(v.number()),
  muted: flag,
  chapters: list(v.object({ start: number, title: text })),
  /** What is being read: a document, or a note by its file and its heading; and the line that is being said. */
  ...texts('doc', 'path', 'title'),
  ...maybeNumbers('at', 'line'),
});

/** The progress of reading a note or document aloud. */
export type OrgListenState = v.InferOutput<typeof listenState>;

export const fetchOrgListen = (signal: AbortSignal) => get(path, listenState, { signal, limitMs: playerLimitMs });

/** Starts reading a note aloud: the whole file or one heading, from a given line. */
export const listenOrgFile = (file: string, at = 0, line?: number) =>
  post(path, { path: file, at: at || undefined, line }, listenState);

export const listenDoc = (doc: string, line?: number) => post(path, { doc, line }, listenState);

/** Controls the reading. For "seek" the value is an absolute second; for other actions it is relative. */
export const controlOrgListen = (action: string, value?: number) =>
  post(`${path}/ctl`, { action, [action === 'seek' ? 'to' : 'by']: value }, listenState, { limitMs: playerLimitMs });
