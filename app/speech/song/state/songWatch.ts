import { onSongChange } from '~/core/native/speech/song';
import { startPoller } from '~/lib/async/poller';
import { setSongSteering } from '~/speech/song/songCommands';
import { readSong, songMirror } from './phoneSong';
import { currentSong, hasVideoId } from './playingSong';
import { keepSong, startSongRadio, stopSong } from './songActions';

const pollMs = 2_000;

function offerVoiceCommands(): void {
  const song = currentSong.get();
  setSongSteering(song && { keep: keepSong, stop: stopSong, radio: hasVideoId(song) ? startSongRadio : undefined });
}

/** Follows the phone's song, and lets spoken commands steer it. Returns a function that stops both. */
export function startSongWatch(): () => void {
  offerVoiceCommands();
  const unsubscribe = currentSong.subscribe(offerVoiceCommands);
  const stopEvents = onSongChange((reading) => songMirror.takeSongReading(reading));
  const poller = startPoller(readSong, () => pollMs);
  return () => {
    poller.stop();
    stopEvents();
    unsubscribe();
    // Nobody would notice the song ending now, and "keep going" would be swallowed for good.
    setSongSteering(null);
  };
}
