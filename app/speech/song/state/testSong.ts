import type { SongStatus } from '~/core/native/speech/song';

/** A reading of an outro that fades at 60 s. */
export const songReading = (fields: Partial<SongStatus> = {}): SongStatus => ({
  up: true,
  title: 'Night Ferry',
  artist: 'Tern',
  key: 'ferry',
  video_id: 'abcdefghijk',
  pos_s: 10,
  end_s: 60,
  dur_s: 200,
  kept: false,
  tune: false,
  why: '',
  ...fields,
});
