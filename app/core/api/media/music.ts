import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { audioOutput } from '~/core/api/speech/audioOutputs';
import {
  flag,
  flags,
  type Id,
  id,
  list,
  maybe,
  maybeNumbers,
  number,
  text,
  texts,
  unlessFalse,
} from '~/lib/data/fields';

const title = maybe(v.object({ title: text }));

const songVotes = v.object({ ...flags('liked', 'disliked'), bed_suggested: maybe(v.boolean()), rotation: number });

/** What the user thinks of a song: kept, refused, offered under replies, and how often it comes back (-3 to 3). */
export type SongVotes = v.InferOutput<typeof songVotes>;

/** Its presence says that the server keeps votes, even where there is none yet. */
const verdict = maybe(v.nullable(v.string()));

const playing = v.object({
  /** Missing while the player cannot be read. */
  ...maybeNumbers('pos_ms', 'dur_ms'),
  paused: flag,
  ...texts('uri', 'path', 'title', 'song', 'artist', 'album', 'chapter', 'media_id', 'backend'),
  channel: maybe(v.object({ name: text })),
  queue: maybe(v.object({ pos: number, count: number })),
});

const radio = v.object({
  on: flag,
  available: unlessFalse,
  current: title,
  next: list(v.object({ id, ...texts('title', 'channel', 'state'), pct: maybe(v.number()) })),
  /** How many songs wait beyond `next`. */
  more: number,
  /** An interrupted station that can go on. */
  last: title,
  /** The song that the radio grew from. */
  seed: title,
  ...texts('kind', 'note'),
});

const musicState = v.object({
  now: maybe(playing),
  chapters: list(v.object({ title: text, start_ms: number })),
  radio: maybe(radio),
  /** Files that are fetched before they can play. */
  downloads: list(v.object({ id, ...texts('purpose', 'title', 'phase'), pct: maybe(v.number()) })),
  verdict,
  rotation: maybe(v.number()),
  bed: maybe(v.object({ suggested: flag })),
  mood: maybe(v.object({ id: text, moods: list(v.object({ id: v.string(), ...texts('label', 'blurb') })) })),
  where: maybe(audioOutput),
  /** What plays is on its way to another output. */
  move: maybe(v.object(texts('state', 'to', 'error'))),
  /** The song inside a mix, and the votes of the whole mix. */
  mix_song: maybe(v.object({ key: text, start: number })),
  whole: maybe(v.object({ verdict, rotation: maybe(v.number()) })),
  art: text,
});

/** What the server's player plays, and all that can be done with it. */
export type MusicState = v.InferOutput<typeof musicState>;

export const fetchMusicState = (signal?: AbortSignal) => get('/music', musicState, signal);

const actionAnswer = v.object({
  ...musicState.entries,
  /** The new votes, after a vote on a song that need not be the one that plays. */
  voted: maybe(songVotes),
  /** The device that plays, after a hand-over to one. */
  device: maybe(v.unknown()),
});

/** Steers the player. A 409 whose payload says `held` means that it starts nothing now. */
export const sendMusicAction = (action: string, extra: Record<string, unknown> = {}) =>
  post('/music', { action, ...extra }, actionAnswer);

export const setMusicMood = (mood: string) => post('/music', { action: 'mood', mood }, musicState);

const songAnswer = v.object({
  ...musicState.entries,
  /** `when` is "after" where the song waits for the end of the reply. */
  song: maybe(v.object({ when: text })),
});

/** Plays the song again that went with a spoken reply. */
export const playSong = (reply: Id, session?: string) =>
  post('/music', { action: 'song', id: reply, session }, songAnswer);

export const fetchSongVotes = (uri: string) =>
  get(withQuery('/music/voted', { uri }), v.object({ voted: maybe(songVotes) }));

/** Starts a radio of songs like one that a reply brought. */
export const startSongRadio = (key: string, videoId: string) =>
  post('/music/radio', { from_song: key, video_id: videoId });
