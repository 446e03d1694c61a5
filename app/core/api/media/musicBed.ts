import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { flag, flags, list, maybe, maybeNumbers, text, texts, unlessFalse } from '~/lib/data/fields';
import { validItems } from '~/lib/data/schema';

const choice = v.object({ id: v.string(), label: text });

const setting = v.object({
  id: v.string(),
  /** "range" or "bool". */
  kind: text,
  ...texts('label', 'hint', 'unit'),
  ...maybeNumbers('min', 'max', 'step'),
  value: maybe(v.union([v.number(), v.boolean(), v.string()])),
  /** Set by the user; otherwise the server's default applies. */
  set: flag,
});
export type MusicBedSetting = v.InferOutput<typeof setting>;

const available = { available: unlessFalse, reason: text };

const source = v.object({
  ...choice.entries,
  ...available,
  note: text,
  styles: list(choice),
  targets: list(v.object({ target: v.string(), label: text, ...available })),
});

const musicBed = v.object({
  settings: list(setting),
  sources: list(source),
  source: v.fallback(v.string(), 'generated'),
  style: v.fallback(v.string(), 'auto'),
  ...texts('auto_style', 'target', 'choice', 'auto_now'),
  /** Older servers send this instead of sources; absent if there is no music to choose. */
  choices: maybe(validItems(choice)),
  now: maybe(v.object({ ...flags('playing'), credit: maybe(v.object(texts('title', 'creator', 'license', 'url'))) })),
});

/** The music that plays softly under what is read aloud. */
export type MusicBed = v.InferOutput<typeof musicBed>;

const path = '/speech/music-bed';

export const fetchMusicBed = () => get(path, musicBed);
export const setMusicBedChoice = (choice: string) => post(path, { choice }, musicBed);
export const setMusicBedSource = (source: string, style = 'auto') => post(path, { source, style }, musicBed);
/** A value of null goes back to the server's default. */
export const saveMusicBedSettings = (settings: Record<string, number | boolean | string | null>) =>
  post(path, { settings }, musicBed);
