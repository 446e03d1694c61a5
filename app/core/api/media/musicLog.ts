import * as v from 'valibot';
import { get, post, toServer } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { flag, given, type Id, id, list, maybe, maybeNumbers, number, texts } from '~/lib/data/fields';

const path = '/speech/music-bed/song';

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

export const sendSongVerdict = (key: string, verdict: string, song: Song = {}) => post(path, { key, verdict, ...song });

export const logSongEvent = (event: SongEvent) => post(path, event, logged);
export const logSongStarted = (key: string, song: Song = {}) => logSongEvent({ key, event: 'started', ...song });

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
export type MusicLogEntry = v.InferOutput<typeof logEntry>;

/** The music that went with replies, newest first. */
export const fetchMusicLog = (
  { limit, kind }: { limit?: number; kind?: string } = {},
  signal?: AbortSignal,
  server?: string | null,
) =>
  get(withQuery('/speech/music/log', { limit, kind }), v.object({ items: list(logEntry) }), {
    signal,
    ...toServer(server),
  });
