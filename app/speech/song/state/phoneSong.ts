import { fetchMusicLog, logSongEvent, logSongStarted, sendSongVerdict } from '~/core/api/media/musicLog';
import { songStatus } from '~/core/native/speech/song';
import { hasMusicSung, hasSpeechMusicLog } from '~/core/net/features/features';
import { systemClock } from '~/lib/time';
import { currentSong } from './playingSong';
import { SongLog } from './SongLog';
import { SongMirror } from './SongMirror';
import { markSongTipDone } from './songTip';
import { loadSongVotes } from './songVotes';

export const songLog = new SongLog({
  clock: systemClock,
  hasMusicSung,
  hasSpeechMusicLog,
  fetchMusicLog,
  logSongEvent,
  logSongStarted,
  sendSongVerdict,
});

export const songMirror = new SongMirror({
  clock: systemClock,
  song: currentSong,
  log: songLog,
  loadVotes: loadSongVotes,
  onSteered: markSongTipDone,
});

/** Asks the phone what it plays now. */
export const readSong = async () => songMirror.takeSongReading(await songStatus());
