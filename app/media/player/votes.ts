import type { MusicAnswer, MusicState } from '~/core/api/media/music';
import { rotationAfter } from '~/core/api/media/musicChanges';
import type { ActionFields } from '~/core/api/media/transport';
import { isLinkUri, youtubeIdOf } from './mediaNames';

/** The user's votes on a song. A vote that is absent can't be given. */
export interface Votes {
  liked?: boolean;
  disliked?: boolean;
  bed_suggested?: boolean;
  /** How often the song comes round, from -3 to 3. */
  rotation?: number;
}

/** Identifies a song for its votes, however its address is written. `start` is its place inside a mix, in seconds. */
export const voteKey = (uri: string, start?: number) =>
  (youtubeIdOf(uri) ?? uri) + (start === undefined ? '' : `@${Math.round(start)}`);

export const playingVoteKey = ({ now, mix_song, whole }: MusicState) =>
  voteKey(now?.uri ?? '', whole && mix_song?.start);

/** Identifies what plays, down to the song inside a mix. */
export const itemKey = ({ now, mix_song }: MusicState) =>
  (now?.media_id || now?.uri || now?.title || '') + (mix_song ? `@${mix_song.key}` : '');

const voteActions = ['like', 'unlike', 'dislike', 'undislike', 'bed', 'rotation'];

/** How a vote names the song on screen to the server, as the next one may have begun since. Undefined for other actions. */
export function votedSong(
  action: string,
  { now, mix_song, whole, radio }: MusicState,
): { uri?: string; start?: number } | undefined {
  if (!voteActions.includes(action)) return undefined;
  // The server knows votes by link. And the radio skips only a song that isn't named.
  if (!isLinkUri(now?.uri) || (action === 'dislike' && radio?.on)) return {};
  return { uri: now?.uri, start: action === 'bed' ? undefined : whole && mix_song?.start };
}

/** The votes on a song after one was given there: as the server tells them, or else as was asked. */
export function votesAfter(
  action: string,
  { step, off }: ActionFields,
  before: Votes | undefined,
  { voted }: MusicAnswer,
): Votes | undefined {
  if (voted) return voted;
  switch (action) {
    case 'like':
      return { liked: true, disliked: false };
    case 'dislike':
      return { liked: false, disliked: true };
    case 'unlike':
      return { liked: false };
    case 'undislike':
      return { disliked: false };
    case 'bed':
      return { bed_suggested: !off };
    case 'rotation':
      return { rotation: rotationAfter(before?.rotation, step) };
    default:
      return undefined;
  }
}
