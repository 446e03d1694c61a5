import * as v from 'valibot';
import { audioOutput } from '~/core/api/speech/audioOutputs';
import { get, post, rawAnswer, recordAfter, slow, whereShown, withQuery } from '~/core/net/call';
import {
  flag,
  flags,
  type Id,
  id,
  idText,
  list,
  maybe,
  maybeNumbers,
  number,
  text,
  texts,
  unlessFalse,
} from '~/lib/data/fields';
import { changePlayer, readPlayer } from './musicChanges';

const title = maybe(v.object({ title: text }));

const songVotes = v.object({ ...flags('liked', 'disliked'), bed_suggested: maybe(v.boolean()), rotation: number });

/** The user's votes on a song: liked, disliked, suggested as backing music, and rotation (-3 to 3). */
export type SongVotes = v.InferOutput<typeof songVotes>;

/** Present if the server supports votes, even when there is no vote yet. */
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
  /** An interrupted station that can be resumed. */
  last: title,
  /** The song the radio was started from. */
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
  /** Playback is moving to another output. */
  move: maybe(v.object(texts('state', 'to', 'error'))),
  /** The song inside a mix, and the votes of the whole mix. */
  mix_song: maybe(v.object({ key: v.fallback(idText, ''), start: number })),
  whole: maybe(v.object({ verdict, rotation: maybe(v.number()) })),
  art: text,
});

/** The state of the server's player and its available actions. */
export type MusicState = v.InferOutput<typeof musicState> & {
  /** Not from the server: what was pressed here and the player doesn't report yet, by `pressName`. */
  awaits?: readonly string[];
};

export type NowPlaying = NonNullable<MusicState['now']>;
export type MediaDownload = MusicState['downloads'][number];

const readState = (signal?: AbortSignal): Promise<MusicState> => get('/music', musicState, signal);

export const fetchMusicState = (signal?: AbortSignal) => readPlayer(() => readState(signal));

const actionAnswer = v.object({
  ...musicState.entries,
  /** The new votes, after a vote on a song that need not be the one that plays. */
  voted: maybe(songVotes),
});

/** The player's state after an action. */
export type MusicAnswer = MusicState & v.InferOutput<typeof actionAnswer>;

/** Controls the player. A 409 with `held` in its payload means playback can't start now. */
export const sendMusicAction = (action: string, extra: Record<string, unknown> = {}): Promise<MusicAnswer> =>
  changePlayer(action, extra, () =>
    recordAfter<MusicAnswer>(
      // What has no address must be found first.
      post('/music', { action, ...extra }, actionAnswer, { ...(extra.find ? slow : {}), ...whereShown }),
      ({ now, radio, where }) => now ?? radio ?? where,
      readState,
    ),
  );

export const setMusicMood = (mood: string) => sendMusicAction('mood', { mood });

/** Plays an album in the Spotify app of a device. The answer names the device. */
export const playOnSpotify = (uri: string, device?: Id) =>
  post('/music', { action: 'spotify', uri, device }, v.object({ device: text }), { ...slow, ...whereShown });

/** `when` is "after" where the song waits for the end of the reply. */
const songAnswer = v.object({ song: maybe(v.object({ when: text })) });

/** Replays the song that accompanied a reply, on the server that spoke it: on another its id names a different one. */
export const playSong = (reply: Id, session: string | undefined, server: string) =>
  post('/music', { action: 'song', id: reply, session }, songAnswer, { server });

export const fetchSongVotes = (uri: string) =>
  get(withQuery('/music/voted', { uri }), v.object({ voted: maybe(songVotes) }));

/** Starts a radio of songs like one that a reply brought, on the server that spoke it: no other one knows the key. */
export const startRadioFromSong = (key: string, videoId: string, server: string) =>
  post('/music/radio', { from_song: key, video_id: videoId }, rawAnswer, { ...slow, server });
