/*
 * Keeps the user's votes on songs: likes and dislikes by song key, rotation and bed suggestions by
 * video. `loadSongVotes` fetches what the server knows and `applySongVotes` merges it in, while
 * the remember functions record votes given on the page. Each change puts a new Map in the store,
 * and loading relies on that to notice votes made during its request.
 */
import { fetchSongVotes, type SongVotes } from '~/core/api/media/music';
import type { SongStatus } from '~/core/native/speech/song';
import { hasMusicVoted } from '~/core/net/features/features';
import { serverStore } from '~/core/servers/serverStore';
import { youtubeWatchUrl } from '~/files/video/videoLinks';
import { toError } from '~/lib/async/toError';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { useStore } from '~/lib/store';
import { currentSong } from './playingSong';

export type Verdict = 'like' | 'dislike';

interface VideoVotes {
  bedSuggested?: boolean;
  /** From -3 to 3; unknown until the server has answered. */
  rotation?: number;
}

const verdictsByKey = serverStore<ReadonlyMap<string, Verdict>>(new Map());
const votesByVideo = serverStore<ReadonlyMap<string, VideoVotes>>(new Map());

/** How the server's player names a song. */
export const songUri = ({ video_id }: SongStatus) => youtubeWatchUrl(video_id);

export const songRotation = ({ video_id }: SongStatus) => votesByVideo.get().get(video_id)?.rotation;
export const isBedSuggested = ({ video_id }: SongStatus) => votesByVideo.get().get(video_id)?.bedSuggested === true;

export const rememberVerdict = ({ key }: SongStatus, verdict: Verdict) =>
  verdictsByKey.set((all) => new Map(all).set(key, verdict));

/**
 * Merges, so a vote on rotation alone leaves the bed suggestion as it was.
 */
export const rememberVideoVotes = ({ video_id }: SongStatus, votes: VideoVotes) =>
  votesByVideo.set((all) => new Map(all).set(video_id, { ...all.get(video_id), ...votes }));

/** Takes in the server's votes on a song. A verdict given on this page is never replaced. */
export function applySongVotes(song: SongStatus, { liked, disliked, bed_suggested, rotation }: SongVotes): void {
  // An answer without `bed_suggested` keeps what is known here.
  rememberVideoVotes(song, { rotation, bedSuggested: bed_suggested ?? isBedSuggested(song) });
  const playing = currentSong.get();
  // A verdict belongs to a key, so it is taken only while a song with this video plays.
  if (playing?.video_id !== song.video_id || verdictsByKey.get().has(playing.key)) return;
  if (liked || disliked) rememberVerdict(playing, liked ? 'like' : 'dislike');
}

export async function loadSongVotes(song: SongStatus): Promise<void> {
  if (!(await hasMusicVoted())) return;
  // Compared by identity below: a rotation or bed vote on any video in the meantime makes the
  // answer possibly stale, so it is fetched again.
  const before = votesByVideo.get();
  const answer = await fetchSongVotes(songUri(song)).catch((error) => {
    // A retry is dropped once another song plays. The handler returns nothing, so a failed request
    // applies no votes.
    whenWorthRetry(toError(error), () => currentSong.get()?.key === song.key && void loadSongVotes(song));
  });
  // The user has voted meanwhile.
  if (votesByVideo.get() !== before) return loadSongVotes(song);
  if (answer?.voted) applySongVotes(song, answer.voted);
}

/** The user's votes on a song, as far as they are known. */
export function useSongVotes({ key, video_id }: SongStatus) {
  const songVote = useStore(verdictsByKey, (all) => all.get(key));
  const video = useStore(votesByVideo, (all) => all.get(video_id));
  return { songVote, rotation: video?.rotation, bedSuggested: video?.bedSuggested === true };
}
