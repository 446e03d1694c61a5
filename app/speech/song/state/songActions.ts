import { sendMusicAction, startRadioFromSong } from '~/core/api/media/music';
import { sendSongVerdict } from '~/core/api/media/musicBed';
import { errorText } from '~/core/model/apiError';
import { type SongAction, songAction } from '~/core/native/speech/song';
import { useAction } from '~/lib/async/useAction';
import { markSongTipDone, readSong, songLog, songMirror } from './phoneSong';
import { currentSong, hasVideoId, type PlayingSong } from './playingSong';
import { songDetails } from './SongLog';
import {
  applySongVotes,
  isBedSuggested,
  rememberVerdict,
  rememberVideoVotes,
  songRotation,
  songUri,
  type Verdict,
} from './songVotes';

/** What every song action resolves to; none rejects. */
export type SongResult = { ok: true } | { ok: false; error: string };

const done: SongResult = { ok: true };
const failed = (error: string): SongResult => ({ ok: false, error });

const resultOf = (request: Promise<unknown>) =>
  request.then(
    () => done,
    (error) => failed(errorText(error)),
  );

async function sendToPhone(action: SongAction, value?: number): Promise<SongResult> {
  const { ok, error } = await songAction(action, value);
  return ok ? done : failed(error || 'failed');
}

async function steer(action: 'keep' | 'stop' | 'radio'): Promise<SongResult> {
  markSongTipDone();
  if (action === 'stop') songMirror.noteStopAsked();
  const result = await sendToPhone(action);
  void readSong();
  return result;
}

/** Runs an action that needs to name the song to the server's player. */
async function withVideo(
  action: (song: PlayingSong) => Promise<SongResult>,
  song = currentSong.get(),
): Promise<SongResult> {
  if (!song || !hasVideoId(song)) return failed('this song has no YouTube id');
  markSongTipDone();
  return action(song);
}

/** Lets the song play to its end instead of fading out. */
export const keepSong = () => steer('keep');
export const stopSong = () => steer('stop');

/** Likes or dislikes the song. A dislike also stops it. */
async function voteSong(verdict: Verdict): Promise<SongResult> {
  const song = currentSong.get();
  if (!song?.key) return failed('no song is playing');
  markSongTipDone();
  const result = await resultOf(sendSongVerdict(song.key, verdict, songDetails(song), song.server));
  if (!result.ok) return result;
  rememberVerdict(song, verdict);
  // The next song may have started while the server answered.
  if (verdict === 'dislike' && currentSong.get()?.key === song.key) await stopSong();
  return done;
}

/** Lets the song play on, followed by songs like it. */
export const startSongRadio = () =>
  withVideo(async ({ key, video_id, server }) => {
    const handedOver = await steer('radio');
    return handedOver.ok ? resultOf(startRadioFromSong(key, video_id, server)) : handedOver;
  });

async function sendRotation(song: PlayingSong, step: number): Promise<void> {
  const title = [song.artist, song.title].filter(Boolean).join(' - ') || undefined;
  const { voted } = await sendMusicAction('rotation', { uri: songUri(song), step, title });
  if (voted) applySongVotes(song, voted);
  else rememberVideoVotes(song, { rotation: (songRotation(song) ?? 0) + step });
}

/** Votes for a song to come back more (1) or less (-1) often. */
const rotateSong = (song: PlayingSong, step: 1 | -1) => withVideo(() => resultOf(sendRotation(song, step)), song);

async function sendBedSuggestion(song: PlayingSong): Promise<void> {
  const wasSuggested = isBedSuggested(song);
  const { voted } = await sendMusicAction('bed', { uri: songUri(song), ...(wasSuggested && { off: true }) });
  rememberVideoVotes(song, { bedSuggested: voted ? voted.bed_suggested === true : !wasSuggested });
}

/** Suggests the song as backing music under replies, or takes that back. */
const toggleSongBed = () => withVideo((song) => resultOf(sendBedSuggestion(song)));

function setLevel(level: number): Promise<SongResult> {
  const percent = Math.min(100, Math.max(0, Math.round(level)));
  songLog.noteLevel(percent);
  return sendToPhone('level', percent);
}

/** Sets how loud the playing outro is, from 0 to 100. A tune keeps its own level. */
export async function setSongLevel(level: number): Promise<SongResult> {
  const song = currentSong.get();
  return song && !song.tune ? setLevel(level) : done;
}

/** Sets how loud the playing tune is, from 5 to 100. */
export const setTuneLevel = setLevel;

async function orThrow(action: Promise<SongResult>): Promise<void> {
  const result = await action;
  if (!result.ok) throw new Error(result.error);
}

/**
 * The song's actions for a view: one runs at a time, `busy` names it, and `error` says why the last one failed. None waits for the
 * votes of the dial.
 */
export function useSongActions() {
  const action = useAction();
  const dial = useAction();
  const run = (name: string, job: () => Promise<SongResult>) => {
    dial.setNote();
    void action.run(name, () => orThrow(job()));
  };

  /** Resolves to false on failure, so that a dial turning several steps stops there. The next song may begin meanwhile. */
  const rotate = (song: PlayingSong, step: 1 | -1) => {
    action.setNote();
    return dial.run('rotate', () => orThrow(rotateSong(song, step)));
  };

  return {
    busy: action.running ?? '',
    error: (action.error ?? dial.error)?.message ?? '',
    keep: () => run('keep', keepSong),
    stop: () => run('stop', stopSong),
    like: () => run('like', () => voteSong('like')),
    dislike: () => run('dislike', () => voteSong('dislike')),
    radio: () => run('radio', startSongRadio),
    bed: () => run('bed', toggleSongBed),
    rotate,
  };
}

export type SongActions = ReturnType<typeof useSongActions>;
