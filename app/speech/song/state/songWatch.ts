import { onSongChange } from '~/core/native/speech/song';
import { startPoller } from '~/lib/async/poller';
import { setSongSteering } from '~/speech/song/songCommands';
import { readSong, songMirror } from './phoneSong';
import { currentSong } from './playingSong';
import { keepSong, startSongRadio, stopSong } from './songActions';

const pollMs = 2_000;

const offerVoiceCommands = () =>
  setSongSteering(currentSong.get() && { keep: keepSong, stop: stopSong, radio: startSongRadio });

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
