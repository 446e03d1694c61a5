import type { SongStatus } from '~/core/native/speech/song';
import { hasVideoId } from '~/speech/song/state/playingSong';

/** The text key that tells how to steer a song by headset and by voice. */
export const songHint = (song: SongStatus) => (hasVideoId(song) ? 'song.hint' : 'song.hintNoRadio');
