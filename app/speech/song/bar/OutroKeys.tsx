/*
 * Draws the keys for a playing outro from the song itself, its votes and the state of its actions.
 * Pressing a key just calls the matching action; what is pressed or disabled comes back through
 * the votes and the song.
 */
import { useTranslate } from '~/i18n/runtime';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { BedIcon, DislikeIcon, KeepIcon, LikeIcon, RadioIcon } from '~/speech/song/songIcons';
import { hasVideoId, type PlayingSong } from '~/speech/song/state/playingSong';
import { useSongVotes } from '~/speech/song/state/songVotes';
import type { SongActions } from '~/speech/song/state/useSongActions';
import { RotationDial } from './RotationDial';

/** The keys of an outro: the votes on it, its radio, and letting it play to the end. */
export function OutroKeys({ song, actions }: { song: PlayingSong; actions: SongActions }) {
  const t = useTranslate();
  const { songVote, rotation, bedSuggested } = useSongVotes(song);
  // One flag for the whole row: while any action runs, all the keys wait.
  const busy = Boolean(actions.busy);
  // Either vote closes both keys, so a vote cannot be switched here. After a dislike, the like key
  // is disabled but not shown as pressed.
  const cannotVote = !song.key || songVote !== undefined;
  const liked = songVote === 'like';
  // Gates the bed, rotation and radio keys. The dial also needs a known rotation, tested against
  // undefined so that a level of 0 still shows. Keeping a song does not depend on it.
  const hasVideo = hasVideoId(song);
  return (
    <>
      <PlayerKey
        label={t(liked ? 'song.liked' : 'song.likeLabel')}
        aria-pressed={liked}
        disabled={cannotVote}
        waits={busy}
        onClick={actions.like}
      >
        <LikeIcon on={liked} />
      </PlayerKey>
      {hasVideo && (
        <PlayerKey
          label={t(bedSuggested ? 'media.bedSuggested' : 'media.bedSuggest')}
          aria-pressed={bedSuggested}
          waits={busy}
          data-testid="song-bed"
          onClick={actions.bed}
        >
          <BedIcon />
        </PlayerKey>
      )}
      {hasVideo && rotation !== undefined && (
        <RotationDial level={rotation} waits={busy} onStep={actions.rotate} testId="song-rotation" />
      )}
      <PlayerKey label={t('song.dislikeLabel')} disabled={cannotVote} waits={busy} onClick={actions.dislike}>
        <DislikeIcon />
      </PlayerKey>
      {hasVideo && (
        <PlayerKey label={t('song.radioLabel')} waits={busy} onClick={actions.radio}>
          <RadioIcon />
        </PlayerKey>
      )}
      <PlayerKey
        label={t(song.kept ? 'song.kept' : 'song.keepLabel')}
        aria-pressed={song.kept}
        disabled={song.kept}
        waits={busy}
        onClick={actions.keep}
      >
        <KeepIcon />
      </PlayerKey>
    </>
  );
}
