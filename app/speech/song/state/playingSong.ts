import type { SongStatus } from '~/core/native/speech/song';
import { createStore } from '~/lib/store';

/** A song as the phone last reported it, and when it did (ms). */
export interface PlayingSong extends SongStatus {
  at: number;
  /** The server whose reply it goes with: only that one knows its key. */
  server: string;
}

/** Written by `SongMirror`. Components read it through `useSong`, which keeps it up to date. */
export const currentSong = createStore<PlayingSong | null>(null);

/** The second at which the song will end or fade out; 0 when unknown. */
export const songEnd = ({ kept, dur_s, end_s }: SongStatus) => (kept && dur_s > 0 ? dur_s : end_s);

/** How far the song has played by `now`, in seconds. */
export function songPosition(song: PlayingSong, now = Date.now()): number {
  const position = song.pos_s + Math.max(0, now - song.at) / 1_000;
  const end = songEnd(song);
  return end > 0 ? Math.min(position, end) : position;
}

/** Differs between two songs. A tune is made for one reply and has no key. */
export const songIdentity = ({ tune, title, artist, key }: SongStatus) =>
  JSON.stringify(tune ? [title, artist] : [key]);

export const hasVideoId = ({ video_id }: SongStatus) => /^[\w-]{11}$/.test(video_id);

/** What to show as the title, and the artist unless that already stands in for the title. */
export const songTitleParts = ({ title, artist }: SongStatus) => ({
  title: title || artist || '♪',
  artist: title ? artist : '',
});

/** Title and artist on one line. */
export const songTitleText = ({ title, artist }: SongStatus) => [title, artist].filter(Boolean).join(' · ') || '♪';

/** The text key that tells how to steer a song by headset and by voice. */
export const songHint = (song: SongStatus) => (hasVideoId(song) ? 'song.hint' : 'song.hintNoRadio');
