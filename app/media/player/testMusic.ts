import type { MusicState, NowPlaying } from '~/core/api/media/music';

const noTexts = { path: '', song: '', artist: '', album: '', chapter: '', media_id: '', backend: '' };

/** A player's state for tests: a song of 200 s, playing at 10 s. */
export const musicState = (now: Partial<NowPlaying> = {}, more: Partial<MusicState> = {}): MusicState => ({
  now: {
    ...noTexts,
    uri: 'yt:NightFerry_',
    title: 'Night Ferry',
    pos_ms: 10_000,
    dur_ms: 200_000,
    paused: false,
    ...now,
  },
  chapters: [],
  downloads: [],
  art: '',
  ...more,
});
