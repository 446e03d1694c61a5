import * as v from 'valibot';
import { serverRecord } from '~/core/api/serverRecord';
import { get, post, rawAnswer, withQuery } from '~/core/net/call';
import {
  flag,
  flags,
  given,
  type Id,
  id,
  list,
  maybe,
  maybeNumbers,
  number,
  text,
  texts,
  unlessFalse,
  validItems,
} from '~/lib/data/fields';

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

/** Whether a server says where the music comes from, in the newer form or the older one. */
export const hasMusicChoice = ({ sources, choices }: MusicBed) => sources.length > 0 || choices !== undefined;

const path = '/speech/music-bed';

const record = serverRecord(path, musicBed, ['settings', 'sources', 'choices']);

export const fetchMusicBed = (server: string) => record.fetch({ server });

export const setMusicBedChoice = (choice: string, server: string) => record.set({ choice }, { server });
export const setMusicBedSource = (source: string, style: string, server: string) =>
  record.set({ source, style }, { server });

/** A value of null goes back to the server's default. */
export const saveMusicBedSettings = (values: Record<string, number | boolean | string | null>, server: string) =>
  record.change(
    { settings: values },
    (now, told, read) => {
      const change = (setting: MusicBedSetting) => {
        const value = values[setting.id];
        const isSame = ({ id }: MusicBedSetting) => id === setting.id;
        const held = read.settings.find(isSame)?.value;
        return told.settings?.find(isSame) ?? { ...setting, value: value ?? held, set: value !== null };
      };
      return { ...now, settings: now.settings.map((setting) => (setting.id in values ? change(setting) : setting)) };
    },
    { server },
  );

const songPath = '/speech/music-bed/song';

interface Song {
  title?: string;
  artist?: string;
  video_id?: string;
}

/** An event for a song that accompanied a reply, identified by its key or its log entry. */
export interface SongEvent extends Song {
  event: string;
  kind?: string;
  key?: string;
  log_id?: Id;
  pos_s?: number;
  level?: number;
}

/** The log's entry of the song, to which later events belong. */
const logged = v.object({ log_id: maybe(id) });

export const sendSongVerdict = (key: string, verdict: string, song: Song, server: string) =>
  post(songPath, { key, verdict, ...song }, rawAnswer, { server });

export const logSongEvent = (event: SongEvent, server: string) => post(songPath, event, logged, { server });
export const logSongStarted = (key: string, song: Song, server: string) =>
  logSongEvent({ key, event: 'started', ...song }, server);

const reasons = v.object({
  /** `line`: the reply's own words that asked for music. `for`: "reply", "people", "question" or "alert". */
  ...texts('line', 'after', 'source', 'reported', 'style', 'for', 'fell_back_to'),
  /** Matched to what the reply was about. */
  topic: flag,
  /** The reply was played again. */
  replay: given,
});

const logEntry = v.object({
  id,
  /** "bed" under the reply, "sing_in" before it, "sing_out" after it, "tune". */
  ...texts('kind', 'title', 'artist', 'outcome', 'session', 'thread_title', 'source'),
  started_at: number,
  ...maybeNumbers('ended_at', 'pos_s'),
  /** The reply that the music went with. */
  history_id: maybe(id),
  /** The reasons for this choice of music. */
  why: v.fallback(reasons, () => v.parse(reasons, {})),
});
export interface MusicLogEntry extends v.InferOutput<typeof logEntry> {
  /** The server that has logged it. On another its ids name other replies. */
  server: string;
}

/** The music that went with a server's replies, newest first. */
export async function fetchMusicLog(
  server: string,
  { limit, kind }: { limit?: number; kind?: string } = {},
  signal?: AbortSignal,
): Promise<MusicLogEntry[]> {
  const path = withQuery('/speech/music/log', { limit, kind });
  const { items } = await get(path, v.object({ items: list(logEntry) }), { server, signal });
  return items.map((item) => ({ ...item, server }));
}
