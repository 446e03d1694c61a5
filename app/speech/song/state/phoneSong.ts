/*
 * Builds the app's one song log and one mirror and connects them to the phone, the server calls
 * and the stores. `readSong` feeds the phone's status to the mirror, which updates `currentSong`
 * and reports to the log. Both must share this `songLog`, since levels noted on it go to the
 * record the mirror opened.
 */
import * as v from 'valibot';
import { fetchMusicLog, logSongEvent, logSongStarted, sendSongVerdict } from '~/core/api/media/musicBed';
import { songStatus } from '~/core/native/speech/song';
import { waitForFlag } from '~/core/net/features/features';
import { storedStore, textCodec, useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { replyServer, speech } from '~/speech/store/speech';
import { currentSong } from './playingSong';
import { SongLog } from './SongLog';
import { SongMirror } from './SongMirror';
import { loadSongVotes } from './songVotes';

export const songTipKey = 'mivora.songTip';

const songTip = storedStore(songTipKey, v.string(), '', textCodec);

/** Ends the tip for good: whoever has steered a song no longer needs it. */
export const markSongTipDone = () => songTip.set('done');
export const useSongTipDone = () => useStore(songTip) === 'done';

export const songLog = new SongLog({
  clock: systemClock,
  offers: (flag, server) => waitForFlag(server, flag),
  fetchMusicLog,
  logSongEvent,
  logSongStarted,
  sendSongVerdict,
});

export const songMirror = new SongMirror({
  clock: systemClock,
  song: currentSong,
  // Looked up at each call, because the reply's server can change between songs; the mirror then
  // keeps it with the song.
  server: () => replyServer(speech.state.get()),
  log: songLog,
  loadVotes: loadSongVotes,
  onSteered: markSongTipDone,
});

/** Asks the phone what it plays now. */
export const readSong = async () => songMirror.takeSongReading(await songStatus());
