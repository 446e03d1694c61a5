import type { Json } from '../../http/answers';
import type { StandIn } from '../../StandIn';
import { outputOf } from '../speech/outputs';
import { type Track, TrackQueue } from './TrackQueue';

interface Votes {
  liked: boolean;
  disliked: boolean;
  bed_suggested: boolean;
  rotation: number;
}

export const emptyMusic = () => ({
  player: new TrackQueue(),
  /** The tracks that can be played by their address. Any other address plays under a made-up title. */
  known: new Map<string, Track>(),
  /** By video id or address, with "@" and the start for a song inside a mix. */
  votes: new Map<string, Votes>(),
  radio: { on: false, available: true, kind: '', seed: '', last: '', next: [] as Track[] },
  downloads: [] as { id: string; purpose: string; title?: string; phase?: string; pct?: number }[],
  moods: [] as { id: string; label: string; blurb: string }[],
  mood: '',
  /** Null when the house system does not answer. */
  rooms: [] as { id: string; label: string; on: boolean; volume: number; connected: boolean }[] | null,
  move: undefined as { state: string; to: string; error?: string } | undefined,
  /** While this gives a reason, nothing starts to play. */
  held: '',
  /** Actions of other subjects, by name. What one returns is the whole answer. */
  actions: {} as Record<string, (body: Json) => Json>,
});

export type Music = ReturnType<typeof emptyMusic>;

/** The address of a generated cover. The server must have started. */
export const coverUrl = (server: StandIn, seed: string) => `${server.base}/art/${encodeURIComponent(seed)}`;

export const coverOf = (server: StandIn, { art, album, title }: Track) => art ?? coverUrl(server, album ?? title);

export const videoIdOf = (uri: string) => /(?:[?&]v=|youtu\.be\/|^yt:(?!http))([\w-]{11})/.exec(uri)?.[1];

/** The votes on a song, which the caller may change. */
export function votesOn({ votes }: Music, uri: string, start?: unknown): Votes {
  const key = (videoIdOf(uri) ?? uri) + (start === undefined ? '' : `@${start}`);
  const known = votes.get(key) ?? { liked: false, disliked: false, bed_suggested: false, rotation: 0 };
  votes.set(key, known);
  return known;
}

/** The song that plays inside a mix. */
export function mixSong({ player }: Music) {
  const { track, positionMs } = player;
  if (!track || !videoIdOf(track.uri)) return undefined;
  return track.chapters?.findLast(({ start }) => start * 1_000 <= positionMs);
}

const verdictOf = ({ liked, disliked }: Votes) => (liked && 'like') || (disliked && 'dislike') || null;

function describeVotes(music: Music, { uri }: Track): Json {
  if (!videoIdOf(uri)) return {};
  const song = mixSong(music);
  const [votes, whole] = [votesOn(music, uri, song?.start), votesOn(music, uri)];
  return {
    verdict: verdictOf(votes),
    rotation: votes.rotation,
    bed: { suggested: whole.bed_suggested },
    mix_song: song && { key: song.title, start: song.start },
    whole: song && { verdict: verdictOf(whole), rotation: whole.rotation },
  };
}

function describeTrack(music: Music, server: StandIn, track: Track): Json {
  const { player } = music;
  const { uri, title, song, artist, album, seconds, chapters = [] } = track;
  const now = {
    ...{ uri, title, song, artist, album },
    pos_ms: player.positionMs,
    dur_ms: seconds * 1_000,
    paused: player.paused,
    chapter: chapters.findLast(({ start }) => start * 1_000 <= player.positionMs)?.title,
    media_id: videoIdOf(uri),
    channel: artist && { name: `${artist} - Topic` },
    backend: outputOf(server, 'music').current,
    queue: { pos: player.index, count: player.queue.length },
  };
  return {
    now,
    art: coverOf(server, track),
    chapters: chapters.map((chapter) => ({ title: chapter.title, start_ms: chapter.start * 1_000 })),
    ...describeVotes(music, track),
  };
}

const listedSongs = 4;

function describeRadio({ radio, player }: Music): Json {
  const { on, available, kind, seed, last, next } = radio;
  if (!on) return { on, available, last: last ? { title: last } : undefined };
  return {
    ...{ on, available, kind },
    current: { title: player.track?.song ?? player.track?.title },
    seed: seed ? { title: seed } : undefined,
    note: kind === 'dj' ? 'Quiet songs for the afternoon, then something with more pulse.' : undefined,
    next: next.slice(0, listedSongs).map(({ uri, song, title, artist }, index) => ({
      id: uri,
      title: song ?? title,
      channel: artist,
      ...(index < 2 ? { state: 'ready' } : { state: 'fetching', pct: 120 / index }),
    })),
    more: Math.max(0, next.length - listedSongs),
  };
}

/** The answer of GET `/music`. */
export function describeMusic(music: Music, server: StandIn): Json {
  const { track } = music.player;
  return {
    ...(track && describeTrack(music, server, track)),
    radio: describeRadio(music),
    downloads: music.downloads,
    mood: music.moods.length ? { id: music.mood, moods: music.moods } : undefined,
    where: { ...outputOf(server, 'music'), rooms: music.rooms },
    move: music.move,
  };
}
